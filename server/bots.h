// Bots: computer opponents for online battles without a second player. They also appear on leaderboards, in
// cups and in clans. In the game's texts they are called commanders.
//
// A bot's name, skill and number of victories aren't stored. They are computed from its number and the date.
#pragma once
#include <string>

#include "api/battles.h"
#include "engine/random.h"
#include "server/database.h"

namespace server {

// This player id stands for any bot. In clans, cups and chats, each bot has its own id: FIRST_BOT + number.
constexpr std::int64_t BOT_PLAYER = 1;

struct Bot {
  std::string_view name, flag;
  int party = 1, avatar = 1;
  int winPercentage = 50;  // in its profile; doesn't influence battles against players
  int stars = 0;           // they decide the military rank
};
constexpr int BOT_COUNT = 60;
Bot bot(int number);  // number: from 0

using api::Period;
int winsOf(const Bot&, int number, Period, std::int64_t now);
int winsBetween(const Bot&, int number, std::int64_t from, std::int64_t to);

// Builds an army of the country `party` for a bot. This army has no aircraft. It is about as strong as the
// ground units of the given army, and has similar groups. If at least half of the given army are planes or
// unarmed vehicles, and the others are few, it counts at least as much as the squads that players get for free.
// `headquarters`: the headquarters level of the player who leads the given army. `lead`: how many more of the
// first battles this player has won than lost.
api::Army armyAgainst(ServerDatabase&, const api::Army&, int headquarters, int party, engine::Random&,
                      int lead);
// Chooses a general for a bot: with the level of the given general and at most as many skill points, but with
// at least one point in each of his skills. The points that gadgets give to the given general don't count.
api::BattleGeneral generalAgainst(ServerDatabase&, const api::BattleGeneral&, engine::Random&);

}
