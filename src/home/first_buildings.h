// The buildings and roads that every new player gets.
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

// Gives them to a player without a headquarters. Returns false if there is one.
bool placeFirstBuildings(player::Player&, Economy&);
// Adds the two corner buildings of extended land, wherever it was bought. Returns the new rows.
std::vector<int> settleCorners(player::Player&);

// Reads the roads of the player's table. Adds the fixed ones if they are missing.
std::vector<Road> storedRoads(player::Player&);
player::Road rowOf(const Road&);

// The first buildings can't be demolished, nor can the last factory of some kinds.
bool canRemoveBuilding(const player::Player&, const player::Building&);

// Is the building still at its first place, with its first road or without one?
bool isUntouched(const player::Building&, const core::Edition&);
// Did the game end while this first building was being moved? Its first road was removed then.
bool hasLostRoad(const player::Player&, const player::Building&);

// The cell at which the building's road begins; nothing while it isn't placed.
std::optional<BaseCell> entranceOf(const player::Building&, const store::dict::Building&);

}
