// The weekly cup: a knockout tournament with one stage a day. Players apply; bots fill the remaining places.
#pragma once
#include "api/account.h"
#include "server/database.h"
#include "server/schedule.h"

namespace server {

// The player's opponent in the current stage; 0: none, or already beaten.
std::int64_t cupOpponent(ServerDatabase&, std::int64_t player);
std::int64_t nextCupDeadline(ServerDatabase&);  // when closeCupStages has to run next
void closeCupStages(ServerDatabase&);  // finds the winners of ended stages, and pairs them for the next
// After the clock was set back: reopens stages that haven't ended yet.
void revertFutureCups(ServerDatabase&);
void addCupInfo(ServerDatabase&, std::int64_t player, api::GetMyData::Answer&);

}
