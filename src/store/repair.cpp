#include "store/repair.h"

#include <string>
#include <vector>

namespace store {

namespace {

// Copies rows up to the first unreadable one. Returns false if there was one. Throws if the disk is full: then
// the damaged file has to stay, because the copy lacks readable rows.
bool copyRows(Database& from, Database& to, const std::string& table, const std::string& order, int& copied) {
  try {
    Statement rows(from, "SELECT * FROM \"" + table + "\" NOT INDEXED " + order);
    std::string places = "?";
    for (int i = 1; i < rows.columns(); ++i) places += ",?";
    Statement insert(to, "INSERT OR IGNORE INTO \"" + table + "\" VALUES (" + places + ")");
    for (; rows.step(); ++copied) {
      for (int i = 0; i < rows.columns(); ++i)
        if (rows.isNull(i))
          insert.bindNull(i);
        else if (rows.isText(i))
          insert.bind(i, rows.text(i));
        else
          insert.bind(i, rows.integer(i));
      insert.run();
    }
    return true;
  } catch (const DatabaseError& error) {
    if (error.isFull) throw;
    return false;
  }
}

// The ORDER BY clause that reads a table from its end. The rows lie in the file in the order of rowid, or in
// that of the primary key if the table is WITHOUT ROWID. For any other order, SQLite would first read the
// whole table to sort it, including the damaged page.
std::string backwards(Database& from, const std::string& table) {
  if (!from.number("SELECT wr FROM pragma_table_list('" + table + "')")) return "ORDER BY rowid DESC";
  Statement key(from, "SELECT name FROM pragma_table_info('" + table + "') WHERE pk ORDER BY pk");
  std::string columns;
  while (key.step()) columns.append(columns.empty() ? "" : ", ").append(key.text(0)).append(" DESC");
  return "ORDER BY " + columns;
}

// The new database has this name until it takes the damaged one's place.
std::filesystem::path newFileOf(const std::filesystem::path& file) { return file.string() + ".repair"; }

// Moves the damaged file and its write-ahead log away, and the new file into its place. The log must go before
// the new file comes, because SQLite would apply it to that file. After an interruption, the next call goes on.
std::filesystem::path exchangeFiles(const std::filesystem::path& file) {
  const auto aside = [&](int number) {
    return file.string() + ".damaged" + (number > 1 ? "-" + std::to_string(number) : "");
  };
  int number = 1;
  while (std::filesystem::exists(aside(number))) ++number;
  if (std::filesystem::exists(file))
    std::filesystem::rename(file, aside(number));
  else
    --number;  // an interrupted call has already moved it
  for (const char* ending : {"-wal", "-shm"}) {
    std::error_code isMissing;
    std::filesystem::rename(file.string() + ending, aside(number) + ending, isMissing);
  }
  std::filesystem::rename(newFileOf(file), file);
  return aside(number);
}

int copyReadableRows(const std::filesystem::path& file, Database& to) {
  std::vector<std::pair<std::string, std::string>> tables;  // names, and the statements that create them
  int copied = 0;
  try {
    Database from(file, Database::readOnly);
    Statement list(from,
                   "SELECT name, sql FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'");
    while (list.step()) tables.emplace_back(list.text(0), list.text(1));
    for (const auto& [name, sql] : tables) {
      to.run(sql);
      if (!copyRows(from, to, name, "", copied)) copyRows(from, to, name, backwards(from, name), copied);
    }
    if (from.number("SELECT count(*) FROM sqlite_sequence")) {  // keeps ids of deleted rows from being reused
      to.run("DELETE FROM sqlite_sequence");
      int sequences = 0;
      copyRows(from, to, "sqlite_sequence", "", sequences);
    }
  } catch (const DatabaseError& error) {  // keeps what has been copied so far
    if (error.isFull) throw;
  }
  return copied;
}

}

bool isSound(Database& database) {
  Statement check(database, "PRAGMA quick_check(1)");
  return check.step() && check.text(0) == "ok";
}

std::filesystem::path replaceDamagedFile(const std::filesystem::path& file) {
  const std::string fresh = newFileOf(file);
  // An earlier repair may have been interrupted.
  for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(fresh + ending);
  try {
    Database to(fresh, Database::readWrite);
    // With a write-ahead log, some rows could stay in the log if the disk is nearly full.
    to.run("PRAGMA journal_mode = MEMORY");
    Transaction change(to);
    copyReadableRows(file, to);
    markLosses(to, true);
    change.commit();
  } catch (...) {
    std::filesystem::remove(fresh);
    throw;
  }
  // Copying can take long. If the program is killed meanwhile, the damaged file is still in its place.
  return exchangeFiles(file);
}

void finishRepair(const std::filesystem::path& file) {
  if (!std::filesystem::exists(file) && std::filesystem::exists(newFileOf(file))) exchangeFiles(file);
}

bool hasLosses(Database& database) { return database.number("PRAGMA application_id") != 0; }
void markLosses(Database& database, bool areLosses) {
  database.run(areLosses ? "PRAGMA application_id = 1" : "PRAGMA application_id = 0");
}

}
