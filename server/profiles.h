// Public profiles of players and bots. The ids of bots are below those of players.
#pragma once
#include "api/players.h"
#include "server/bots.h"
#include "server/database.h"

namespace server {

constexpr std::int64_t FIRST_BOT = 1000, LAST_BOT = FIRST_BOT + BOT_COUNT - 1;
constexpr bool isBot(std::int64_t id) { return id >= FIRST_BOT && id <= LAST_BOT; }
constexpr bool isHuman(std::int64_t id) { return id > BOT_PLAYER && !isBot(id); }  // false for 0: no player
inline Bot botOf(std::int64_t id) { return bot(int(id - FIRST_BOT)); }

struct Profile {
  std::int64_t id = 0;
  std::string name, flag;  // flag: country code in lower case
  int avatar = 1, stars = 0, party = 1;
  std::int64_t wins = 0, battles = 0;
  bool isPremium = false;
  std::vector<int> medals;
  int daysAway = 0;
};
std::optional<Profile> profileOf(ServerDatabase&, std::int64_t id);
api::PlayerCard cardOf(ServerDatabase&, std::int64_t id);

}
