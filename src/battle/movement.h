// Movement of units: along their paths, behind a tractor, and out of houses, trenches and ships.
#pragma once
#include "battle/unit.h"

namespace battle {
struct World;

// Called by the path queue with the result of a search.
void startPath(World&, Unit&, Way);  // path found: replaces the unit's old orders, and the unit sets out
// No path was found. An attacker fires from where it stands or looks for another place to fire from; other
// units stop.
void pathNotFound(World&, Unit&, const Way&);

void halt(Unit&);                               // drops its path, ordered target and ordered facing
void followPath(World&, Unit&, float frameMs);  // one frame along its path
void follow(World&, Unit& towed);               // pulls the unit along at the length of its tow bar

// Turns the hull by what a frame allows; turrets keep their angle to it. True when it already looked there.
// Soldiers turn at once. Fences under a turning hull break.
bool turnHull(World&, Unit&, int facing, float frameMs);

void moveTo(World&, Unit&, core::MapPoint);  // and updates everything that depends on its cell

// Whether the unit could go on from this point in a straight line to the cell that it heads for.
bool leadsOn(const World&, const Unit&, core::MapPoint from);

// Puts the unit on the map at this place, and takes it out of its house, trench or ship.
void putAt(World&, Unit&, core::MapPoint);

bool comeOut(World&, Unit&);              // out of its house, to the nearest free cell; false: there is none
core::Cell startOf(World&, const Unit&);  // where its path begins: in front of the house, if it is inside

// A ship at its dock puts its soldiers on the landing cells nearby. If there are none, they stay aboard.
void landTroops(World&, Unit& ship);
void hook(World&, Unit& tow, Unit& gun);
void unhook(World&, Unit& tow);
}
