#include "server/database.h"

#include <algorithm>

#include "server/actions.h"
#include "server/leaderboard.h"
#include "server/matchmaking.h"
#include "server/schedule.h"
#include "server/text_filter.h"
#include "store/repair.h"

namespace server {

namespace {

SqlConnection emptyTables() {
  SqlConnection empty{store::Database({}, store::Database::readWrite)};
  for (const Feature* feature : FEATURES) empty.database.run(feature->tables);
  return empty;
}

// The statements that add the columns which the file of an earlier version lacks.
std::vector<std::string> missingColumns(SqlConnection& file) {
  std::vector<std::string> changes;
  SqlConnection wanted = emptyTables();
  wanted.each(
      R"(SELECT t.name, c.name, c.type, c.dflt_value FROM sqlite_master t, pragma_table_info(t.name) c
           WHERE t.type = 'table')",
      [&](const store::Statement& row) {
        const std::string table(row.text(0)), column(row.text(1));
        if (!file.number("SELECT count(*) FROM pragma_table_info(?)", table) ||
            file.number("SELECT count(*) FROM pragma_table_info(?) WHERE name = ?", table, column))
          return;
        std::string& change = changes.emplace_back("ALTER TABLE " + table + " ADD COLUMN " + column + ' ' +
                                                   std::string(row.text(2)));
        if (!row.isNull(3)) change.append(" DEFAULT ").append(row.text(3));
      });
  return changes;
}

// Version 0 counted a player's battles anew at each request.
void addStandings(SqlConnection& file, std::int64_t) {
  file.run(
      R"(UPDATE players SET is_named = 1
           WHERE id IN (SELECT player FROM told WHERE setting = 'lock_username' AND value = 1))");
  file.run(
      R"(INSERT OR IGNORE INTO standings (player, wins, loses)
           SELECT player, sum(result = ?), sum(result = ?) FROM battles WHERE result > 0 GROUP BY player)",
      int(BattleResult::won), int(BattleResult::lost));
  file.run(
      R"(INSERT OR IGNORE INTO period_wins (period, start, player, wins)
           SELECT ?, 0, player, wins FROM standings WHERE wins > 0)",
      int(Period::total));
  file.run(
      R"(INSERT OR IGNORE INTO ladder (period, start, wins, players)
           SELECT ?, 0, wins, count(*) FROM standings WHERE wins > 0 GROUP BY wins)",
      int(Period::total));
}

// Version 1 had no folded names, and counted victories in periods of 30 days. Its current period becomes the current
// calendar month.
void foldNamesAndMoveMonth(SqlConnection& file, std::int64_t now) {
  for (const std::string table : {"players", "clans"}) {
    std::vector<std::pair<std::int64_t, std::string>> names;
    file.each("SELECT id, name FROM " + table,
              [&](const store::Statement& row) { names.emplace_back(row.integer(0), row.text(1)); });
    for (const auto& [id, name] : names)
      file.run("UPDATE " + table + " SET folded = ? WHERE id = ?", foldCase(name), id);
  }
  for (const std::string table : {"period_wins", "ladder"})
    file.run("UPDATE OR IGNORE " + table + " SET start = ? WHERE period = ? AND start = ?", startOfMonth(now),
             int(Period::month), now / DAY / 30 * 30 * DAY);
}

// MIGRATIONS[n] converts data of version n to version n + 1. The tables already have all columns of today.
constexpr void (*MIGRATIONS[])(SqlConnection& file, std::int64_t now) = {addStandings, foldNamesAndMoveMonth};
constexpr std::int64_t VERSION = std::size(MIGRATIONS);  // of the data; files keep it as user_version

// Converts the data that an earlier version of the server has stored.
void migrate(SqlConnection& file, std::int64_t now) {
  const std::int64_t version = file.number("PRAGMA user_version");
  if (version >= VERSION) return;
  store::Transaction change(file.database);
  for (std::int64_t from = version; from < VERSION; ++from) MIGRATIONS[from](file, now);
  file.database.run("PRAGMA user_version = " + std::to_string(VERSION));
  change.commit();
}

// The operator's commands pass no `log`. A server of an earlier version may be using the file, so they neither replace
// nor convert it.
SqlConnection open(const std::filesystem::path& file, std::int64_t now,
                   const std::function<void(const std::string&)>& log, bool isEmbedded) {
  if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
  // A large database has no copy, and reading it takes half a minute. So a command leaves that to the server.
  if ((log || std::filesystem::exists(store::copyPath(file))) && store::isDamaged(file)) {
    if (!log)
      throw std::runtime_error(
          file.string() + " is damaged. End the server and start it again: it goes on with the last copy");
    if (store::replaceByCopy(file))
      log(file.string() +
          " was damaged, so the server goes on with its last copy, which can be an hour old. "
          "The damaged file is kept beside it");
    else if (isEmbedded)
      store::moveAway(file);
    else  // without their accounts, players would lose names, clans and saved games for good
      throw std::runtime_error(file.string() +
                               " is damaged, and there is no copy. Move the folder away, and put "
                               "back your last backup of it. Then start the server again");
  }
  SqlConnection tables{store::Database(file, store::Database::readWrite)};
  const std::vector<std::string> columns = missingColumns(tables);
  if (!log && (!columns.empty() || tables.number("PRAGMA user_version") < VERSION))
    throw std::runtime_error(
        file.string() + " is from an earlier version. End the server and start the new one, then try again");
  for (const std::string& column : columns) tables.database.run(column);
  for (const Feature* feature : FEATURES) tables.database.run(feature->tables);
  migrate(tables, now);
  if (log) store::keepCopy(tables.database, file);
  return tables;
}

}

store::Statement SqlConnection::take(std::string_view sql) {
  const auto known = prepared.find(sql);
  if (known == prepared.end()) return {database, sql};
  return std::move(prepared.extract(known).mapped());
}

ServerDatabase::ServerDatabase(const std::filesystem::path& file, std::function<std::int64_t()> now,
                               const std::filesystem::path& dictionaryFile,
                               const std::function<void(const std::string&)>& log, bool isEmbedded)
    : SqlConnection(open(file, now(), log, isEmbedded)),
      now(std::move(now)),
      dictionary(store::Database(dictionaryFile, store::Database::readOnly)),
      isEmbedded(isEmbedded) {
  // SQLite copies its write-ahead log into the database when the log has 3000 pages. All requests wait
  // meanwhile, so this must be rare.
  database.run("PRAGMA wal_autocheckpoint = 3000");
  // The game never changes the dictionary. So one transaction lasts for ever, and no statement has to lock the file.
  dictionary.database.run("BEGIN");
}

void ServerDatabase::setClientValue(std::int64_t player, std::string_view setting, std::int64_t value) {
  run("INSERT OR REPLACE INTO told (player, setting, value) VALUES (?, ?, ?)", player, setting, value);
}
std::int64_t ServerDatabase::clientValue(std::int64_t player, std::string_view setting) {
  return number("SELECT value FROM told WHERE player = ? AND setting = ?", player, setting);
}

}
