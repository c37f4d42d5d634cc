#pragma once
#include <cstdint>

namespace online {

// The army for a battle against another player is put together, then an opponent is searched:
//   app.scenes.go(online::OpenArmy{});
struct OpenArmy {
  enum War { none, clans, leaders, best } war = none;
  std::int64_t targetId = 0;  // a chosen opponent; 0: whoever comes
};

}
