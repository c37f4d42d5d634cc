// What games report and nobody answers: which missions are begun, won and left, and what went wrong.
#include "api/reports.h"

#include <algorithm>

#include "api/account.h"
#include "server/actions.h"

namespace server {

constexpr const char* TABLES = R"(
  CREATE TABLE IF NOT EXISTS reports (action TEXT, about INT, field TEXT, times INT, PRIMARY KEY (action, about, field));
  CREATE TABLE IF NOT EXISTS errors (id INTEGER PRIMARY KEY, received INT, report TEXT);
  CREATE TABLE IF NOT EXISTS purchases (player INT, product TEXT, receipt TEXT, received INT, PRIMARY KEY (player, receipt));
)";

namespace {
constexpr int MOST_ERRORS = 1000;
constexpr std::size_t LONGEST_REPORT = 1 << 20;

// A row for each thing that is counted: there are only so many missions, quests and lessons, and ends that
// they can have.
void count(Books& books, std::string_view action, std::int64_t about = 0, std::string_view field = {}) {
  constexpr std::string_view FIELDS[] = {"", "started", "completed", "failed", "lose", "replays", "leave"};
  constexpr std::int64_t MOST = 10'000;
  if (about < 0 || about > MOST || std::ranges::find(FIELDS, field) == std::end(FIELDS)) return;
  books.run(
      R"(INSERT INTO reports VALUES (?, ?, ?, 1) ON CONFLICT (action, about, field) DO UPDATE
           SET times = times + 1)",
      action, about, field);
}

// Of most reports only the number is of use here.
template <class... R>
void countAll(Actions& actions) {
  (actions.add<R>([](Books& books, std::int64_t, const R&) -> api::Result<R> {
    count(books, R::NAME);
    return api::Nothing{};
  }),
   ...);
}

}

bool keepErrors(Books& books, std::string_view report) {
  const auto list = net::parseJson(report, LONGEST_REPORT);
  if (!list || !list->is_array()) return false;
  books.run("INSERT INTO errors (received, report) VALUES (?, ?)", books.now(), report);
  books.run("DELETE FROM errors WHERE id <= (SELECT max(id) FROM errors) - ?", MOST_ERRORS);
  return true;
}

static void addActions(Actions& actions) {
  using namespace api;
  countAll<LastTutorialStep2, UnitStats, GoalStats, PurchaseDone, OpenAppParams, SendAItype>(actions);
  actions.add<LogPurchase>(
      [](Books& books, std::int64_t player, const LogPurchase& log) -> Result<LogPurchase> {
        constexpr int MOST = 100;  // a day
        if (!books.pace.allows("purchases of " + std::to_string(player), MOST, DAY, books.now()))
          return Refused{"too many purchases"};
        books.run("INSERT OR IGNORE INTO purchases VALUES (?, ?, ?, ?)", player, log.purchase, log.receipt,
                  books.now());
        return Nothing{};
      });
  actions.add<SendStats>([](Books& books, std::int64_t, const SendStats& report) -> Result<SendStats> {
    count(books, SendStats::NAME, report.mission, report.what);
    return Nothing{};
  });
  actions.add<SendQuestStats>(
      [](Books& books, std::int64_t, const SendQuestStats& report) -> Result<SendQuestStats> {
        count(books, SendQuestStats::NAME, report.quest, report.what);
        return Nothing{};
      });
  actions.add<SendStatsHelp>(
      [](Books& books, std::int64_t, const SendStatsHelp& report) -> Result<SendStatsHelp> {
        count(books, SendStatsHelp::NAME, report.help);
        return Nothing{};
      });
}
const Subject REPORTS{TABLES, addActions};

}
