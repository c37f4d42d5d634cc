// What a unit does in each step: it chooses targets, aims and fires.
#pragma once
#include "battle/unit.h"

namespace battle {
struct World;

void stepUnit(World&, Unit&, float ms);

// targets.cpp
void chooseTarget(World&, Unit&);       // keeps, drops or finds a target, if `lookAround` is set
void choosePlane(World&, Unit&);        // chooses an enemy plane in range for an anti-aircraft gun
bool chooseBarrageCell(World&, Unit&);  // for a long-range gun without orders; false: no target
// Computer-controlled long-range guns in range fire back at this unit.
void returnBatteryFire(World&, UnitId by);
bool sees(const World&, const Unit& by, const Unit& other);
bool isLocated(const World&, Side by, const Unit&);  // its cell is visible, or it is in a house
// False if ground or a house stops the shot. The houses of the shooter and of the target don't count.
bool hasLineOfFire(const World&, const Unit& by, const Unit& target);
bool hasLineOfFire(const World&, core::MapPoint from, BuildingId inside, const Unit& target);
float fireDistance(const World&, core::MapPoint from, core::MapPoint to);
// The cell at which to aim a shell: the target's cell, or a random cell of its house.
core::Cell shellTarget(World&, const Unit&);

// fire.cpp
void shoot(World&, Unit&, float ms);  // aims, and fires the weapons that are loaded
// Fires a salvo or a single shell. The seed decides where the shots fall: with the same seed, the other
// device of an online battle repeats them exactly.
void fireAtCell(World&, Unit&, core::Cell, std::uint64_t seed);
void startBarrage(Unit&, core::Cell, UnitId at = {});  // on a cell or, with `at`, on a unit
// One frame of a unit that fires at cells. True: it doesn't follow its path or fire at units in this frame.
bool stepBarrage(World&, Unit&, float ms);
}
