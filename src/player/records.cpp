/*
 * Answers questions about missions and mission packs from the player's tables, the dictionary and
 * the settings, without changing them. Ordinary and packed missions keep their goals in two tables
 * with the same row type, and `isPacked` chooses between them.
 */
#include "player/records.h"

#include <algorithm>

#include "core/edition.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace player {

// Tables that share a row type with another one get their name here, because COLUMNS in the row
// type can name just one table.
Records::Records(Player& player, store::Store& store)
    : PlayerModule(player),
      goals(store),
      pack_goals(store, "pack_goals"),
      top_daily(store, "top_daily"),
      top_month(store, "top_month"),
      top_total(store) {}

std::set<core::Objective> Records::reachedObjectives(int mission, bool isPacked) const {
  std::set<core::Objective> reached;
  for (const ReachedObjective& row : isPacked ? pack_goals : goals)
    for (const core::Objective objective : core::OBJECTIVES)
      if (row.mission_id == mission && row.goal == int(objective)) reached.insert(objective);
  return reached;
}

std::map<int, int> Records::reachedObjectiveCounts(bool isPacked) const {
  std::map<int, int> counts;
  const int last = dict.missionsOf(isPacked).size();
  // Missions without a reached objective are listed with 0, so callers find an entry for each
  // mission from 1 to `last`.
  for (int mission = 1; mission <= last; ++mission) counts[mission] = 0;
  for (const ReachedObjective& row : isPacked ? pack_goals : goals) ++counts[row.mission_id];
  return counts;
}

const dict::MissionLimit* Records::getMissionLimit(int mission) const {
  const dict::MissionLimit* limit = nullptr;
  for (const dict::MissionLimit& row : dict.mis_limit)
    if (row.mission == mission) limit = &row;
  // If several rows match, the last one wins; null means that the mission has no limit.
  return limit;
}

bool Records::isPackOffered(int pack, const core::Edition& edition) {
  return pack != MOSCOW_PACK || edition.party == core::SOVIETS;
}

bool Records::ownsPack(int pack) const { return getSetting(settings.numberedKey("mission_pack", pack)) == 1; }

}
