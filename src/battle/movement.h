// Movement of units: along their paths, behind a tractor, and out of houses, trenches and ships.
#pragma once
#include "battle/unit.h"

namespace battle {
struct World;

void startPath(World&, Unit&, UnitPath);  // lets the unit set out; this ends what it did before
// Called when no path was found. An attacker fires from where it stands or looks for another place to fire
// from. Other units stop.
void pathNotFound(World&, Unit&, const UnitPath&);

void halt(Unit&);  // drops its path, ordered target and ordered facing
void followPath(World&, Unit&, float frameMs);
void follow(World&, Unit& towed);  // pulls the unit along at the length of its tow bar

// Turns the hull by what the unit can turn in one frame, and the turrets with it. True when the hull already
// looked there. Soldiers turn at once, so for them it is always true. Fences under a turning hull break.
bool turnHull(World&, Unit&, int facing, float frameMs);

void moveTo(World&, Unit&, core::MapPoint);  // updates everything that depends on its cell, too

// Whether the unit could go on from this point in a straight line to the cell that it heads for.
bool leadsOn(const World&, const Unit&, core::MapPoint from);

// Puts the unit on the map at this place, and takes it out of its house, trench or ship.
void putAt(World&, Unit&, core::MapPoint);

bool comeOut(World&, Unit&);              // out of its house, to the nearest free cell; false: there is none
core::Cell startOf(World&, const Unit&);  // where its path begins: in front of the house, if it is inside

// Puts the soldiers of a docked ship on the landing cells nearby. Without such cells they stay aboard.
void landTroops(World&, Unit& ship);
void hook(World&, Unit& tow, Unit& gun);
void unhook(World&, Unit& tow);
}
