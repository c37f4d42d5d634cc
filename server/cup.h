// The cup of the week, fought in pairs, stage by stage: by all players who have applied in time, and commanders of
// the server in the places that are left.
#pragma once
#include "api/account.h"
#include "server/season.h"
#include "server/world.h"

namespace server {

std::int64_t cupOpponent(World&, std::int64_t player);  // in the stage that runs; 0: none
std::int64_t cupIsDue(World&);                          // when settleCups has something to do
void settleCups(World&);                                // closes the stages that have ended, each once
void tellCup(World&, std::int64_t player, api::GetMyData::Answer&);  // what getMyData says of it

}
