/*
 * Counts won and lost battles for each player and ranks the players by victories per day, per
 * month and in total. A battle enters through countBattle() and can be taken back by
 * revertBattle(); both keep two tables in step, `period_wins` with one row per player and `ladder`
 * with the number of players per victory count. Places and bonus thresholds are computed from
 * `ladder`, while the list of the best players comes from `period_wins`. Bots are in neither
 * table, so each ranking function adds their computed victories itself, and also leaves banned
 * players out.
 */
#include "server/leaderboard.h"

#include <algorithm>
#include <array>

#include "server/actions.h"
#include "server/schedule.h"

namespace server {

// `ladder` is a histogram: a row contains how many players have exactly `wins` victories in a period.
// placeWithWins() reads these few rows instead of the rows of all players.
constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS standings (
    player INTEGER PRIMARY KEY, wins INT DEFAULT 0, loses INT DEFAULT 0,
    wins_in_row INT DEFAULT 0, loses_in_row INT DEFAULT 0);
  CREATE TABLE IF NOT EXISTS period_wins (
    period INT, start INT, player INT, wins INT, PRIMARY KEY (period, start, player)) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS period_wins_best ON period_wins (period, start, wins);
  CREATE TABLE IF NOT EXISTS ladder (
    period INT, start INT, wins INT, players INT, PRIMARY KEY (period, start, wins)) WITHOUT ROWID;
)";

namespace {

constexpr std::array PERIODS = {Period::day, Period::month, Period::total};

// Moves `players` (1 or -1) into or out of the group with exactly `wins` victories. Players
// without victories have no group, so callers can pass 0 for a first victory or for the last one
// taken back. A group that falls to 0 players keeps its row, which adds nothing to the sums.
void addToLadder(ServerDatabase& db, Period period, std::int64_t start, std::int64_t wins, int players) {
  if (wins > 0)
    db.run(
        R"(INSERT INTO ladder (period, start, wins, players) VALUES (?, ?, ?, ?)
             ON CONFLICT DO UPDATE SET players = players + excluded.players)",
        int(period), start, wins, players);
}

// Deletes the victories of earlier periods. Each call deletes only a few players' rows, so that no request
// takes long.
void deleteOldWins(ServerDatabase& db, Period period, std::int64_t start) {
  constexpr int ROWS_AT_ONCE = 50;
  db.run("DELETE FROM ladder WHERE period = ? AND start < ?", int(period), start);
  // The subquery carries the LIMIT because SQLite accepts LIMIT directly in a DELETE only if it
  // was built with that option. Rows that remain do no harm meanwhile, as all queries ask for one
  // exact `start`.
  db.run(
      R"(DELETE FROM period_wins WHERE (period, start, player) IN (SELECT period, start, player
           FROM period_wins WHERE period = ? AND start < ? LIMIT ?))",
      int(period), start, ROWS_AT_ONCE);
}

}

// This value is part of the key in both tables, so a new day or month begins with no rows and
// needs no reset. The integer division rounds down to a multiple of DAY. The total has the
// constant start 0, so its rows never count as old in deleteOldWins().
std::int64_t startOf(Period period, std::int64_t now) {
  return period == Period::total ? 0 : period == Period::day ? now / DAY * DAY : startOfMonth(now);
}

PlayerStats statsOf(ServerDatabase& db, std::int64_t player) {
  PlayerStats stats;
  db.each(
      "SELECT wins, loses, wins_in_row, loses_in_row FROM standings WHERE player = ?",
      [&](const store::Statement& row) {
        // Filled by position: the order of the columns in the SELECT has to match the order of the
        // fields.
        stats = {row.integer(0), row.integer(1), row.integer(2), row.integer(3)};
      },
      player);
  return stats;
}

void countBattle(ServerDatabase& db, std::int64_t player, bool isWon) {
  // Without a row, the UPDATE statements below would change nothing.
  db.run("INSERT OR IGNORE INTO standings (player) VALUES (?)", player);
  if (!isWon) {
    db.run(
        R"(UPDATE standings SET loses = loses + 1, loses_in_row = loses_in_row + 1, wins_in_row = 0
             WHERE player = ?)",
        player);
    return;
  }
  db.run(
      R"(UPDATE standings SET wins = wins + 1, wins_in_row = wins_in_row + 1, loses_in_row = 0
           WHERE player = ?)",
      player);
  for (const Period period : PERIODS) {
    // `before` has to be read before the row in `period_wins` changes, because it names the group
    // that the player leaves. With the third victory of a day, `before` is 2: group 2 loses a
    // player and group 3 gains one.
    const std::int64_t start = startOf(period, db.now()), before = winsOf(db, player, period);
    // The player's first victory in a period is the occasion to clean up, so the work is spread
    // over many requests.
    if (!before) deleteOldWins(db, period, start);
    db.run(
        R"(INSERT INTO period_wins (period, start, player, wins) VALUES (?, ?, ?, 1)
             ON CONFLICT DO UPDATE SET wins = wins + 1)",
        int(period), start, player);
    addToLadder(db, period, start, before, -1);
    addToLadder(db, period, start, before + 1, 1);
  }
}

// If the battle has ended a streak, the streak isn't restored.
void revertBattle(ServerDatabase& db, std::int64_t player, bool isWon, std::int64_t ended) {
  if (!isWon) {
    db.run("UPDATE standings SET loses = loses - 1, loses_in_row = max(loses_in_row - 1, 0) WHERE player = ?",
           player);
    return;
  }
  db.run("UPDATE standings SET wins = wins - 1, wins_in_row = max(wins_in_row - 1, 0) WHERE player = ?",
         player);
  for (const Period period : PERIODS) {
    const std::int64_t start = startOf(period, ended);
    // This check also keeps the numbers consistent, since winsOf() reads the current period only.
    // If a battle of yesterday is reverted today, the day is skipped, but the month (unless a new
    // one has begun) and the total are corrected.
    if (start != startOf(period, db.now())) continue;  // that period is over
    const std::int64_t before = winsOf(db, player, period);
    db.run("UPDATE period_wins SET wins = wins - 1 WHERE period = ? AND start = ? AND player = ?",
           int(period), start, player);
    addToLadder(db, period, start, before, -1);
    addToLadder(db, period, start, before - 1, 1);
  }
}

std::int64_t winsOf(ServerDatabase& db, std::int64_t player, Period period) {
  return db.number("SELECT wins FROM period_wins WHERE period = ? AND start = ? AND player = ?", int(period),
                   startOf(period, db.now()), player);
}

// `ladder` contains banned players, too, but they have no places.
static std::vector<std::int64_t> winsOfBanned(ServerDatabase& db, Period period) {
  std::vector<std::int64_t> wins;
  db.each(  // CROSS JOIN makes SQLite begin with the few banned players
      R"(SELECT w.wins FROM players p CROSS JOIN period_wins w ON w.player = p.id
           WHERE p.is_banned AND w.period = ? AND w.start = ?)",
      [&](const store::Statement& row) { wins.push_back(row.integer(0)); }, int(period),
      startOf(period, db.now()));
  return wins;
}

// Counts who has more victories, so equal players share a place. For 5 victories, with 3 players
// above in `ladder`, one of them banned, and 2 bots above, `better` is 3 - 1 + 2 = 4 and the place
// is 5.
std::int64_t placeWithWins(ServerDatabase& db, std::int64_t wins, Period period) {
  std::int64_t better =
      db.number("SELECT total(players) FROM ladder WHERE period = ? AND start = ? AND wins > ?", int(period),
                startOf(period, db.now()), wins);
  for (const std::int64_t one : winsOfBanned(db, period)) better -= one > wins;
  for (int i = 0; i < BOT_COUNT; ++i) better += winsOf(bot(i), i, period, db.now()) > wins;
  return better + 1;
}

std::vector<Place> best(ServerDatabase& db, Period period, int most) {
  std::vector<Place> list;
  db.each(
      R"(SELECT p.id, p.name, p.avatar, w.wins, (SELECT value FROM told WHERE player = p.id
           AND setting = 'premium_end') FROM period_wins w JOIN players p ON p.id = w.player
           WHERE w.period = ? AND w.start = ? AND NOT p.is_banned ORDER BY w.wins DESC LIMIT ?)",
      [&](const store::Statement& row) {
        list.push_back({row.integer(0), std::string(row.text(1)), int(row.integer(2)), int(row.integer(3)),
                        row.integer(4) > db.now()});
      },
      int(period), startOf(period, db.now()), most);
  // All bots join the players already cut to `most`; that suffices, as a player beyond that limit
  // can't get into the final list either. The stable sort keeps players ahead of bots with equally
  // many victories.
  for (int i = 0; i < BOT_COUNT; ++i) {
    const Bot one = bot(i);
    list.push_back(
        {BOT_PLAYER, std::string(one.name), one.avatar, winsOf(one, i, period, db.now()), i % 7 == 0});
  }
  std::ranges::stable_sort(list, std::greater{}, &Place::wins);
  list.resize(std::min(list.size(), std::size_t(most)));
  return list;
}

std::array<std::int64_t, 4> winsForTopBonuses(ServerDatabase& db) {
  // For a bonus, a player needs as many victories as the player at `place` has, and at least `fewest`.
  constexpr struct {
    int place, fewest;
  } TOP[] = {{1, 8}, {50, 5}, {100, 3}, {200, 1}};
  // Sorted from most victories to fewest, so that the loop below can count places from the top.
  std::map<std::int64_t, std::int64_t, std::greater<>> ladder;
  db.each(
      "SELECT wins, players FROM ladder WHERE period = ? AND start = ?",
      [&](const store::Statement& row) { ladder[row.integer(0)] += row.integer(1); }, int(Period::day),
      startOf(Period::day, db.now()));
  for (const std::int64_t one : winsOfBanned(db, Period::day)) --ladder[one];
  for (int i = 0; i < BOT_COUNT; ++i) ++ladder[winsOf(bot(i), i, Period::day, db.now())];
  std::array<std::int64_t, std::size(TOP)> answer{};
  for (std::size_t i = 0; i < answer.size(); ++i) {
    std::int64_t count = 0;
    // Adds up groups until they reach the place. With 1 player at 9 victories, 30 at 7 and 40 at
    // 4, the count goes 1, 31, 71, so place 50 has 4 victories, which `fewest` raises to 5. If
    // there are too few players, the lowest group remains as the answer.
    for (const auto& [wins, players] : ladder) {
      answer[i] = wins;
      if ((count += players) >= TOP[i].place) break;
    }
    answer[i] = std::max<std::int64_t>(answer[i], TOP[i].fewest);
  }
  return answer;
}

// --- requests

namespace {

api::Result<api::GetRating> getRating(ServerDatabase& db, std::int64_t, const api::GetRating& request) {
  constexpr int SHOWN_PLACES = 50;
  std::vector<api::TopPlace> list;
  int number = 1;  // players with equally many victories share a place, as in placeWithWins()
  for (const Place& place : best(db, request.type, SHOWN_PLACES)) {
    // Victories of 9, 7, 7 and 4 give the places 1, 2, 2 and 4.
    if (!list.empty() && place.wins < list.back().wins) number = int(list.size()) + 1;
    list.push_back({number, place.avatar, place.wins, place.isPremium, place.name});
  }
  return list;
}

api::Result<api::GetMyRating> getMyRating(ServerDatabase& db, std::int64_t player, const api::GetMyRating&) {
  api::GetMyRating::Answer answer;
  for (const Period period : PERIODS) {
    const std::int64_t wins = winsOf(db, player, period);
    // The value of the period is the index in the answer, whatever the order of PERIODS.
    answer.standings[std::size_t(period)] = {int(placeWithWins(db, wins, period)), int(wins)};
  }
  db.each(
      "SELECT name, avatar FROM players WHERE id = ?",
      [&](const store::Statement& row) {
        answer.name = row.text(0);
        answer.avatar = int(row.integer(1));
      },
      player);
  return answer;
}

api::Result<api::GetOnlinePlayers> getOnlinePlayers(ServerDatabase& db, std::int64_t,
                                                    const api::GetOnlinePlayers&) {
  constexpr int OFFLINE_AFTER = 900;  // seconds without a request
  std::int64_t here = db.number("SELECT count(*) FROM players WHERE seen > ?", db.now() - OFFLINE_AFTER);
  for (int i = 0; i < BOT_COUNT; ++i) {  // bots count if they have won a battle in the last hours
    // The remainder is taken first, then multiplied: bot 5 is looked at as if it were 5 hours
    // later, and bot 29 likewise.
    const std::int64_t time = db.now() + i % 24 * HOUR;  // each bot begins its day at another hour
    here += winsBetween(bot(i), i, time - 6 * HOUR, time) > 0;
  }
  return {{int(here)}};
}

// The game sends this request when the player begins a quest for victories in a row. Earlier victories don't
// count for the quest.
api::Result<api::ResetWinsInRow> resetWinsInRow(ServerDatabase& db, std::int64_t player,
                                                const api::ResetWinsInRow&) {
  // Only the streak changes; victories and places stay. A player without a row needs none here,
  // because countBattle() creates it with a streak of 0.
  db.run("UPDATE standings SET wins_in_row = 0 WHERE player = ?", player);
  return api::Nothing();
}

}

static void addActions(Actions& actions) {
  actions.add<api::GetRating>(getRating);
  actions.add<api::GetMyRating>(getMyRating);
  actions.add<api::GetOnlinePlayers>(getOnlinePlayers);
  actions.add<api::ResetWinsInRow>(resetWinsInRow);
}
const Feature LEADERBOARD{SCHEMA, addActions};

}
