// How an attack goes on after the order (execute_order.cpp): where the attacker stops and fires, and what it does
// if it can't.
#pragma once
#include "battle/unit.h"

namespace battle {
struct World;

// Lets an attacker stop where it can hit its target with full damage and has room. If the target is gone, the end
// of the path counts instead. Returns false if the unit moves on.
bool stopToFire(World&, Unit&);
// Lets an attacker fire from where it stands, or sends it to a place from which it can hit its target.
void closeIn(World&, Unit&, AttackOrder, const Unit& target);
void arriveToAttack(World&, Unit&, const AttackOrder&);  // at the end of the path
// Sends a standing unit after its target, if it was ordered to attack it.
void pursue(World&, Unit&, const Unit& target);
// A standing unit first turns towards its hidden target, because units see farther ahead than to the sides. If the
// target stays hidden, the unit drops it. If the unit was ordered to attack this target, it then drives there.
void seekHiddenTarget(World&, Unit&, const Unit& target, float ms);

}
