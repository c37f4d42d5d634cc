// The cup of the week. Sixteen fight in pairs, a stage a day: the players who have applied, and commanders of
// the server in the places that are left.
#pragma once
#include "api/account.h"
#include "server/season.h"
#include "server/world.h"

namespace server {

std::int64_t cupOpponent(World&, std::int64_t player);  // in the stage that runs; 0: none
void settleCups(World&);                                // closes the stages that have ended, each once
void tellCup(World&, std::int64_t player, api::GetMyData::Answer&);  // what getMyData says of it

}
