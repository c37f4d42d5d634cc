// The message that opens the choice of an army for an online battle.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "api/battles.h"

namespace online {

// Send it like this:
//   app.scenes.go(online::OpenArmy{});
struct OpenArmy {
  api::BattleKind kind = api::BattleKind::ordinary;
  std::int64_t targetId = 0;  // the opponent's id, in a challenge or the cup; 0: any opponent
  std::string opponent = {};  // the name, in a challenge
  // For tests: the search for an opponent starts at once, with five units of each of these kinds.
  // `isLedByBot`: a bot leads them instead of the player.
  std::vector<int> units = {};
  bool isLedByBot = false;
};

}
