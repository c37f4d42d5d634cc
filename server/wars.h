// Wars between and within clans: how they end, and the awards for their places.
#pragma once
#include <vector>

#include "api/account.h"
#include "server/books.h"
#include "server/season.h"

namespace server {

// `place` decides what the game adds; `reached`: the place that he is told, where it is another one.
// `number`: of the war or the cup. Nobody gets two prizes for one.
void addAward(Books&, std::int64_t player, WarKind, std::int64_t number, int place,
              const std::vector<api::ServerPrize>&, int reached = 0);
// Closes the wars that have ended, in their order, each once. Within the clans that takes long where there are
// thousands of them: each call does a part of it, first for the clan of the player who asks. False: there is more.
bool settleWars(Books&, std::int64_t player);
void settleWarWithin(Books&, std::int64_t clan);  // before its members change

// What getMyData tells of all this.
void tellWars(Books&, std::int64_t player, api::GetMyData::Answer&);

}
