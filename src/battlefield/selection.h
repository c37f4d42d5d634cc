// The units that the player has selected. BattleInput changes the selection, and UnitRenderer draws it.
#pragma once
#include <vector>

#include "battle/ids.h"

namespace battlefield {

struct Selection {
  std::vector<battle::UnitId> units;
  // True after a squad was selected, until a tap on the map gives an order or aimAt() is called.
  bool squadAwaitsOrder = false;
};

}
