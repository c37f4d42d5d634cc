#include "store/damage.h"

#include <algorithm>

namespace store {

namespace {

// SQLite keeps one number for the program in each file, the application_id. Its lowest bit is the mark of losses, the
// others are the checksum of the columns.
constexpr std::int64_t LOSSES = 1;

std::int64_t applicationId(Database& database) { return database.number("PRAGMA application_id"); }
void setApplicationId(Database& database, std::int64_t id) {
  if (id != applicationId(database)) database.run("PRAGMA application_id = " + std::to_string(id));
}

std::set<std::string> textsOf(Statement& list) {
  std::set<std::string> texts;
  while (list.step()) texts.emplace(list.text(0));
  return texts;
}

// Table, name and type of each column. When a new version of the program adds columns, the set only grows.
std::set<std::string> allColumns(Database& database) {
  // The name of a table also stands in its SQL, and must be right there, too.
  Statement list(database, R"(
    SELECT substr(t.sql, 1, instr(t.sql, '(')) || c.name || ' ' || c.type || ' ' || c.pk
      FROM sqlite_master t, pragma_table_info(t.name) c WHERE t.type = 'table')");
  return textsOf(list);
}

std::int64_t checksum(const std::set<std::string>& columns) {
  std::uint32_t sum = 2'166'136'261;  // FNV-1a
  for (const std::string& column : columns)
    for (const char letter : column) sum = (sum ^ std::uint8_t(letter)) * 16'777'619;
  return sum >> 2 << 1;
}

}

bool isSound(Database& database, const std::string& table) {
  Statement check(database, table.empty() ? "PRAGMA quick_check(1)"  // 1: stops at the first fault
                                          : "PRAGMA integrity_check('" + table + "')");
  return check.step() && check.text(0) == "ok";
}

std::set<std::string> columnsOf(Database& database, const std::string& table) {
  Statement list(database, "SELECT name || ' ' || type || ' ' || pk FROM pragma_table_info(?)");
  list.bind(0, table);
  return textsOf(list);
}

void signColumns(Database& database) {
  setApplicationId(database, checksum(allColumns(database)) | hasLosses(database));
}

bool areNamesDamaged(Database& database, const std::filesystem::path& copy) {
  const std::set<std::string> columns = allColumns(database);
  const std::int64_t signature = applicationId(database) & ~LOSSES;
  const bool isOld = !signature && !columns.empty();  // the earliest versions didn't sign their files
  if (isOld || checksum(columns) == signature || !std::filesystem::exists(copy)) return false;
  // The checksum is also wrong if a new version of the program was killed after it had added columns.
  Database former(copy, Database::readOnly);
  return !std::ranges::includes(columns, allColumns(former));
}

bool hasLosses(Database& database) { return applicationId(database) & LOSSES; }
void markLosses(Database& database, bool areLosses) {
  setApplicationId(database, (applicationId(database) & ~LOSSES) | areLosses);
}

}
