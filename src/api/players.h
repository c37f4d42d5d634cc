// What the cup and online battles show of a player.
#pragma once
#include "api/request.h"

namespace api {

struct PlayerCard {
  std::string name, flag;   // flag: country as two small letters
  int photo = 1, wins = 0;  // wins: per hundred battles
  int clanLogo = 0, party = 1;
  std::optional<int> stars;
  std::vector<int> rewards;
  std::string hour;  // time since the player's victory in the current stage of the cup, such as "3h"
};
inline void fields(Fields& f, PlayerCard& c) {
  f("name", c.name).maybe("photo", c.photo, 1, 100).maybe("wins", c.wins, 0, 100);
  f.maybe("clan_logo", c.clanLogo, 0, 100)("stars", c.stars, 0, 1'000'000);
  f.maybe("player_flag", c.flag, 8).maybe("party", c.party, 1, 3).maybe("rewards", c.rewards);
  f.maybe("win_hour", c.hour, 10);
}

}
