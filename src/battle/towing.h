// Tractors that pull guns, and the cars of trains. Only these functions change Unit::pulls, pulledBy and towBar.
#pragma once

namespace battle {
struct Unit;
struct World;

void hook(World&, Unit& tractor, Unit& gun);
void unhook(World&, Unit& tractor);
void couple(Unit& ahead, Unit& behind, float towBar);
void uncouple(World&, Unit&);      // from the unit ahead and from the one behind
void follow(World&, Unit& towed);  // moves a towed unit along with the unit that pulls it
}
