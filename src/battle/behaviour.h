// The behaviour of a single unit in each step: choosing targets, aiming and firing.
#pragma once
#include "battle/unit.h"

namespace battle {
struct World;

void stepUnit(World&, Unit&, float ms);

// targets.cpp
void chooseTarget(World&, Unit&);       // keeps, drops or finds a target, but only if `lookAround` is set
void choosePlane(World&, Unit&);        // aims an anti-aircraft gun at an enemy plane in range
bool chooseBarrageCell(World&, Unit&);  // for a long-range gun without orders; false: no target
// Computer-controlled long-range guns in range fire back at this unit.
void returnBatteryFire(World&, UnitId by);
bool sees(const World&, const Unit& by, const Unit& other);
bool isLocated(const World&, Side by, const Unit&);  // its cell is visible, or it is in a house
// A shot passes unless the ground or a house on the way stops it; the shooter's own house and the target's
// don't.
bool hasLineOfFire(const World&, const Unit& by, const Unit& target);
bool hasLineOfFire(const World&, core::MapPoint from, BuildingId inside, const Unit& target);
float fireDistance(const World&, core::MapPoint from, core::MapPoint to);  // as the rules measure direct fire
// The cell at which to aim a shell: the unit's own, or a random one of its house.
core::Cell shellTarget(World&, const Unit&);

// fire.cpp
void shoot(World&, Unit&, float ms);  // fires every weapon that is loaded and aimed
// A salvo or a barrage shell. The seed decides where it falls: the other device of an online battle calls
// this with the reported seed.
void fireAtCell(World&, Unit&, core::Cell, std::uint64_t seed);
void openFire(Unit&, core::Cell, UnitId at = {});  // at a cell, repeatedly; `at`: until that unit is gone
// One frame of a gun or launcher that fires at cells. True: this keeps the unit busy.
bool bombard(World&, Unit&, float ms);
}
