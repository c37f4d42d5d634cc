#include "server/server_clock.h"

#include "server/actions.h"

namespace server {

// clock_doubts has one row while the machine's clock is in doubt. `since`: the machine's time when the doubt
// began. `lag`: how many seconds the machine's clock is behind the server's time.
constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS clock_doubts (since INT, lag INT);
  CREATE TABLE IF NOT EXISTS rests (began INTEGER PRIMARY KEY, seconds INT);  -- when the server was off, beyond a day
)";

static void setBack(ServerDatabase& db) { db.run("DELETE FROM rests WHERE began + seconds > ?", db.now()); }

void updateClock(ServerDatabase& db) {
  const std::int64_t clock = db.clock(), last = db.number("SELECT max(seen) FROM players");
  if (clock >= last - HOUR) {  // small corrections are normal
    if (std::exchange(db.clockOffset, 0)) db.nextDue = 0;
    if (db.number("SELECT count(*) FROM clock_doubts")) db.run("DELETE FROM clock_doubts");
    if (last && clock > last + DAY)
      db.run("INSERT OR REPLACE INTO rests VALUES (?, ?)", last, clock - last - DAY);
    return;
  }
  std::int64_t since = 0, lag = 0;
  db.each("SELECT since, lag FROM clock_doubts",
          [&](const store::Statement& row) { since = row.integer(0), lag = row.integer(1); });
  if (!lag || clock < since) {  // the clock has gone back since the last request
    since = clock, lag = last - clock;
    db.run("DELETE FROM clock_doubts");
    db.run("INSERT INTO clock_doubts VALUES (?, ?)", since, lag);
  }
  // A date before the latest registration is probably wrong, so the server only accepts it after a day. It
  // accepts other dates after an hour.
  const bool isUnlikely = db.number("SELECT max(registered) FROM players") > clock;
  if (clock - since <= (isUnlikely ? DAY : HOUR)) {
    if (std::exchange(db.clockOffset, lag) != lag) db.nextDue = 0;
    return;
  }
  db.run("DELETE FROM clock_doubts");
  db.clockOffset = db.nextDue = 0;
  for (const Feature* feature : FEATURES) feature->setBack(db);
}

std::int64_t clampToUptime(ServerDatabase& db, std::int64_t then) {
  db.each(
      "SELECT began FROM rests WHERE began < ?1 AND began + seconds + ?2 > ?1",
      [&](const store::Statement& row) { then = row.integer(0); }, then, DAY);
  return then;
}

std::int64_t uptimeSince(ServerDatabase& db, std::int64_t then) {
  return db.now() - then - db.number("SELECT total(seconds) FROM rests WHERE began >= ?", then);
}

std::int64_t uptimeAgo(ServerDatabase& db, std::int64_t seconds) {
  std::int64_t then = db.now() - seconds;
  db.each("SELECT began, seconds FROM rests ORDER BY began DESC", [&](const store::Statement& row) {
    if (then < row.integer(0) + row.integer(1)) then -= row.integer(1);
  });
  return then;
}

const Feature SERVER_CLOCK{.tables = SCHEMA, .setBack = setBack};

}
