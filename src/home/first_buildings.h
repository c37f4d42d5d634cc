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

// Gives the first buildings to a player without a headquarters. A player who has other buildings only gets
// the headquarters back. Returns false if there is a headquarters already, or if saving fails.
bool placeFirstBuildings(player::Player&, Economy&);
// Adds the two training grounds of the extended land if they are missing. Returns the ids of the added ones.
std::vector<int> settleCorners(player::Player&);

// Reads the roads of the player's table. Adds the fixed ones if they are missing.
std::vector<Road> storedRoads(player::Player&);
player::Road rowOf(const Road&);

// The first buildings can't be demolished, nor can the last factory of some kinds.
bool canRemoveBuilding(const player::Player&, const player::Building&);

// True if this is one of the first buildings and still stands at its first place.
bool isUntouched(const player::Building&, const core::Edition&);
// True if a first building has lost its first road. This happens when the game ends while the building is
// being moved.
bool hasLostRoad(const player::Player&, const player::Building&);

// The cell at which the building's road begins; nothing while the building isn't placed.
std::optional<BaseCell> entranceOf(const player::Building&, const store::dict::Building&);

}
