// The game server with 100,000 players, 5,000 clans and a million battles. Measures the time of the requests
// that the online windows send, and how many requests of a typical mixture one core answers per second.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <chrono>

#include "server/actions.h"
#include "server/leaderboard.h"
#include "server/schedule.h"

namespace {

using server::DAY, server::FIRST_PLAYER;

constexpr int PLAYERS = 100'000, CLANS = 5'000, STORED_BATTLES = 1'000'000, FIRST_CLAN = 11;
// Day 0 of Unix time is a Thursday, so a whole number of weeks later is a Thursday too, and three
// days before it a Monday.
constexpr std::int64_t MONDAY = 2'800 * 7 * DAY - 3 * DAY;

struct Crowd {
  const std::filesystem::path file =
      std::filesystem::temp_directory_path() / ("crowd-" + std::to_string(getpid()) + ".db");
  std::int64_t now = MONDAY + 3600;
  // The server reads the time through this lambda, so a change of `now` moves its clock. The
  // lambda holds `this`, so a Crowd must stay where it was created.
  std::unique_ptr<server::ServerDatabase> db =
      std::make_unique<server::ServerDatabase>(file, [this] { return now; }, "data/main.db");
  engine::Random dice{1};

  Crowd() {
    ask(0, "registerUser");  // the first request founds the clans of the bots
    // One transaction holds the inserts below, which spares a commit for each of them.
    store::Transaction change(db->database);
    // Runs an INSERT for many rows. `i` is the number of the row; `c` has the constants that the tables need.
    const auto fill = [&](int rows, const std::string& insert) {
      // `n` counts from 0 to rows - 1, so 5,000 rows get the numbers 0 to 4,999. `c` is a single
      // row, so joining it doesn't multiply them.
      db->database.run("WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < " +
                       std::to_string(rows - 1) + "), c AS (SELECT " + std::to_string(FIRST_PLAYER + 1) +
                       " player, " + std::to_string(now) + " now, " + std::to_string(FIRST_CLAN) + " clan, " +
                       std::to_string(CLANS) + " clans, " + std::to_string(PLAYERS) + " players) " + insert);
    };
    fill(PLAYERS,
         "INSERT INTO players (id, seen, secret, name, is_named, avatar, stars, party, country) "
         "SELECT player + i, now - i * 60, 'x', iif(i % 3, 'Commander', 'Player ' || i), i % 3 = 0, 1 + i "
         "% 20, "
         "i % 500, 1 + i % 3, 'PL' FROM n, c");
    fill(CLANS,
         "INSERT INTO clans (id, name, flag, line_since) SELECT clan + i, 'Clan ' || i, 1 + i % 28, "
         "now FROM n, c");
    // Each clan gets 20 members, and its first three hold the posts 1 to 3. Row 5,007 joins clan
    // 11 + 7 = 18 with post 5,007 / 5,000 + 1 = 2. clanOf() repeats the formula for the clan, so
    // both must change together.
    fill(PLAYERS,
         "INSERT INTO members (player, clan, post, since) "
         "SELECT player + i, clan + i % clans, iif(i / clans < 3, i / clans + 1, 0), i FROM n, c");
    // 7919 and 100,000 have no common divisor above 1, so the products reach each player equally
    // often, ten times.
    fill(
        STORED_BATTLES,
        "INSERT INTO battles (player, made, result, vehicles, infantry, ended, clan, points, meeting) SELECT "
        "player + (i * 7919) % players, now - (i % 60) * 86400, 1 + i % 2, 3, 4, 1, clan, 1, 1000000000 + i "
        "FROM n, c");
    // A comparison is 0 or 1 in SQLite, so its sum counts the matching battles.
    db->database.run(
        "INSERT INTO standings (player, wins, loses) SELECT player, sum(result = 1), sum(result = 2) FROM "
        "battles "
        "GROUP BY player");
    // `share` picks the players with wins in a period: a fifth for the day, half for the month and
    // all of them for the total.
    for (const auto& [period, share] :
         {std::pair(server::Period::day, 5), {server::Period::month, 2}, {server::Period::total, 1}}) {
      const std::string key =
          std::to_string(int(period)) + ", " + std::to_string(server::startOf(period, now));
      db->database.run("INSERT INTO period_wins (period, start, player, wins) SELECT " + key +
                       ", player, 1 + (player * 31 + wins) % 40 FROM standings "
                       "WHERE player % " +
                       std::to_string(share) + " = 0");
      // Counts the players for each number of wins from the rows that were just inserted, so that
      // the two tables agree.
      db->database.run(
          "INSERT INTO ladder (period, start, wins, players) "
          "SELECT period, start, wins, count(*) FROM period_wins WHERE period = " +
          std::to_string(int(period)) + " GROUP BY wins");
    }
    for (const std::int64_t start :
         {std::int64_t(0), now / DAY * DAY, server::startOfWeek(server::weekOf(now))})
      db->database.run("INSERT OR IGNORE INTO clan_points (period, start, clan, wins, points) SELECT " +
                       std::to_string(start == 0                 ? 2
                                      : start == now / DAY * DAY ? 0
                                                                 : 1) +
                       ", " + std::to_string(start) + ", id, id % 50, id * 31 % 5000 FROM clans");
    // The current war and the next three ids get scores from every second player. The totals of
    // the clans are summed from these rows, so they have to come second.
    for (std::int64_t war = server::warAt(now).id; war < server::warAt(now).id + 4; ++war) {
      db->database.run("INSERT INTO war_scores (war, clan, player, wins, points) SELECT " +
                       std::to_string(war) +
                       ", clan, player, player % 9, player % 9 * 13 FROM members WHERE player % 2 = 0");
      db->database.run(
          "INSERT INTO war_clans (war, clan, wins, points) SELECT war, clan, sum(wins), sum(points) FROM war_scores WHERE war = " +
          std::to_string(war) + " GROUP BY clan");
    }
    // Odd rows go to clan 0. The even ones go to 2,500 clans, two messages each.
    fill(
        10'000,
        "INSERT INTO messages (clan, player, text, sent) SELECT iif(i % 2, 0, clan + i % clans), player + i, "
        "'Hello!', now FROM n, c");
    change.commit();
    // Gathers the statistics for SQLite's query planner, which needs the filled tables.
    db->database.run("ANALYZE");
  }
  ~Crowd() {
    // The database has to be closed before its files are removed. The two endings belong to the
    // side files of SQLite's write-ahead log.
    db.reset();
    for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(file.string() + ending);
  }

  server::json ask(std::int64_t player, std::string_view action, net::FormFields fields = {}) {
    // Player 0 stands for a request without a profile, as the constructor sends it for
    // registerUser.
    if (player)
      fields.insert({{"username", "Commander"}, {"avatar", "4"}, {"game_party", "1"}, {"country", "PL"}});
    return server::dispatch(*db, {action, player, fields});
  }
  std::int64_t anybody() { return FIRST_PLAYER + 1 + dice.whole(0, PLAYERS - 1); }
  std::int64_t clanOf(std::int64_t player) const { return FIRST_CLAN + (player - FIRST_PLAYER - 1) % CLANS; }
  // Three requests that depend on each other: the id in the answer to the first goes into the
  // other two.
  void battle(std::int64_t player) {
    const std::string id =
        ask(player, "findOpponent", {{"army", "{1,5,1,1,1},{2,31,0,5,5}"}, {"try", "9"}})["request_id"]
            .dump();
    ask(player, "getBattleData", {{"battle_id", id}});
    ask(player, "iWin", {{"battle_id", id}, {"kills", "[5,9,1]"}});
  }
};

Crowd& crowd() {
  // Built at the first call and then shared, so the second benchmark finds the data and the clock
  // as the first left them.
  static Crowd all;
  return all;
}

struct Question {
  const char* action;
  const char* field;  // the field for the player's own clan, if the request has one
  int day;            // onlineWindows() sends the request on this day; 0: Monday
};
// Sorted by day, because onlineWindows() sets the clock from each entry and would otherwise turn
// it back.
constexpr Question QUESTIONS[] = {{"getMyData", "", 0},
                                  {"getMyRating", "", 0},
                                  {"getRating", "", 0},
                                  {"getOnlinePlayers", "", 0},
                                  {"getMyQuests", "", 0},
                                  {"getClanRatings", "", 0},
                                  {"getClanFullInfo", "clan_id", 0},
                                  {"getClanInfo", "clan_id", 0},
                                  {"getMessages", "clan_id", 0},
                                  {"getClansListRoyal", "clan_id", 0},
                                  {"checkRewardsNew", "", 0},
                                  {"getCurrentWarInfo", "", 2},
                                  {"getClanPrizes", "", 2},
                                  {"getTournamentInfo", "", 2},
                                  {"getTopTenInfo", "clan_id", 4}};

server::json ask(Crowd& all, const Question& question) {
  const std::int64_t player = all.anybody();
  net::FormFields fields{{"type", "total"}};
  // An empty name means that the request has no clan field.
  if (*question.field) fields[question.field] = std::to_string(all.clanOf(player));
  return all.ask(player, question.action, std::move(fields));
}

// `slowest_ms` is the average time of the slowest kind of request.
void onlineWindows(benchmark::State& state) {
  constexpr int TIMES = 200, TURN = 500;
  Crowd& all = crowd();
  double slowest = 0, longest = 0;
  for (auto _ : state) {
    for (const Question& question : QUESTIONS) {
      all.now = MONDAY + question.day * DAY + 3600;
      // After a change of the day, the next requests also close events that have ended, such as a war in which
      // half of all players took part. `longest` is the time of the slowest of these requests.
      for (int i = 0; i < TURN; ++i) {
        const auto start = std::chrono::steady_clock::now();
        ask(all, question);
        const std::chrono::duration<double, std::milli> passed = std::chrono::steady_clock::now() - start;
        longest = std::max(longest, passed.count());
      }
      // The average comes from 200 further requests, after the 500 that may include the closing of
      // events.
      const auto start = std::chrono::steady_clock::now();
      for (int i = 0; i < TIMES; ++i)
        if (ask(all, question).contains("refused")) state.SkipWithError(question.action);
      const std::chrono::duration<double, std::milli> passed = std::chrono::steady_clock::now() - start;
      state.counters[question.action] = passed.count() / TIMES;
      slowest = std::max(slowest, passed.count() / TIMES);
    }
  }
  state.counters["slowest_ms"] = slowest;
  state.counters["end_of_war_ms"] = longest;
}
// A second iteration would set the clock back from Friday to Monday.
BENCHMARK(onlineWindows)->Iterations(1)->Unit(benchmark::kMillisecond);

void playersOfOneCore(benchmark::State& state) {
  Crowd& all = crowd();
  std::int64_t requests = 0;
  for (auto _ : state) {
    for (const Question& question : QUESTIONS) ask(all, question);
    all.battle(all.anybody());
    all.ask(all.anybody(), "sendMessage", {{"clan_id", "0"}, {"message", "Hello!"}});
    // 15 questions, three requests of battle() and one message make 19.
    requests += std::int64_t(std::size(QUESTIONS)) + 4;
    all.now += 1;
  }
  // A rate counter is divided by the measured time, which is CPU time here because UseRealTime()
  // isn't set.
  state.counters["requests_per_s"] = benchmark::Counter(double(requests), benchmark::Counter::kIsRate);
}
BENCHMARK(playersOfOneCore)->Unit(benchmark::kMillisecond);

}
