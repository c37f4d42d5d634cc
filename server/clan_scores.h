// What victories bring beyond the player himself: points for his clan, and his place in a war. Commanders
// fight along with the players; what they do follows from the time and is added when somebody asks.
#pragma once
#include <vector>

#include "server/leaderboard.h"
#include "server/schedule.h"

namespace server {

struct Victory {
  std::int64_t player = 0, clan = 0, war = 0;  // clan and war when he searched; 0: none
  BattleKind kind = BattleKind::ordinary;
  int kills = 0;
};
void countForClan(ServerDatabase&, const Victory&);
void revertForClan(ServerDatabase&, const Victory&, std::int64_t ended);  // it was counted then
// His newest victory for this clan, or for none, that has brought no points yet; it brings so many now. 0: there
// is none.
std::int64_t spendVictory(ServerDatabase&, std::int64_t player, std::int64_t clan, int points);

// Of two with the same result the one who had it first is better. Commanders come behind people.
constexpr std::int64_t NOT_YET = std::int64_t(1) << 40;
enum class ClanPeriod { day, week, total };
struct ClanScore {
  std::int64_t clan = 0, wins = 0, points = 0;  // wins: of clan wars
  std::int64_t reached = NOT_YET;               // when; known in wars
};
std::vector<ClanScore> bestClans(ServerDatabase&, ClanPeriod, int most);
ClanScore scoreOf(ServerDatabase&, ClanPeriod, std::int64_t clan);

// In a war.
std::vector<ClanScore> bestClans(ServerDatabase&, const War&, int most);
ClanScore scoreOf(ServerDatabase&, const War&, std::int64_t clan);
int placeOf(ServerDatabase&, const War&, const ClanScore&);  // from 1
struct Fighter {
  std::int64_t player = 0, clan = 0, wins = 0, points = 0, reached = NOT_YET;
};
std::vector<Fighter> fightersOf(ServerDatabase&, const War&, std::int64_t clan);  // the best first
std::vector<Fighter> bestFighters(ServerDatabase&, const War&, int most);

std::int64_t victoriesIn(ServerDatabase&, const War&, std::int64_t player);

// Of wars before this one, and of days and weeks that are over: some at each call. False: there are more.
bool deleteOldScores(ServerDatabase&, std::int64_t war);

}
