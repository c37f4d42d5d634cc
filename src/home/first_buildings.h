// The buildings and roads that every new player gets.
#pragma once
#include <vector>

#include "home/roads.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace player {
struct Building;
struct Road;
}

namespace home {

// Gives the first buildings to a player without a headquarters. A player who has other buildings only gets
// the headquarters back. Returns false if they can't be saved.
[[nodiscard]] bool placeFirstBuildings(player::Player&);
// Removes the building that the player was placing when the game ended. It isn't paid for.
void removeUnplacedBuildings(player::Player&);
// An extended base has a training ground and a drill square. Adds the missing ones. Returns their ids.
std::vector<int> settleCorners(player::Player&);

// Adds those of fixedRoads() that are missing.
void addMissingRoads(player::Player&);
std::vector<Road> storedRoads(const player::Player&);
player::Road rowOf(const Road&);

// The first buildings can't be demolished. The headquarters and some kinds of factories can't either, if the
// player has only one.
bool canRemoveBuilding(const player::Player&, const player::Building&);

// False for the station and the German headquarters where a new base has them: there they have no road.
bool needsRoad(const player::Building&, const core::Edition&);
// The cell at which the building's road begins; nothing while the building isn't placed.
std::optional<BaseCell> entranceOf(const player::Building&, const store::dict::Building&);

}
