#include "store/repair.h"

#include <string>
#include <vector>

namespace store {

namespace {

// Copies rows up to the first unreadable one. Returns false if there was one.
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
  } catch (const DatabaseError&) {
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

std::filesystem::path moveDamagedFile(const std::filesystem::path& file) {
  std::filesystem::path aside;
  for (int number = 1; number == 1 || std::filesystem::exists(aside); ++number)
    aside = file.string() + ".damaged" + (number > 1 ? "-" + std::to_string(number) : "");
  std::filesystem::rename(file, aside);
  for (const char* ending : {"-wal", "-shm"}) {
    std::error_code isMissing;
    std::filesystem::remove(aside.string() + ending, isMissing);
    std::filesystem::rename(file.string() + ending, aside.string() + ending, isMissing);
  }
  return aside;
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
  } catch (const DatabaseError&) {  // keeps what has been copied so far
  }
  return copied;
}

}

std::filesystem::path replaceDamagedFile(const std::filesystem::path& file) {
  const std::string fresh = file.string() + ".repair";
  // An earlier repair may have been interrupted.
  for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(fresh + ending);
  try {
    Database to(fresh, Database::readWrite);
    // With a write-ahead log, some rows could stay in the log if the disk is nearly full.
    to.run("PRAGMA journal_mode = MEMORY");
    Transaction change(to);
    copyReadableRows(file, to);
    change.commit();
  } catch (...) {
    std::filesystem::remove(fresh);
    throw;
  }
  // Copying can take long. If the program is killed meanwhile, the damaged file is still in its place.
  const std::filesystem::path aside = moveDamagedFile(file);
  std::filesystem::rename(fresh, file);
  return aside;
}

}
