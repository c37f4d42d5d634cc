// The server's time, protected against errors of the machine's clock.
//
// A computer whose clock has an empty battery starts with a wrong date, and corrects it when it has asked a
// time server. Such jumps of the clock must not spoil wars and prizes.
#pragma once
#include "server/database.h"

namespace server {

// Called before each request is handled.
//
// If the machine's clock has gone back, the server's time goes on from the last known time. If the clock
// stays back for some time, it is taken to be right, and later dates in the database are corrected.
//
// If no request came for more than a day, the server assumes that it was off. That time counts as one day, so
// that no player is punished for it as inactive.
void updateClock(ServerDatabase&);

// Returns `then`. If the server was off at that time, returns the time when it was turned off.
std::int64_t clampToUptime(ServerDatabase&, std::int64_t then);
std::int64_t uptimeSince(ServerDatabase&, std::int64_t then);  // seconds since `then`, without the time off
// The reverse: the time for which uptimeSince() returns `seconds`.
std::int64_t uptimeAgo(ServerDatabase&, std::int64_t seconds);

}
