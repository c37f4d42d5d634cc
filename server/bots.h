// The commanders whom the server itself leads, so that a player who is alone finds opponents and a top list.
#pragma once
#include <string>

#include "api/battles.h"
#include "engine/random.h"
#include "server/database.h"

namespace server {

constexpr std::int64_t BOT_PLAYER = 1;  // the player id under which each of them fights

struct Bot {
  std::string_view name, flag;
  int party = 1, avatar = 1;
  int skill = 50;  // wins of a hundred battles
  int stars = 0;   // of his rank
};
constexpr int BOT_COUNT = 60;
Bot bot(int number);  // from 0

using api::Period;
// His online victories of the period that runs at this moment.
int winsOf(const Bot&, int number, Period, std::int64_t now);
int winsBetween(const Bot&, int number, std::int64_t from, std::int64_t to);

// An army of his country about as strong as the given one: for each group another one of its kind and price.
// headquarters: the highest level of the player who leads that one.
api::Army armyAgainst(ServerDatabase&, const api::Army&, int headquarters, int party, engine::Random&);
// A general as good as the given one.
api::BattleGeneral generalAgainst(ServerDatabase&, const api::BattleGeneral&, engine::Random&);

}
