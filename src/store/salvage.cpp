/*
 * Copies what can still be read of a damaged database into another one. The CREATE statements are
 * read first, and each one makes its table in the target before the rows follow. An error while
 * rows are copied ends just that pass, and the rows before it still count.
 */
#include "store/salvage.h"

#include <string>
#include <vector>

namespace store {

namespace {

// Up to the first row that can't be read.
int copyRows(Database& from, Database& to, const std::string& table, const char* order) {
  int copied = 0;
  try {
    Statement rows(from, "SELECT * FROM \"" + table + "\" ORDER BY rowid " + order);
    std::string places = "?";
    for (int i = 1; i < rows.columns(); ++i) places += ",?";
    Statement insert(to, "INSERT OR IGNORE INTO \"" + table + "\" VALUES (" + places + ")");
    while (rows.step()) {
      for (int i = 0; i < rows.columns(); ++i)
        if (rows.isNull(i))
          insert.bindNull(i);
        else
          rows.isText(i) ? insert.bind(i, rows.text(i)) : insert.bind(i, rows.integer(i));
      insert.run();
      ++copied;
    }
  } catch (const DatabaseError&) {  // the rest lies behind the damage
  }
  return copied;
}

}

int salvage(const std::filesystem::path& file, Database& to) {
  std::vector<std::pair<std::string, std::string>> tables;  // names, and the statements that make them
  int copied = 0;
  try {
    Database from(file, Database::readOnly);
    Statement list(from,
                   "SELECT name, sql FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'");
    while (list.step()) tables.emplace_back(list.text(0), list.text(1));
    for (const auto& [name, sql] : tables) {
      to.run(sql);
      copied += copyRows(from, to, name, "ASC");
      // The first pass ends at the damage, so this one starts from the other end. If rowid 5 of 9
      // is unreadable, they copy 1 to 4 and 9 to 6. OR IGNORE skips rows whose key is already
      // taken.
      copied += copyRows(from, to, name, "DESC");
    }
  } catch (const DatabaseError&) {  // not even a list of tables
  }
  return copied;
}

}
