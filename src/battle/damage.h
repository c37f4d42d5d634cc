// Damage, armour and death of units.
#pragma once
#include "battle/constants.h"
#include "battle/ids.h"
#include "battle/munitions.h"

namespace battle {
struct Unit;
struct World;

// One hit, with the strength of the weapon or blast. applyDamage() subtracts the target's protection.
struct Hit {
  float damage = 0;
  Attack attack = Attack::other;
  UnitId by;  // none: a blast without a known shooter
  // The other device counts the damage of this hit. Here it only has side effects: a charge stops vehicles.
  bool isReported = false;
};

// In an online battle each device counts the hits on the opponent's units, and gets reports about its own.
bool countsHits(const World&, Side on);

// All damage that this device counts goes through this function. The steps, in this order: soldiers may be
// immune to this attack; charges stop vehicles; countsHits() decides whether this device counts the damage; a
// hole halves it, a trench leaves a tenth, the general's gadget halves it, the shooter's commander multiplies
// it. A unit with 0 hit points dies in its next step, unless it is healed before.
void applyDamage(World&, Unit& target, Hit);
void takeCover(Unit& soldier);  // throws a soldier down for five seconds, if that is possible
// The share of shell and blast damage that reaches a soldier who already lies down.
constexpr float LYING_SHARE = 1 - SOLDIERS_CROUCHING_PENALTY_ON_DAMAGE;

// The armour factor by the side that was hit: 0.5 behind, 0.7 at the sides, 1 in front. Armour is multiplied
// by it, damage by 2 minus it.
float armourFactor(float shotHeading, float hullHeading);
// The share of a shot's damage that is left at this distance: all of it up to `full`, then evenly less, and
// nothing from three times `full` on.
float falloff(float distance, float full);

// Kills a unit. First it releases everything that depends on it: trench, building, tow and load. Soldiers
// aboard a ship die with it.
void killUnit(World&, Unit&, UnitId by = {});
void removeFromBattle(World&, Unit&);  // leaves the battle with all it pulls and carries, without being lost
// Takes the unit out of its building, trench, ship or dock. New orders, evacuation and death all use this
// function.
void leavePlace(World&, Unit&);

}
