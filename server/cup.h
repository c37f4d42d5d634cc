// The cup: players fight in pairs, and the winners reach the next stage, until one player is left. Each stage
// lasts a day. Normally there is one cup a week.
#pragma once
#include "api/account.h"
#include "server/database.h"
#include "server/schedule.h"

namespace server {

// The player's opponent in the current stage. 0: there is none, or the player has already beaten them.
std::int64_t cupOpponent(ServerDatabase&, std::int64_t player);
std::int64_t nextCupDeadline(ServerDatabase&);  // when closeCupStages has to run next
void closeCupStages(ServerDatabase&);           // ends stages whose time is over, and begins the next ones
void addCupInfo(ServerDatabase&, std::int64_t player, api::GetMyData::Answer&);

}
