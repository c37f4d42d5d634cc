// The pictures of a battle's ground, with its roads and railways.
#pragma once
#include <string>
#include <vector>

#include "battle/battle.h"
#include "battle/level_map.h"
#include "battlefield/camera.h"

namespace battlefield {

constexpr int BLOCK = 5;  // the ground consists of blocks of 5 x 5 cells, with one picture each

// Adds the pictures to the group, also for the land around the map. Returns the middles of all water blocks.
std::vector<Vec> layGround(const battle::Battle&, engine::Group&);

// The direction in which a road or railway leaves the map at this object. (0, 0): none does.
core::Cell wayOut(const battle::MapObject&, const battle::LevelMap&);
std::string pictureOf(std::string_view image);  // "assets/images/terrain/way5.png" gives "terrain/way5"

}
