// The units that the player has selected. BattleInput changes the selection, and UnitRenderer draws it.
#pragma once
#include <vector>

#include "battle/ids.h"

namespace battlefield {

struct Selection {
  std::vector<battle::UnitId> units;
  bool squadAwaitsOrder = false;
};

}
