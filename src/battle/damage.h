// Damage, armour and death of units.
#pragma once
#include "battle/ids.h"
#include "battle/munitions.h"

namespace battle {
struct Unit;
struct World;

// What hits a unit. The unit's posture doesn't help against everything.
enum class Impact : std::uint8_t {
  full,       // a bullet, a flame, or a blast on the unit's own cell
  splinters,  // lying down helps
  shell,      // a direct shot: lying down helps, and so does a gun's shield
};

// One hit on a unit. `damage` already includes the effects of distance and armour, but not those of cover.
struct Hit {
  float damage = 0;
  Attack attack = Attack::other;
  UnitId by;                  // empty: no known shooter
  Side blastOf = Side::none;  // see countsHit()
  Impact impact = Impact::full;
};

// Applies a hit. The target's cover or a gadget of its general lowers the damage. A commander near the shooter
// raises it. A unit with 0 hit points dies in its next step, unless it is healed before. If the other device
// counts the hit (countsHit()), the hit only has side effects here, such as stopping a vehicle.
void applyDamage(World&, Unit& target, Hit);

// The armour factor of a hit: 0.5 from behind, 0.7 from the side, 1 from the front.
float armourFactor(float shotHeading, float hullHeading);
// What a hit does to a unit with this armour: nothing if `damage` isn't greater than armour * factor, otherwise
// damage * (2 - factor).
float damageThroughArmour(float damage, float armour, float factor);
// The share of a shot's damage that is left at this distance: 1 up to `full`, then falling evenly to 0 at
// three times `full`.
float falloff(float distance, float full);

// Kills a unit. Its trench, building, tractor and load are free afterwards. Soldiers aboard a ship die with
// it.
void killUnit(World&, Unit&);
// Takes the unit, and all that it pulls and carries, out of the battle. This doesn't count as a loss.
void removeFromBattle(World&, Unit&);

}
