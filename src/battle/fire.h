// How units aim and fire.
#pragma once
#include "battle/unit.h"

namespace battle {
struct BuildingType;
struct World;

enum class Weapon : std::uint8_t { gun, secondGun, lightGun };  // secondGun: the gun of the second turret

// Turns the weapon towards the target, and fires it once it is loaded and aims there. Doesn't ask whether the unit sees
// the target or can reach it. True: the weapon must reload now. It has fired, or the soldier's house has no window on
// that side.
bool fire(World&, Unit&, Unit& target, Weapon, float ms);
bool breaksWalls(const Gun&, const BuildingType&);  // whether its shots damage such a house
void fireAtPlane(World&, Unit&, float ms);          // at Unit::plane
// Once the gun is loaded, turns it towards the cell. True: it can fire there.
bool turnLoadedGunTo(World&, Unit&, core::Cell, float ms);
// A salvo or a single shell. The seed decides where the shots fall: with the same seed, the other device of an
// online battle repeats them exactly.
void fireAtCell(World&, Unit&, core::Cell, std::uint64_t seed);
}
