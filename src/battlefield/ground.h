// Lays the pictures of the ground, roads and railways under a battle.
#pragma once
#include <string>
#include <vector>

#include "battle/battle.h"
#include "battle/level_map.h"
#include "battlefield/camera.h"

namespace battlefield {

constexpr int BLOCK = 5;  // cells on a side of one ground picture

// The ground never changes, so it is laid once. It continues beyond the map's edge, as far as the screen can
// show. Returns the middles of water blocks.
std::vector<Vec> layGround(const battle::Battle&, engine::Group&);

// The direction in which a road or railway leaves the map at this object. (0, 0): none does.
core::Cell wayOut(const battle::MapObject&, const battle::LevelMap&);
std::string pictureOf(std::string_view image);  // the picture's name for a path in a level file

}
