// Statistics of players, and the leaderboards of the day, the month and all time.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "server/bots.h"
#include "server/database.h"

namespace server {

std::int64_t startOf(Period, std::int64_t now);

struct PlayerStats {
  std::int64_t wins = 0, loses = 0, winsInRow = 0, losesInRow = 0;
  std::int64_t battles() const { return wins + loses; }
};
PlayerStats statsOf(ServerDatabase&, std::int64_t player);
void countBattle(ServerDatabase&, std::int64_t player, bool isWon);
// Takes back a battle that was counted at the time `ended`.
void revertBattle(ServerDatabase&, std::int64_t player, bool isWon, std::int64_t ended);

std::int64_t winsOf(ServerDatabase&, std::int64_t player, Period);
// Rank of a player with this number of victories, among all players and bots; 1 is the best.
std::int64_t placeWithWins(ServerDatabase&, std::int64_t wins, Period);

struct Place {
  std::int64_t player = BOT_PLAYER;
  std::string name;
  int avatar = 1, wins = 0;
  bool isPremium = false;
};
std::vector<Place> best(ServerDatabase&, Period, int most);

// How many victories a player needs today for each of the four bonuses: for place 1, and for the first 50, 100
// and 200 places.
std::array<std::int64_t, 4> winsForTopBonuses(ServerDatabase&);

}
