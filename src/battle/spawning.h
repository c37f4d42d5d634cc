// Creates the units with which a battle begins.
#pragma once
#include <vector>

#include "battle/ids.h"

namespace battle {
struct World;

// The garrisons and the level's other units, in the order of the level's file.
std::vector<UnitId> spawnLevelUnits(World&);
void spawnArmies(World&);
}
