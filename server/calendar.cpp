#include "server/calendar.h"

#include "server/actions.h"
#include "server/cup.h"
#include "server/standing.h"

namespace server {

// clock_doubts: at most one row. `since` by the machine's clock, `lag` the seconds by which the world is ahead of it.
constexpr const char* TABLES = R"(
  CREATE TABLE IF NOT EXISTS clock_doubts (since INT, lag INT);
  CREATE TABLE IF NOT EXISTS rests (began INTEGER PRIMARY KEY, seconds INT);  -- of the server, beyond a day
)";

namespace {

// What happened under the wrong date counts as just now, so that nobody waits for that date, and the wars and
// cups until then take place.
void comeBackFromFuture(Books& books) {
  const std::int64_t now = books.now(), war = warAt(now).id;
  books.due = 0;
  for (const auto& [table, time] :
       {std::pair("players", "seen"), std::pair("players", "registered"), std::pair("daily_rewards", "taken"),
        std::pair("battles", "made"), std::pair("battles", "ended"), std::pair("clans", "line_since"),
        std::pair("invites", "made"), std::pair("invites", "shown"), std::pair("messages", "sent"),
        std::pair("replaced_backups", "since")})
    books.run("UPDATE " + std::string(table) + " SET " + time + " = ?1 WHERE " + time + " > ?1", now);
  books.run(
      "UPDATE told SET value = ?1 WHERE value > ?1 AND setting IN ('daily_bonus_last', 'top_bonus_last')",
      now);
  // Premium time runs on from today, or from the end of what he still had.
  books.run(
      R"(UPDATE told SET value = value - b.began + max(b.last, ?1) FROM premium_begins b
           WHERE told.player = b.player AND setting = 'premium_end' AND b.began > ?1)",
      now);
  books.run("DELETE FROM premium_begins WHERE began > ?", now);
  books.run("DELETE FROM rests WHERE began + seconds > ?", now);
  books.run("DELETE FROM meetings WHERE made > ?", now);
  // Else its victories would win the lists of that day when it comes.
  for (const Period period : {Period::day, Period::month})
    for (const char* list : {"period_wins", "ladder"})
      books.run("DELETE FROM " + std::string(list) + " WHERE period = ? AND start > ?", int(period),
                startOf(period, now));
  books.run("DELETE FROM clan_points WHERE start > ?", now);
  // The war that runs begins anew if it has ended already; whoever has got its prize gets no second one.
  const std::int64_t counted = war - books.number("SELECT 1 FROM wars WHERE id = ?", war);
  for (const char* scores : {"war_scores", "war_clans", "war_ends"})
    books.run("DELETE FROM " + std::string(scores) + " WHERE war > ?", counted);
  books.run("DELETE FROM wars WHERE id >= ?", war);
  takeCupsBack(books);
}

}

void followClock(Books& books) {
  const std::int64_t clock = books.clock(), last = books.number("SELECT max(seen) FROM players");
  if (clock >= last - HOUR) {  // clocks are often put right by less
    if (std::exchange(books.lag, 0)) books.due = 0;
    if (books.number("SELECT count(*) FROM clock_doubts")) books.run("DELETE FROM clock_doubts");
    if (last && clock > last + DAY)
      books.run("INSERT OR REPLACE INTO rests VALUES (?, ?)", last, clock - last - DAY);
    return;
  }
  std::int64_t since = 0, lag = 0;
  books.each("SELECT since, lag FROM clock_doubts",
             [&](const store::Statement& row) { since = row.integer(0), lag = row.integer(1); });
  if (!lag || clock < since) {  // once more
    since = clock, lag = last - clock;
    books.run("DELETE FROM clock_doubts");
    books.run("INSERT INTO clock_doubts VALUES (?, ?)", since, lag);
  }
  // Somebody has registered at a later date, so this one is hardly right: no evening is long enough for it.
  const bool isUnlikely = books.number("SELECT max(registered) FROM players") > clock;
  if (clock - since <= (isUnlikely ? DAY : HOUR)) {
    if (std::exchange(books.lag, lag) != lag) books.due = 0;
    return;
  }
  books.run("DELETE FROM clock_doubts");
  books.lag = 0;
  comeBackFromFuture(books);
}

std::int64_t onUntil(Books& books, std::int64_t then) {
  books.each(
      "SELECT began FROM rests WHERE began < ?1 AND began + seconds + ?2 > ?1",
      [&](const store::Statement& row) { then = row.integer(0); }, then, DAY);
  return then;
}

std::int64_t upSince(Books& books, std::int64_t then) {
  return books.now() - then - books.number("SELECT total(seconds) FROM rests WHERE began >= ?", then);
}

std::int64_t upAgo(Books& books, std::int64_t seconds) {
  std::int64_t then = books.now() - seconds;
  books.each("SELECT began, seconds FROM rests ORDER BY began DESC", [&](const store::Statement& row) {
    if (then < row.integer(0) + row.integer(1)) then -= row.integer(1);
  });
  return then;
}

const Subject CALENDAR{TABLES};

}
