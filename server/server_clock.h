// The time of the players' world. It follows the machine's clock, but not blindly: a computer whose battery is
// empty begins in another decade until it has asked for the time, and clocks run ahead and are put right.
#pragma once
#include "server/database.h"

namespace server {

// Before anything is done at a request.
//
// A clock that has gone back is doubted: meanwhile time goes on from where it stood, so that nothing is judged
// by a wrong date. Only if the earlier date lasts is it believed, and the one before taken for the wrong one.
//
// While nobody came for more than a day, the server was off. That time counts as one day, so that nobody seems
// to have stayed away who couldn't come.
void updateClock(ServerDatabase&);

std::int64_t clampToUptime(ServerDatabase&,
                           std::int64_t then);  // then, or when the server was turned off before
std::int64_t uptimeSince(ServerDatabase&, std::int64_t then);  // seconds that the server was on since
std::int64_t uptimeAgo(ServerDatabase&,
                       std::int64_t seconds);  // the moment since which it was on for so long

}
