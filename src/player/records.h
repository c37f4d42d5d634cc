// The goals in missions that the player has reached, and copies of leaderboards.
#pragma once
#include <array>
#include <map>
#include <string>
#include <vector>

#include "core/kinds.h"
#include "player/player_module.h"
#include "store/columns.h"
#include "store/dict_missions.h"
#include "store/table.h"

namespace player {

struct Goal {
  int id = 0;
  int mission_id = 0;
  int goal = 0;  // 1 to core::STARS
  COLUMNS("goals", mission_id, goal)
};

struct LeaderboardRow {  // an entry of a leaderboard; its id is the place
  int id = 0;
  std::string name, avatar;
  int wins = 0, is_premium = 0;
  COLUMNS("top_total", name, avatar, wins, is_premium)
};

class Records : PlayerModule {
 public:
  Records(Player&, store::Store&);

  store::Table<Goal> goals, pack_goals;
  store::Table<LeaderboardRow> top_daily, top_month, top_total;

  std::array<bool, core::STARS> reachedGoals(int mission, bool isPacked = false) const;
  // Number of goals reached, by mission.
  std::map<int, int> reachedGoalCounts(bool isPacked = false) const;
  const dict::MissionLimit* getMissionLimit(int mission) const;
};

}
