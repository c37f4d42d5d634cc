#pragma once
#include <vector>

#include "base/model/economy.h"
#include "base/model/roads.h"

namespace base {

// Gives a player without a headquarters his first buildings,
// with the roads that lead to them. False: he has one.
bool settleNewcomer(data::Data&, Economy&);

// The roads between the player's table and the road net. A table without the fixed ones gets them.
std::vector<Road> storedRoads(data::Data&);
data::Road rowOf(const Road&);

// Buildings that every player starts with can't be torn down, nor can the last factory of some kinds.
bool canRemoveBuilding(const data::Data&, const data::Building&);

// Stands where every new player finds it, with the road it was given, or none.
bool isUntouched(const data::Building&, const core::Edition&);

// The cell where roads begin; none while the building isn't placed.
std::optional<BaseCell> entranceOf(const data::Building&, const data::dict::Building&);

}
