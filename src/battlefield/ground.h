#pragma once
#include <string>
#include <vector>

#include "battle/battle.h"
#include "battle/level_map.h"
#include "battlefield/camera.h"

namespace battlefield {

constexpr int BLOCK = 5;  // cells on a side of one picture of the ground

// Lays the ground once: nothing of it ever changes. Beyond the map's edge it goes on, so that a battle never ends in a
// void. Answers the middles of its blocks of water.
std::vector<Vec> layGround(const battle::Battle&, engine::Group&);

// The step that a straight piece of road or railway at the map's edge takes out of the map.
core::Cell wayOut(const battle::MapObject&, const battle::LevelMap&);
std::string pictureOf(std::string_view image);  // of a level file

}
