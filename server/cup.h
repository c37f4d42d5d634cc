// The cup of the week, fought in pairs, stage by stage: by all players who have applied in time, and commanders of
// the server in the places that are left.
#pragma once
#include "api/account.h"
#include "server/database.h"
#include "server/schedule.h"

namespace server {

std::int64_t cupOpponent(ServerDatabase&, std::int64_t player);  // in the stage that runs; 0: none
std::int64_t nextCupDeadline(ServerDatabase&);                   // when settleCups has something to do
void closeCupStages(ServerDatabase&);    // closes the stages that have ended, each once
void revertFutureCups(ServerDatabase&);  // the clock was ahead: what it ended isn't over yet
void addCupInfo(ServerDatabase&, std::int64_t player, api::GetMyData::Answer&);  // what getMyData says of it

}
