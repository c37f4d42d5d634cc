// Scores of clans, and of players within a war.
//
// Victories of players are counted in tables. Victories of bots aren't stored: they are computed from the
// time (bots.h) and added when a request reads the scores.
#pragma once
#include <vector>

#include "server/leaderboard.h"
#include "server/schedule.h"

namespace server {

struct Victory {
  std::int64_t player = 0, clan = 0, war = 0;  // clan and war at the time of the search; 0: none
  BattleKind kind = BattleKind::ordinary;
  int kills = 0;
};
void countForClan(ServerDatabase&, const Victory&);
// Takes back a victory that was counted at the time `ended`.
void revertForClan(ServerDatabase&, const Victory&, std::int64_t ended);
// Finds the player's latest victory that may still give points to the clan, and marks it with `points`.
// Returns the id of that battle; 0: there is none.
std::int64_t spendVictory(ServerDatabase&, std::int64_t player, std::int64_t clan, int points);

// Among equal scores, the one that was reached first is better. Scores that include victories of bots have
// NOT_YET, so they come behind equal ones of players.
constexpr std::int64_t NOT_YET = std::int64_t(1) << 40;
enum class ClanPeriod { day, week, total };
struct ClanScore {
  std::int64_t clan = 0, wins = 0, points = 0;  // `wins` counts players' victories only in clan wars
  std::int64_t reached = NOT_YET;               // time of the last victory; only in wars
};
std::vector<ClanScore> bestClans(ServerDatabase&, ClanPeriod, int most);
ClanScore scoreOf(ServerDatabase&, ClanPeriod, std::int64_t clan);

// The best clans, and the score of one clan, within one war.
std::vector<ClanScore> bestClans(ServerDatabase&, const War&, int most);
ClanScore scoreOf(ServerDatabase&, const War&, std::int64_t clan);
int placeOf(ServerDatabase&, const War&, const ClanScore&);  // from 1
struct Fighter {
  std::int64_t player = 0, clan = 0, wins = 0, points = 0, reached = NOT_YET;
};
std::vector<Fighter> fightersOf(ServerDatabase&, const War&, std::int64_t clan);  // best first
std::vector<Fighter> bestFighters(ServerDatabase&, const War&, int most);

std::int64_t victoriesIn(ServerDatabase&, const War&, std::int64_t player);

// Deletes scores of wars before `war` and of past days and weeks, some rows at each call. False: more are
// left.
bool deleteOldScores(ServerDatabase&, std::int64_t war);

}
