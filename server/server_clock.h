// The server's time, which continues even if the machine's clock goes back. For example, a machine with an
// empty clock battery starts with an old date, until a time server corrects the date.
#pragma once
#include "server/database.h"

namespace server {

// Called before a request is handled.
//
// If the machine's clock shows a time more than an hour before the last request, the server's time continues
// from that request. If nobody corrects the clock within an hour, the server accepts the clock's time, and
// corrects stored times that are now in the future. If the clock's time is before the last registration of a
// player, the server waits a day instead of an hour.
//
// If no player sent a request for more than a day, the server was probably off. uptimeSince() and uptimeAgo()
// count such a pause as one day. Otherwise players would seem inactive after a long pause.
void updateClock(ServerDatabase&);

// Returns `then`. If the server was off at that time, and for more than a day, returns the time of the last
// request before `then`.
std::int64_t clampToUptime(ServerDatabase&, std::int64_t then);
// Returns the seconds since `then`. If the server was off for more than a day, only one day of that time
// counts.
std::int64_t uptimeSince(ServerDatabase&, std::int64_t then);
// The reverse: the time for which uptimeSince() returns `seconds`.
std::int64_t uptimeAgo(ServerDatabase&, std::int64_t seconds);

}
