// How units choose targets, and what they can see and hit.
#pragma once
#include "battle/unit.h"

namespace battle {
struct World;

void chooseTarget(World&, Unit&);  // keeps, drops or finds a target, if Unit::lookAround is set
void choosePlane(World&, Unit&);   // for anti-aircraft guns: chooses an enemy plane in range
void aimAt(Unit&, UnitId target);
void attackFromHere(Unit&, UnitId target);  // by order: sets Unit::attack
void dropTarget(Unit&);                     // it looks for another one in its next step
void dropPlane(Unit&);

bool sees(const World&, const Unit& by, const Unit& other);
bool isLocated(const World&, Side by, const Unit&);  // its cell is visible, or it is in a house
// False if a cell with the mark BLOCKS_FIRE stops the shot. The houses that the shooter and the target are in
// don't count.
bool hasLineOfFire(const World&, const Unit& by, const Unit& target);
bool hasLineOfFire(const World&, core::MapPoint from, BuildingId inside, const Unit& target);
// Whether a unit that stays where it is can turn its gun to this target, and nothing is in the way.
bool canHit(const World&, const Unit& by, const Unit& target);
float fireDistance(const World&, core::MapPoint from, core::MapPoint to);
// Where to aim a shell at this unit: its cell, or a random cell of the house that it is in.
core::Cell shellTarget(World&, const Unit&);
}
