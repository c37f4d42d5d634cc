#pragma once
#include <cstdint>
#include <vector>

namespace online {

// The army for a battle against another player is put together, then an opponent is searched:
//   app.scenes.go(online::OpenArmy{});
struct OpenArmy {
  enum War { none, clans, leaders, best, cup } war = none;
  std::int64_t targetId = 0;  // a chosen opponent; 0: whoever comes
  // For trials: a ready army of these kinds sets out at once, and a bot leads it.
  std::vector<int> units = {};
  bool isLedByBot = false;
};

}
