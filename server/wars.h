// Wars between and within clans: how they end, and the awards for their places.
#pragma once
#include <vector>

#include "api/account.h"
#include "server/database.h"
#include "server/schedule.h"

namespace server {

// `place` decides what the game adds; `reached`: the place that he is told, where it is another one.
// `number`: of the war or the cup. Nobody gets two prizes for one.
void addAward(ServerDatabase&, std::int64_t player, WarKind, std::int64_t number, int place,
              const std::vector<api::ServerPrize>&, int reached = 0);
// Closes the wars that have ended, in their order, each once. Within the clans that takes long where there are
// thousands of them: each call does a part of it, first for the clan of the player who asks. False: there is more.
bool closeEndedWars(ServerDatabase&, std::int64_t player);
void closeLeadersWar(ServerDatabase&, std::int64_t clan);  // before its members change

// What getMyData tells of all this.
void addWarInfo(ServerDatabase&, std::int64_t player, api::GetMyData::Answer&);

}
