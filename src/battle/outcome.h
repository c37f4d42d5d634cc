#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "core/geometry.h"
#include "core/kinds.h"

namespace battle {

enum class EndReason : std::uint8_t {
  none,
  winPrimary,
  failPrimary,
  failArmy,
  failTimeout,
  retreat,  // campaign
  winZones,
  failZones,
  winTime,
  failTime,
  winArmy,
  loseArmy,
  draw,
  surrendered,
  winSurrender,   // online
  failDisconnect  // the line is lost for good
};
const char* nameOf(EndReason);  // "win_primary", as results and reports write it
bool isVictory(EndReason);
EndReason asOpponentSees(EndReason);  // of an online battle: my victory is his defeat

using UnitCounts = std::map<int, int>;  // by unit kind
inline int countOf(const UnitCounts& counts, int kind) {
  const auto found = counts.find(kind);
  return found == counts.end() ? 0 : found->second;
}

struct Tally {
  UnitCounts start, startAuto, ownStart, ownStartAuto;  // the player's army at the start
  UnitCounts losses, ownLosses, supportLosses, kills;
  int armyLosses = 0;  // without carriers
  int supportLossCount = 0, killCount = 0;
  int unitsLost = 0;  // what the player's statistics grow by
  std::array<int, 10> killsByFamily{};
};

// A place that had to be held, and wasn't.
struct Fallen {
  core::Cell at, middle;  // middle: of all such places
  int by = 0;             // the kind of unit that stands there
};

// How a battle ended. Nothing is paid or stored here: that is for whoever started the battle.
struct Outcome {
  EndReason reason = EndReason::none;
  bool won = false;
  double battleTime = 0;                    // seconds
  std::array<bool, core::STARS> reached{};  // in this battle
  std::vector<int> newGoals;                // 1 to 5, ascending: those of them that he hadn't yet
  UnitCounts survivors;                     // go back to the player's army
  std::optional<Fallen> fallen;
  Tally tally;
};

}
