// The result of a battle: who won and why, losses, reached objectives and survivors.
#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <set>

#include "core/geometry.h"
#include "core/kinds.h"

namespace battle {

enum class EndReason : std::uint8_t {
  none,
  winPrimary,
  failPrimary,
  failArmy,
  failTimeout,
  retreat,  // the player gave up a mission
  winZones,
  failZones,
  winTime,
  failTime,
  winArmy,
  loseArmy,
  draw,
  surrendered,
  winSurrender,    // the opponent surrendered
  failDisconnect,  // this device was offline, so the result is unknown
  winDisconnect    // the opponent's device was offline; never sent to the other device
};
const char* nameOf(EndReason);  // such as "win_primary"
bool isVictory(EndReason);
EndReason asOpponentSees(EndReason);

using UnitCounts = std::map<int, int>;  // by unit kind
inline int countOf(const UnitCounts& counts, int kind) {
  const auto found = counts.find(kind);
  return found == counts.end() ? 0 : found->second;
}

struct Tally {
  // `ownStart` and `ownLosses` don't count a partner's units or reinforcements.
  UnitCounts start, ownStart;
  UnitCounts losses, ownLosses, supportLosses, kills;
  int armyLosses = 0;  // the sum of `losses`, without vehicles that carry soldiers
  int supportLossCount = 0, killCount = 0;
  int unitsLost = 0;  // the sum of `losses`
  std::array<int, 10> killsByFamily{};
};

// A place that had to be held and was lost.
struct LostPlace {
  core::Cell at, middle;  // middle: the centre of all places to be held
  int by = 0;             // the kind of the enemy unit that stands there
};

struct Outcome {
  EndReason reason = EndReason::none;
  bool won = false;
  double battleTime = 0;                   // seconds
  std::set<core::Objective> reached;       // in this battle
  std::set<core::Objective> newlyReached;  // those that no earlier battle has reached
  UnitCounts survivors;  // units that return to the player's army; planes return even if they were shot down
  std::optional<LostPlace> lostPlace;
  Tally tally;
};

}
