// Scores of clans, and of players within a war.
//
// Victories of players are counted in tables. Victories of bots aren't stored: they are computed from the
// time (bots.h) and added when a request reads the scores.
#pragma once
#include <vector>

#include "server/matchmaking.h"
#include "server/schedule.h"

namespace server {

// Challenges don't count for the clan, because players choose their opponents. Neither does the cup.
constexpr bool countsForClan(BattleKind kind) {
  return kind != BattleKind::challenge && kind != BattleKind::cup;
}

struct Victory {
  // `clan`: the player's clan when they searched for an opponent; 0: none. `war`: the war in which the battle
  // counts; 0: none.
  std::int64_t player = 0, clan = 0, war = 0;
  BattleKind kind = BattleKind::ordinary;
  int kills = 0;
};
void addToClanScores(ServerDatabase&, const Victory&);
// Subtracts a victory that addToClanScores() added at the time `ended`.
void takeFromClanScores(ServerDatabase&, const Victory&, std::int64_t ended);
// A player gives `points` to the clan for a victory, once for each victory. Among the victories of the last seven
// days that count for the clan, finds the latest without points, and stores `points` with it. Returns the id of
// the battle; 0: there is none.
std::int64_t spendVictory(ServerDatabase&, std::int64_t player, std::int64_t clan, int points);

// Among equal scores, the one that was reached first is better. Scores that include victories of bots get
// LAST_AMONG_EQUALS as their time, so they come last.
constexpr std::int64_t LAST_AMONG_EQUALS = std::int64_t(1) << 40;
enum class ClanPeriod { day, week, total };
struct ClanScore {
  // `wins` counts a player's victory only if it was won in a clan war.
  std::int64_t clan = 0, wins = 0, points = 0;
  std::int64_t reached = LAST_AMONG_EQUALS;  // in the score of a war: time of the clan's last victory
};
std::vector<ClanScore> bestClans(ServerDatabase&, ClanPeriod, int most);
ClanScore scoreOf(ServerDatabase&, ClanPeriod, std::int64_t clan);

std::vector<ClanScore> bestClans(ServerDatabase&, const War&, int most);
ClanScore scoreOf(ServerDatabase&, const War&, std::int64_t clan);
int placeOf(ServerDatabase&, const War&, const ClanScore&);  // from 1
struct Fighter {
  std::int64_t player = 0, clan = 0, wins = 0, points = 0, reached = LAST_AMONG_EQUALS;
};
std::vector<Fighter> membersByWins(ServerDatabase&, const War&, std::int64_t clan);
std::vector<Fighter> bestFighters(ServerDatabase&, const War&, int most);

std::int64_t victoriesIn(ServerDatabase&, const War&, std::int64_t player);

void deleteScores(ServerDatabase&, std::int64_t clan);

}
