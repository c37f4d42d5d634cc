#pragma once
#include "battle/ids.h"
#include "battle/munitions.h"
#include "battle/numbers.h"

namespace battle {
struct Unit;
struct World;

// One blow, as strong as the shooter or the blast makes it; the unit's own protection is taken off in hurt().
struct Hit {
  float damage = 0;
  Attack attack = Attack::other;
  UnitId by;            // nobody: a blast without a known shooter
  bool isTold = false;  // the other device tells what it takes; a charge stops vehicles all the same
};

// Where two players fight each other, each device counts the hits on the other's units, and is told about its
// own.
bool countsHits(const World&, Side on);

// The only way to lose hit points. In this order: soldiers whom this attack can't hurt;
// charges stop vehicles; countsHits() decides whether it is counted here;
// holes halve, trenches take a tenth, the general's gadget halves, the shooter's commander multiplies.
// A unit at 0 dies in its next step, unless it is healed before.
void hurt(World&, Unit& target, Hit);
void duck(Unit& soldier);  // throws a soldier down for five seconds, if he is one to be thrown down
// Of shells and blasts reaches a soldier who lies already.
constexpr float LYING_SHARE = 1 - SOLDIERS_CROUCHING_PENALTY_ON_DAMAGE;

// Where a shot meets a hull: 0.5 from behind, 0.7 from the side, 1 in front.
// Armour counts by this factor, damage by 2 minus it.
float armourFactor(float shotHeading, float hullHeading);
// What is left of a shot's force at this distance: all up to `full`, half less per further `full`.
float falloff(float distance, float full);

// Death. Whoever depends on the unit is let go first:
// trench, building, tow and load; the men aboard a ship die with it.
void die(World&, Unit&, UnitId by = {});
void vanish(World&, Unit&);  // leaves the battle with all it pulls and carries, without being lost
// Out of building, trench, ship or dock. New orders, evacuation and death all leave this way.
void leavePlace(World&, Unit&);

}
