// What the player has achieved: goals in missions, and the level. Also copies of leaderboards.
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

struct Rating {  // an entry of a leaderboard; its id is the place
  int id = 0;
  std::string name, avatar;
  int wins = 0, is_premium = 0;
  COLUMNS("top_total", name, avatar, wins, is_premium)
};

class Records : PlayerModule {
 public:
  Records(Player&, store::Store&);

  store::Table<Goal> goals, pack_goals;
  store::Table<Rating> top_daily, top_month, top_total;

  struct UserData {
    std::string name, flag;
    std::int64_t avatar, online_wins, leadership, clan_id, rating_in_clan, royal_wins;
  };
  UserData getUserData() const;
  std::array<bool, core::STARS> getMissionGoals(int mission, bool isPacked = false) const;
  // Number of goals reached, by mission.
  std::map<int, int> getAllMissionGoalCount(bool isPacked = false) const;
  const dict::MissionLimit* getMissionLimit(int mission) const;
  struct Level {
    int reputation = 0, capacity = 0;  // `reputation`: the experience that the level requires
  };
  struct PlayerLevel {
    int level = 1, next = 1;
    int nextLargerLevel = 1;  // the next level with a greater `capacity`; `level` if there is none
  };
  // Computes the level from the player's experience and saves it in the setting `level`.
  PlayerLevel getPlayerLevel(const std::vector<Level>&);
};

}
