#include "server/server_clock.h"

#include "server/actions.h"
#include "server/cup.h"
#include "server/leaderboard.h"

namespace server {

// clock_doubts has one row while the machine's clock is in doubt. `since`: the machine's time when the doubt
// began. `lag`: how many seconds the machine's clock is behind the server's time.
constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS clock_doubts (since INT, lag INT);
  CREATE TABLE IF NOT EXISTS rests (began INTEGER PRIMARY KEY, seconds INT);  -- when the server was off, beyond a day
)";

namespace {

// Called when the server's clock was ahead and has been set back. Corrects or deletes stored times that are now
// in the future. Otherwise players would wait too long for their next daily reward, and the next wars would
// bring no prizes.
void revertFutureTimes(ServerDatabase& db) {
  const std::int64_t now = db.now(), war = warAt(now).id;
  db.nextDue = 0;
  for (const auto& [table, time] :
       {std::pair("players", "seen"), std::pair("players", "registered"), std::pair("daily_rewards", "taken"),
        std::pair("battles", "made"), std::pair("battles", "ended"), std::pair("clans", "line_since"),
        std::pair("invites", "made"), std::pair("invites", "shown"), std::pair("messages", "sent"),
        std::pair("replaced_backups", "since")})
    db.run("UPDATE " + std::string(table) + " SET " + time + " = ?1 WHERE " + time + " > ?1", now);
  db.run("UPDATE told SET value = ?1 WHERE value > ?1 AND setting IN ('daily_bonus_last', 'top_bonus_last')",
         now);
  // Premium time that would begin in the future begins now, or at the end of the player's earlier premium time
  // if that is later. Its length doesn't change.
  db.run(
      R"(UPDATE told SET value = value - b.began + max(b.last, ?1) FROM premium_begins b
           WHERE told.player = b.player AND setting = 'premium_end' AND b.began > ?1)",
      now);
  db.run("DELETE FROM premium_begins WHERE began > ?", now);
  db.run("DELETE FROM rests WHERE began + seconds > ?", now);
  db.run("DELETE FROM meetings WHERE made > ?", now);
  // Deletes victories of future days and months. Otherwise their players would lead the lists when those days
  // really come.
  for (const Period period : {Period::day, Period::month})
    for (const char* list : {"period_wins", "ladder"})
      db.run("DELETE FROM " + std::string(list) + " WHERE period = ? AND start > ?", int(period),
             startOf(period, now));
  db.run("DELETE FROM clan_points WHERE start > ?", now);
  // If the server has already ended the current war, this war starts again with all scores at zero. Players
  // who already got a prize for it get no second one.
  const std::int64_t counted = war - db.number("SELECT 1 FROM wars WHERE id = ?", war);
  for (const char* scores : {"war_scores", "war_clans", "war_ends"})
    db.run("DELETE FROM " + std::string(scores) + " WHERE war > ?", counted);
  db.run("DELETE FROM wars WHERE id >= ?", war);
  revertFutureCups(db);
}

}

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
  db.clockOffset = 0;
  revertFutureTimes(db);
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

const Feature SERVER_CLOCK{SCHEMA};

}
