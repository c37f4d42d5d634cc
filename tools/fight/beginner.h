#pragma once
#include <vector>

#include "battle/battle.h"
#include "core/geometry.h"

// How somebody plays who doesn't look.

// One order for each group, to one place after the other.
void march(battle::Battle&, const std::vector<core::Cell>& goals);

// The one place that a player in a hurry taps: the middle of the goal's zone, or of its nearest part; else
// the nearest enemy that counts.
core::Cell spot(const battle::Battle&);
