// Movement of units along their paths.
#pragma once
#include "battle/unit.h"

namespace battle {
struct World;

// Takes the unit out of its house or trench. Replaces its path and its attack order.
void startPath(World&, Unit&, UnitPath, std::optional<AttackOrder> = {});
// Called when no path was found, if BattleRules::failedPathStops. An attacker tries to hit its target from
// where the attacker stands, or from another place that it can reach. Other units stop.
void pathNotFound(World&, Unit&, const std::optional<AttackOrder>&);

void halt(Unit&);  // drops `path`, `attack` and `turnTo`
void followPath(World&, Unit&, float ms);

// Turns the hull towards `facing`, as far as the unit can turn in `ms`. The turrets turn with the hull.
// True if the hull had this facing before the call. Always true for soldiers, who turn at once, and for trains,
// which never turn. A vehicle that turns breaks the fences under its hull.
bool turnHull(World&, Unit&, int facing, float ms);

void setFacing(World&, Unit&, int facing);  // turns the hull at once, and the turrets with it

void moveTo(World&, Unit&, core::MapPoint);  // sets `at` and `cell`, and updates what each side sees

// Whether the straight line from this point to `path->aim` is free for the unit. The unit must have a path.
bool canReachAim(const World&, const Unit&, core::MapPoint from);

// Puts the unit on the map at this place, and takes it out of its house, trench or ship.
void putAt(World&, Unit&, core::MapPoint);

}
