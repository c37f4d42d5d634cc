// What games report and nobody answers: which missions are begun, won and left, and what went wrong.
#include "server/actions.h"

namespace server {

const char* const REPORT_TABLES = R"(
  CREATE TABLE IF NOT EXISTS reports (action TEXT, about INT, field TEXT, times INT, PRIMARY KEY (action, about, field));
  CREATE TABLE IF NOT EXISTS errors (id INTEGER PRIMARY KEY, received INT, report TEXT);
)";

namespace {
constexpr int MOST_ERRORS = 1000;
constexpr std::size_t LONGEST_REPORT = 1 << 20;
}

json countReport(World& world, const Request& request) {
  std::int64_t about = 0;
  for (const char* name : {"mission_id", "quest_id", "help_id"})
    if (request.fields.contains(name)) about = request.number(name);
  world.run(
      "INSERT INTO reports VALUES (?, ?, ?, 1) ON CONFLICT (action, about, field) DO UPDATE SET times = "
      "times + 1",
      request.action, about, request.text("field_name").substr(0, 20));
  return nullptr;
}

bool keepErrors(World& world, std::string_view report) {
  const auto list = net::parseJson(report, LONGEST_REPORT);
  if (!list || !list->is_array()) return false;
  world.run("INSERT INTO errors (received, report) VALUES (?, ?)", world.now(), report);
  world.run("DELETE FROM errors WHERE id <= (SELECT max(id) FROM errors) - ?", MOST_ERRORS);
  return true;
}

}
