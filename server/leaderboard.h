// How players stand: victories and defeats, streaks, and their places in the lists of the day, the month and
// all time. Everything is counted when a battle ends, so that reading it costs the same with a million
// battles.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "server/bots.h"
#include "server/database.h"

namespace server {

std::int64_t startOf(Period, std::int64_t now);

enum class BattleKind { ordinary, clanWar, leadersWar, best, cup, duel };
constexpr std::int64_t ONE_SEARCH = 35;  // s at most, until the game of who looks for an opponent asks anew

struct PlayerStats {
  std::int64_t wins = 0, loses = 0, winsInRow = 0, losesInRow = 0;
  std::int64_t battles() const { return wins + loses; }
};
PlayerStats statsOf(ServerDatabase&, std::int64_t player);
void countBattle(ServerDatabase&, std::int64_t player, bool isWon);
void revertBattle(ServerDatabase&, std::int64_t player, bool isWon,
                  std::int64_t ended);  // it was counted then

std::int64_t winsOf(ServerDatabase&, std::int64_t player, Period);
// As many are better. The server's own commanders stand among the players.
std::int64_t placeOf(ServerDatabase&, std::int64_t wins, Period);

struct Place {
  std::int64_t player = BOT_PLAYER;
  std::string name;
  int avatar = 1, wins = 0;
  bool isPremium = false;
};
std::vector<Place> best(ServerDatabase&, Period, int most);

// The prize for the best of the day: how many victories its places 1, 50, 100 and 200 take now.
std::array<std::int64_t, 4> winsOfTop(ServerDatabase&);

}
