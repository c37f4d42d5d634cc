// The player's mission packs, the objectives that the player has reached, and copies of leaderboards.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "core/kinds.h"
#include "player/player_module.h"
#include "store/columns.h"
#include "store/dict_missions.h"
#include "store/table.h"

namespace player {

struct ReachedObjective {
  int id = 0;
  int mission_id = 0;
  int goal = 0;  // core::Objective
  COLUMNS("goals", mission_id, goal)
};

struct LeaderboardRow {  // an entry of a leaderboard; its id is the place
  int id = 0;
  std::string name, avatar;
  int wins = 0, is_premium = 0;
  COLUMNS("top_total", name, avatar, wins, is_premium)
};

constexpr int MOSCOW_PACK = 1;  // the mission pack that special offers and big quests bring

class Records : PlayerModule {
 public:
  Records(Player&, store::Store&);

  store::Table<ReachedObjective> goals, pack_goals;
  store::Table<LeaderboardRow> top_daily, top_month, top_total;

  std::set<core::Objective> reachedObjectives(int mission, bool isPacked = false) const;
  // Number of objectives reached, by mission.
  std::map<int, int> reachedObjectiveCounts(bool isPacked = false) const;
  const dict::MissionLimit* getMissionLimit(int mission) const;

  static bool isPackOffered(int pack, const core::Edition&);  // false: the edition lacks the mission pack
  bool isPackOffered(int pack) const { return isPackOffered(pack, edition); }
  bool ownsPack(int pack) const;
};

}
