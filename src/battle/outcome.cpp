#include "battle/outcome.h"

#include <iterator>

namespace battle {

namespace {
struct Ending {
  EndReason reason;
  const char* name;
  bool won;
  EndReason opponents = reason;  // the same end, as the opponent sees it
};
using enum EndReason;
constexpr Ending ENDINGS[] = {
    {none, "running", false},
    {winPrimary, "win_primary", true},
    {failPrimary, "fail_primary", false},
    {failArmy, "fail_army", false},
    {failTimeout, "fail_timeout", false},
    {retreat, "retreat", false},
    {winZones, "win_zones", true, failZones},
    {failZones, "fail_zones", false, winZones},
    {winTime, "win_time", true, failTime},
    {failTime, "fail_time", false, winTime},
    {winArmy, "win_army", true, loseArmy},
    {loseArmy, "fail_army", false, winArmy},
    {draw, "draw_army", false},
    {surrendered, "fail_surrender", false, winSurrender},
    {winSurrender, "win_surrender", true, surrendered},
    {failDisconnect, "fail_disconnect", false},
    {winDisconnect, "win_disconnect", true},
};
constexpr bool areInOrder() {
  for (std::size_t i = 0; i < std::size(ENDINGS); ++i)
    if (ENDINGS[i].reason != EndReason(i)) return false;
  return true;
}
static_assert(areInOrder());
}

const char* nameOf(EndReason reason) { return ENDINGS[int(reason)].name; }
bool isVictory(EndReason reason) { return ENDINGS[int(reason)].won; }
EndReason asOpponentSees(EndReason reason) { return ENDINGS[int(reason)].opponents; }

}
