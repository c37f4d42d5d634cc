// Closes the wars of the week (schedule.h) and gives out their prizes.
#pragma once
#include <vector>

#include "api/account.h"
#include "server/database.h"
#include "server/schedule.h"

namespace server {

// `place`: the client adds the prizes that core::Tuning::clan_prizes contains for this place. `reached`: the
// place that the client shows; 0: `place`. `number`: id of the war or cup. If the player already has an award
// for this war or cup, nothing is stored.
void addAward(ServerDatabase&, std::int64_t player, WarKind, std::int64_t number, int place,
              const std::vector<api::ServerPrize>&, int reached = 0);
// Closes wars that have ended, the oldest first. If many clans wait for their prizes, a call handles only a
// few of them, first the clan of `player`. Returns false if the next call has to continue.
bool closeEndedWars(ServerDatabase&, std::int64_t player);
// Gives the clan's members the posts and prizes of the last leaders' war, if they don't have them yet. Call
// this function before a member joins or leaves.
void closeLeadersWar(ServerDatabase&, std::int64_t clan);

void addWarInfo(ServerDatabase&, std::int64_t player, api::GetMyData::Answer&);

}
