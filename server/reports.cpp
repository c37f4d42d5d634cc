#include "server/reports.h"

#include <algorithm>

#include "api/account.h"
#include "api/reports.h"
#include "server/actions.h"

namespace server {

constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS reports (action TEXT, about INT, field TEXT, times INT, PRIMARY KEY (action, about, field));
  CREATE TABLE IF NOT EXISTS errors (id INTEGER PRIMARY KEY, received INT, report TEXT);
  CREATE TABLE IF NOT EXISTS purchases (player INT, product TEXT, receipt TEXT, received INT, PRIMARY KEY (player, receipt));
)";

namespace {
constexpr int MOST_ERRORS = 1000;
constexpr std::size_t LONGEST_REPORT = 1 << 20;
// Bytes. Anybody can send reports, and the hourly copy of the database ends at 256 MB (store/repair.h).
constexpr std::size_t KEPT_OF_REPORT = 64 << 10;

// Adds 1 to a counter. Ignores unknown fields and very high ids, so that the table stays small.
void count(ServerDatabase& db, std::string_view action, std::int64_t about = 0, std::string_view field = {}) {
  constexpr std::string_view FIELDS[] = {"", "started", "completed", "failed", "lose", "replays", "leave"};
  constexpr std::int64_t HIGHEST_ID = 10'000;
  if (about < 0 || about > HIGHEST_ID || std::ranges::find(FIELDS, field) == std::end(FIELDS)) return;
  db.run(
      R"(INSERT INTO reports (action, about, field, times) VALUES (?, ?, ?, 1)
           ON CONFLICT DO UPDATE SET times = times + 1)",
      action, about, field);
}

// Registers handlers for requests that the server only counts.
template <class... R>
void countAll(Actions& actions) {
  (actions.add<R>([](ServerDatabase& db, std::int64_t, const R&) -> api::Result<R> {
    count(db, R::NAME);
    return api::Nothing{};
  }),
   ...);
}

}

bool storeErrors(ServerDatabase& db, std::string_view report) {
  bool isList = false;
  db.withoutLock([&] {
    const auto list = net::parseJson(report, LONGEST_REPORT);
    isList = list && list->is_array();
  });
  if (!isList) return false;
  db.run("INSERT INTO errors (received, report) VALUES (?, ?)", db.now(), report.substr(0, KEPT_OF_REPORT));
  db.run("DELETE FROM errors WHERE id <= (SELECT max(id) FROM errors) - ?", MOST_ERRORS);
  return true;
}

static void addActions(Actions& actions) {
  using namespace api;
  countAll<Launch, LastTutorialStep2, UnitStats, GoalStats, PurchaseDone, OpenAppParams, SendAItype,
           SetReferer, SetAdID, SetUserPhoto, IWantBan>(actions);
  actions.add<LogPurchase>(
      [](ServerDatabase& db, std::int64_t player, const LogPurchase& log) -> Result<LogPurchase> {
        constexpr int MOST_PER_DAY = 100;
        if (!db.rateLimiter.allows("purchases of " + std::to_string(player), MOST_PER_DAY, DAY, db.now()))
          return Refused{"too many purchases"};
        db.run("INSERT OR IGNORE INTO purchases (player, product, receipt, received) VALUES (?, ?, ?, ?)",
               player, log.purchase, log.receipt, db.now());
        return Nothing{};
      });
  actions.add<SendStats>([](ServerDatabase& db, std::int64_t, const SendStats& report) -> Result<SendStats> {
    count(db, SendStats::NAME, report.mission, report.what);
    return Nothing{};
  });
  actions.add<SendQuestStats>(
      [](ServerDatabase& db, std::int64_t, const SendQuestStats& report) -> Result<SendQuestStats> {
        count(db, SendQuestStats::NAME, report.quest, report.what);
        return Nothing{};
      });
  actions.add<SendStatsHelp>(
      [](ServerDatabase& db, std::int64_t, const SendStatsHelp& report) -> Result<SendStatsHelp> {
        count(db, SendStatsHelp::NAME, report.help);
        return Nothing{};
      });
}
const Feature REPORTS{SCHEMA, addActions};

}
