// Closes the wars of the week (schedule.h) and gives out their prizes.
#pragma once
#include <vector>

#include "api/account.h"
#include "server/database.h"
#include "server/schedule.h"

namespace server {

// `place` decides what the client adds to the prizes. `reached`: the place to show; 0: the same as `place`.
// `number`: id of the war or cup; a player gets one prize for each.
void addAward(ServerDatabase&, std::int64_t player, WarKind, std::int64_t number, int place,
              const std::vector<api::ServerPrize>&, int reached = 0);
// Closes wars that have ended, in their order. With thousands of clans this takes long, so each call does a
// part, and begins with the clan of `player`. False: there is more to do.
bool closeEndedWars(ServerDatabase&, std::int64_t player);
// Gives the posts and prizes of the clan's last leaders' war. Call it before the members change.
void closeLeadersWar(ServerDatabase&, std::int64_t clan);

void addWarInfo(ServerDatabase&, std::int64_t player, api::GetMyData::Answer&);

}
