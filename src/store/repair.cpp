#include "store/repair.h"

#include <set>
#include <string>
#include <vector>

namespace store {

namespace {

constexpr const char* LIST = "sqlite_master";  // SQLite's list of tables, itself a table

std::filesystem::path newFileOf(const std::filesystem::path& file) { return file.string() + ".repair"; }

// Returns false if `steps` failed, for example because of damage. Throws if the disk is full: then the damaged
// file has to stay, because the new one lacks readable rows.
template <class Steps>
bool attempt(Steps steps) {
  try {
    steps();
    return true;
  } catch (const DatabaseError& error) {
    if (error.isFull) throw;
    return false;
  }
}

// Copies rows up to the first one that can't be read or inserted. `insertion`: "INSERT" or "INSERT OR IGNORE".
void copyRows(Database& from, Database& to, const std::string& table, const std::string& insertion,
              const std::string& order) {
  Statement rows(from, "SELECT * FROM \"" + table + "\" NOT INDEXED " + order);
  std::string names, places;  // names, because the table of an older version can have fewer columns
  for (int i = 0; i < rows.columns(); ++i) {
    names.append(i ? ", \"" : "\"").append(rows.name(i)).append("\"");
    places += i ? ", ?" : "?";
  }
  Statement insert(to, insertion + " INTO \"" + table + "\" (" + names + ") VALUES (" + places + ")");
  while (rows.step()) {
    for (int i = 0; i < rows.columns(); ++i)
      if (rows.isNull(i))
        insert.bindNull(i);
      else if (rows.isText(i))
        insert.bind(i, rows.text(i));
      else
        insert.bind(i, rows.integer(i));
    insert.run();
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

// If the list of tables is damaged, SQLite still opens those before the damage.
Database openDamaged(const std::filesystem::path& file) {
  Database database(file, Database::readOnly);
  database.run("PRAGMA writable_schema = ON");
  return database;
}

void createTables(const std::filesystem::path& like, Database& to) {
  Database from = openDamaged(like);
  Statement list(from, "SELECT sql FROM sqlite_master WHERE type = 'table'");
  while (list.step())
    attempt([&] { to.run(std::string(list.text(0))); });  // fails if the table is there already
}

// Copies what can be read of the tables that aren't in `whole` yet. Adds those to `whole` that it has read to
// the end.
void copyTables(const std::filesystem::path& file, Database& to, std::set<std::string>& whole) {
  Database from = openDamaged(file);
  std::vector<std::string> tables;
  const bool isListWhole = attempt([&] {
    Statement list(from, "SELECT name FROM sqlite_master WHERE type = 'table'");
    while (list.step()) tables.emplace_back(list.text(0));
  });
  if (isListWhole) whole.insert(LIST);
  // Otherwise the server would convert the data of an old version once more.
  attempt([&] { to.run("PRAGMA user_version = " + std::to_string(from.number("PRAGMA user_version"))); });
  for (const std::string& table : tables) {
    if (whole.contains(table)) continue;
    // If the disk has filled a part of a page with zeros, SQLite reads the same empty row again and again. The
    // second one can't be inserted.
    if (attempt([&] { copyRows(from, to, table, "INSERT", ""); }))
      whole.insert(table);
    else
      attempt([&] { copyRows(from, to, table, "INSERT OR IGNORE", backwards(from, table)); });
  }
}

std::string lostTables(Database& rescued, const std::set<std::string>& whole) {
  std::string lost = whole.contains(LIST) ? "" : "the list of tables";
  Statement tables(rescued, "SELECT name FROM sqlite_master WHERE type = 'table'");
  while (tables.step())
    if (const std::string name(tables.text(0));
        !whole.contains(name) && !rescued.number("SELECT count(*) FROM \"" + name + "\""))
      lost += (lost.empty() ? "" : ", ") + name;
  return lost;
}

}

std::filesystem::path copyOf(const std::filesystem::path& file) { return file.string() + ".copy"; }

bool isDamaged(const std::filesystem::path& file) {
  try {
    Database database(file, Database::readWrite);
    const bool isEmpty = database.number("SELECT count(*) FROM sqlite_master") == 0;
    if (isEmpty && std::filesystem::exists(copyOf(file))) return true;
    Statement check(database, "PRAGMA quick_check(1)");
    return !check.step() || check.text(0) != "ok";
  } catch (const DatabaseError& error) {
    if (!error.isDamage) throw;
    return true;
  }
}

void keepCopy(Database& database, const std::filesystem::path& file) {
  // A larger database would keep a server's players waiting. Who runs such a server makes backups.
  constexpr std::uintmax_t MOST = 256 << 20;  // bytes
  std::error_code error;
  const std::uintmax_t size = std::filesystem::file_size(file, error);
  if (error) return;  // the database is in memory
  if (size > MOST) return void(std::filesystem::remove(copyOf(file), error));
  const std::string next = copyOf(file).string() + ".new";
  std::filesystem::remove(next, error);
  try {
    Statement copy(database, "VACUUM INTO ?");
    copy.bind(0, next);
    copy.run();
    std::filesystem::rename(next, copyOf(file));
  } catch (const std::exception&) {  // the disk is full, so the former copy stays
    std::filesystem::remove(next, error);
  }
}

std::string rescueRows(const std::filesystem::path& file) {
  const std::string fresh = newFileOf(file);
  // An earlier repair may have been interrupted.
  for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(fresh + ending);
  try {
    Database to(fresh, Database::readWrite);
    // With a write-ahead log, some rows could stay in the log if the disk is nearly full.
    to.run("PRAGMA journal_mode = MEMORY");
    Transaction change(to);
    const std::filesystem::path copy = copyOf(file);
    // The names of columns in the damaged file can be damaged, too.
    for (const std::filesystem::path& from : {copy, file}) attempt([&] { createTables(from, to); });
    std::set<std::string> whole;
    for (const std::filesystem::path& from : {file, copy}) attempt([&] { copyTables(from, to, whole); });
    // Keeps the highest ids, so that AUTOINCREMENT doesn't use the ids of deleted rows again.
    attempt([&] {
      to.run(R"(DELETE FROM sqlite_sequence WHERE rowid NOT IN
                  (SELECT rowid FROM (SELECT rowid, max(seq) FROM sqlite_sequence GROUP BY name)))");
    });
    markLosses(to, true);
    change.commit();
    return lostTables(to, whole);
  } catch (...) {
    std::filesystem::remove(fresh);
    throw;
  }
}

// The write-ahead log must go before the new file comes, because SQLite would apply it to that file. If this is
// interrupted after the first step, finishRepair() goes on.
void replaceDamagedFile(const std::filesystem::path& file) {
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
}

void finishRepair(const std::filesystem::path& file) {
  if (std::filesystem::exists(file))
    std::filesystem::remove(newFileOf(file));  // of a repair that was given up
  else if (std::filesystem::exists(newFileOf(file)))
    replaceDamagedFile(file);
}

bool hasLosses(Database& database) { return database.number("PRAGMA application_id") != 0; }
void markLosses(Database& database, bool areLosses) {
  database.run(areLosses ? "PRAGMA application_id = 1" : "PRAGMA application_id = 0");
}

}
