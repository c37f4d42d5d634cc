#pragma once
#include <vector>

#include "battle/battle.h"

namespace battlefield {

// Where the main objective lies now: places to be held, places to be taken in which somebody still resists, or
// the last of those who have to fall.
std::vector<core::MapPoint> goalPlaces(const battle::Battle&);

// The rest of them is in the way of victory, and the player sees nobody there.
bool isSearching(const battle::Battle&);

}
