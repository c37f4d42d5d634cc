// Closes the wars of the week (schedule.h) and gives out their prizes.
#pragma once
#include <vector>

#include "api/account.h"
#include "api/clans.h"
#include "server/database.h"
#include "server/schedule.h"

namespace server {

// Stores an award, unless the player already has one for this war or cup. `number`: id of the war or cup.
// `place`: the client adds the prizes of this place in core::Tuning::contest_prizes. `reached`: the place that the
// client shows, if it differs from `place`.
void addAward(ServerDatabase&, std::int64_t player, Contest, std::int64_t number, int place,
              const std::vector<api::ServerPrize>&, int reached = 0);
void closeEndedWars(ServerDatabase&);
// After a leaders' war, gives the clan's members their posts and prizes, if they don't have them yet. Doing that
// for all clans at once would take too long. Call this function before a member joins or leaves.
void closeLeadersWar(ServerDatabase&, std::int64_t clan);

void addWarInfo(ServerDatabase&, std::int64_t player, api::GetMyData::Answer&);

}
