// Everybody whom a player can read about: other players, and the server's own commanders, who have numbers
// below theirs.
#pragma once
#include "api/players.h"
#include "server/bots.h"
#include "server/database.h"

namespace server {

constexpr std::int64_t FIRST_BOT = 1000;
constexpr bool isBot(std::int64_t id) { return id >= FIRST_BOT && id < FIRST_BOT + BOT_COUNT; }
inline Bot botOf(std::int64_t id) { return bot(int(id - FIRST_BOT)); }

struct Profile {
  std::int64_t id = 0;
  std::string name, flag;  // flag: of his country, two small letters
  int avatar = 1, stars = 0, party = 1;
  std::int64_t wins = 0, battles = 0;
  bool isPremium = false;
  std::vector<int> medals;
  int daysAway = 0;
};
std::optional<Profile> profileOf(ServerDatabase&, std::int64_t id);
api::PlayerCard cardOf(ServerDatabase&, std::int64_t id);

}
