/*
 * Counts victories and defeats, and ranks players by their wins of the day, of the month and in
 * total. countBattle() writes a result to `standings` and, for a win, to `period_wins` and
 * `ladder`; takeBackBattle() undoes this for periods that still run. Both keep one rule: a row of
 * `ladder` holds the number of players with that many wins in `period_wins`, and players without
 * wins aren't in it. Places come from `ladder`, lists from `period_wins`. The rivals are in
 * neither table, so each ranking adds them when it is read.
 */
#include "server/standing.h"

#include <algorithm>
#include <array>

#include "server/actions.h"
#include "server/season.h"

namespace server {

// ladder: how many players have so many wins. It is short, however many they are.
constexpr const char* TABLES = R"(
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

// `players` is -1 to take a player out of a row. Wins of 0 are skipped, so callers can pass the
// count before a first win, or the one left after the last win is taken back.
void addToLadder(Books& books, Period period, std::int64_t start, std::int64_t wins, int players) {
  if (wins > 0)
    books.run(
        R"(INSERT INTO ladder VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE
             SET players = players + excluded.players)",
        int(period), start, wins, players);
}

// What belongs to earlier days, a few rows at a time: nobody waits for all of yesterday.
void forgetBefore(Books& books, Period period, std::int64_t start) {
  constexpr int FEW = 50;
  books.run("DELETE FROM ladder WHERE period = ? AND start < ?", int(period), start);
  // The key columns pick the rows, since a table WITHOUT ROWID has no rowid. For the total,
  // `start` is 0, so nothing is older and nothing is deleted.
  books.run(
      R"(DELETE FROM period_wins WHERE (period, start, player) IN (SELECT period, start, player
           FROM period_wins WHERE period = ? AND start < ? LIMIT ?))",
      int(period), start, FEW);
}

}

std::int64_t startOf(Period period, std::int64_t now) {
  return period == Period::total ? 0 : period == Period::day ? now / DAY * DAY : startOfMonth(now);
}

Standing standingOf(Books& books, std::int64_t player) {
  Standing standing;
  books.each(
      "SELECT wins, loses, wins_in_row, loses_in_row FROM standings WHERE player = ?",
      [&](const store::Statement& row) {
        standing = {row.integer(0), row.integer(1), row.integer(2), row.integer(3)};
      },
      player);
  return standing;
}

void countBattle(Books& books, std::int64_t player, bool isWon) {
  // Creates a row of zeros for a first battle. Without it, the updates below would change nothing.
  books.run("INSERT OR IGNORE INTO standings (player) VALUES (?)", player);
  if (!isWon) {
    books.run(
        R"(UPDATE standings SET loses = loses + 1, loses_in_row = loses_in_row + 1, wins_in_row = 0
             WHERE player = ?)",
        player);
    return;
  }
  books.run(
      R"(UPDATE standings SET wins = wins + 1, wins_in_row = wins_in_row + 1, loses_in_row = 0
           WHERE player = ?)",
      player);
  for (const Period period : PERIODS) {
    // `before` has to be read before the insert raises the count. With 4 wins so far, the player
    // leaves row 4 of the ladder and enters row 5. With 0 there is no row to leave, and this first
    // win of the period is the occasion to delete old rows.
    const std::int64_t start = startOf(period, books.now()), before = winsOf(books, player, period);
    if (!before) forgetBefore(books, period, start);
    books.run("INSERT INTO period_wins VALUES (?, ?, ?, 1) ON CONFLICT DO UPDATE SET wins = wins + 1",
              int(period), start, player);
    addToLadder(books, period, start, before, -1);
    addToLadder(books, period, start, before + 1, 1);
  }
}

// A streak that it broke stays broken.
void takeBackBattle(Books& books, std::int64_t player, bool isWon, std::int64_t ended) {
  if (!isWon) {
    // A later win may have set the streak to 0 already, so max() keeps it from going below.
    books.run(
        "UPDATE standings SET loses = loses - 1, loses_in_row = max(loses_in_row - 1, 0) WHERE player = ?",
        player);
    return;
  }
  books.run("UPDATE standings SET wins = wins - 1, wins_in_row = max(wins_in_row - 1, 0) WHERE player = ?",
            player);
  for (const Period period : PERIODS) {
    const std::int64_t start = startOf(period, ended);
    // If a win of yesterday is taken back today, the list of that day stays as it is, but the
    // total goes down, because it has the same start at all times. The month goes down too, unless
    // a new one has begun.
    if (start != startOf(period, books.now())) continue;  // that list is closed
    const std::int64_t before = winsOf(books, player, period);
    books.run("UPDATE period_wins SET wins = wins - 1 WHERE period = ? AND start = ? AND player = ?",
              int(period), start, player);
    addToLadder(books, period, start, before, -1);
    addToLadder(books, period, start, before - 1, 1);
  }
}

std::int64_t winsOf(Books& books, std::int64_t player, Period period) {
  // Yesterday's wins don't count for today, even while their rows still exist.
  return books.number("SELECT wins FROM period_wins WHERE period = ? AND start = ? AND player = ?",
                      int(period), startOf(period, books.now()), player);
}

std::int64_t placeOf(Books& books, std::int64_t wins, Period period) {
  // Players with equal wins share a place: if 3 players and 2 rivals have more, the place is 6.
  // The sum runs over rows of the ladder, not over players, so it stays quick with many of them.
  std::int64_t better =
      books.number("SELECT total(players) FROM ladder WHERE period = ? AND start = ? AND wins > ?",
                   int(period), startOf(period, books.now()), wins);
  for (int i = 0; i < RIVALS; ++i) better += winsOf(rival(i), i, period, books.now()) > wins;
  return better + 1;
}

std::vector<Place> best(Books& books, Period period, int most) {
  std::vector<Place> list;
  // The first `most` players are enough, because the rivals added below can only push them down.
  books.each(
      R"(SELECT p.id, p.name, p.avatar, w.wins, (SELECT value FROM told WHERE player = p.id
           AND setting = 'premium_end') FROM period_wins w JOIN players p ON p.id = w.player
           WHERE w.period = ? AND w.start = ? ORDER BY w.wins DESC LIMIT ?)",
      [&](const store::Statement& row) {
        list.push_back({row.integer(0), std::string(row.text(1)),
                        int(std::clamp<std::int64_t>(row.integer(2), 1, 20)), int(row.integer(3)),
                        row.integer(4) > books.now()});
      },
      int(period), startOf(period, books.now()), most);
  for (int i = 0; i < RIVALS; ++i) {
    const Rival one = rival(i);
    list.push_back({BOT, std::string(one.name), one.avatar, winsOf(one, i, period, books.now()), i % 7 == 0});
  }
  // The sort is stable, so a player comes before a rival with the same wins.
  std::ranges::stable_sort(list, std::greater{}, &Place::wins);
  list.resize(std::min(list.size(), std::size_t(most)));
  return list;
}

std::array<std::int64_t, 4> winsOfTop(Books& books) {
  // Where the list is shorter, its last place counts; but few players shall not make the prizes cheap.
  constexpr struct {
    int place, fewest;
  } TOP[] = {{1, 8}, {50, 5}, {100, 3}, {200, 1}};
  std::map<std::int64_t, std::int64_t, std::greater<>> ladder;  // how many have so many wins, the best first
  books.each(
      "SELECT wins, players FROM ladder WHERE period = ? AND start = ?",
      [&](const store::Statement& row) { ladder[row.integer(0)] += row.integer(1); }, int(Period::day),
      startOf(Period::day, books.now()));
  for (int i = 0; i < RIVALS; ++i) ++ladder[winsOf(rival(i), i, Period::day, books.now())];
  std::array<std::int64_t, std::size(TOP)> answer{};
  for (std::size_t i = 0; i < answer.size(); ++i) {
    std::int64_t count = 0;
    // Goes down the ladder until enough players are counted. If 1 has 10 wins and 60 have 7, place
    // 1 needs 10, and place 50 needs 7, as 61 are counted by then. Places 100 and 200 lie beyond
    // the list and get 7 too.
    for (const auto& [wins, players] : ladder) {
      answer[i] = wins;
      if ((count += players) >= TOP[i].place) break;
    }
    // If the best of the day has 6 wins, the first place still needs 8.
    answer[i] = std::max<std::int64_t>(answer[i], TOP[i].fewest);
  }
  return answer;
}

// --- what players ask

namespace {

api::Result<api::GetRating> getRating(Books& books, std::int64_t, const api::GetRating& asked) {
  // Places are numbered one by one here, so players with equal wins get different ones, unlike in
  // placeOf().
  constexpr int SHOWN = 50;
  std::vector<api::TopPlace> list;
  for (const Place& place : best(books, asked.type, SHOWN))
    list.push_back({int(list.size()) + 1, place.avatar, place.wins, place.isPremium, place.name});
  return list;
}

api::Result<api::GetMyRating> getMyRating(Books& books, std::int64_t player, const api::GetMyRating&) {
  api::GetMyRating::Answer answer;
  for (const Period period : PERIODS) {
    const std::int64_t wins = winsOf(books, player, period);
    answer.standings[std::size_t(period)] = {int(placeOf(books, wins, period)), int(wins)};
  }
  books.each(
      "SELECT name, avatar FROM players WHERE id = ?",
      [&](const store::Statement& row) {
        answer.name = row.text(0);
        answer.avatar = int(std::clamp<std::int64_t>(row.integer(1), 1, 20));
      },
      player);
  return answer;
}

api::Result<api::GetOnlinePlayers> getOnlinePlayers(Books& books, std::int64_t,
                                                    const api::GetOnlinePlayers&) {
  constexpr int AWAY = 900;  // s without a word
  const std::int64_t here = books.number("SELECT count(*) FROM players WHERE seen > ?", books.now() - AWAY);
  // The rivals count as online at all times.
  return {{int(here) + RIVALS}};
}

// He begins a quest that asks for victories in a row: they count from now.
api::Result<api::ResetWinsInRow> resetWinsInRow(Books& books, std::int64_t player,
                                                const api::ResetWinsInRow&) {
  // Wins and lists stay as they are. A player without a row needs none yet, since countBattle()
  // creates it with a streak of 0.
  books.run("UPDATE standings SET wins_in_row = 0 WHERE player = ?", player);
  return api::Nothing();
}

}

static void addActions(Actions& actions) {
  actions.add<api::GetRating>(getRating);
  actions.add<api::GetMyRating>(getMyRating);
  actions.add<api::GetOnlinePlayers>(getOnlinePlayers);
  actions.add<api::ResetWinsInRow>(resetWinsInRow);
}
const Subject STANDINGS{TABLES, addActions};

}
