#include "player/records.h"

#include <algorithm>

#include "player/player.h"
#include "store/dictionary.h"

namespace player {

Records::Records(Player& player, store::Store& store)
    : PlayerModule(player),
      goals(store),
      pack_goals(store, "pack_goals"),
      top_daily(store, "top_daily"),
      top_month(store, "top_month"),
      top_total(store) {}

std::array<bool, core::STARS> Records::reachedGoals(int mission, bool isPacked) const {
  std::array<bool, core::STARS> reached{};
  for (const Goal& row : isPacked ? pack_goals : goals)
    if (row.mission_id == mission && row.goal >= 1 && row.goal <= core::STARS)
      reached[std::size_t(row.goal - 1)] = true;
  return reached;
}

std::map<int, int> Records::reachedGoalCounts(bool isPacked) const {
  std::map<int, int> counts;
  const int last = dict.missionsOf(isPacked).size();
  for (int mission = 1; mission <= last; ++mission) counts[mission] = 0;
  for (const Goal& row : isPacked ? pack_goals : goals) ++counts[row.mission_id];
  return counts;
}

const dict::MissionLimit* Records::getMissionLimit(int mission) const {
  const dict::MissionLimit* limit = nullptr;
  for (const dict::MissionLimit& row : dict.mis_limit)
    if (row.mission == mission) limit = &row;
  return limit;
}

}
