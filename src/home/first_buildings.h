#pragma once
#include <vector>

#include "home/economy.h"
#include "home/roads.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace player {
struct Building;
struct Road;
}

namespace home {

// Gives a player without a headquarters his first buildings,
// with the roads that lead to them. False: he has one.
bool placeFirstBuildings(player::Player&, Economy&);
// Puts up the two corners that belong to extended land, wherever it was bought. Rows of the new ones.
std::vector<int> settleCorners(player::Player&);

// The roads between the player's table and the road net. A table without the fixed ones gets them.
std::vector<Road> storedRoads(player::Player&);
player::Road rowOf(const Road&);

// Buildings that every player starts with can't be torn down, nor can the last factory of some kinds.
bool canRemoveBuilding(const player::Player&, const player::Building&);

// Stands where every new player finds it, with the road it was given, or none.
bool isUntouched(const player::Building&, const core::Edition&);
// The game ended while this first building was carried: the road that it began with was taken up.
bool hasLostRoad(const player::Player&, const player::Building&);

// The cell where roads begin; none while the building isn't placed.
std::optional<BaseCell> entranceOf(const player::Building&, const store::dict::Building&);

}
