// Everybody whom a player can read about: other players, and the server's own commanders, who have numbers
// below theirs.
#pragma once
#include "api/players.h"
#include "server/books.h"
#include "server/rivals.h"

namespace server {

constexpr std::int64_t FIRST_COMMANDER = 1000;
constexpr bool isCommander(std::int64_t id) { return id >= FIRST_COMMANDER && id < FIRST_COMMANDER + RIVALS; }
inline Rival commander(std::int64_t id) { return rival(int(id - FIRST_COMMANDER)); }

struct Person {
  std::int64_t id = 0;
  std::string name, flag;  // flag: of his country, two small letters
  int avatar = 1, stars = 0, party = 1;
  std::int64_t wins = 0, battles = 0;
  bool isPremium = false;
  std::vector<int> medals;
  int daysAway = 0;
};
std::optional<Person> personOf(Books&, std::int64_t id);
api::PlayerCard cardOf(Books&, std::int64_t id);

}
