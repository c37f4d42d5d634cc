#include "store/repair.h"

#include <algorithm>
#include <vector>

namespace store {

namespace {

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

// If the list of tables is damaged, SQLite still opens those before the damage.
Database openDamaged(const std::filesystem::path& file) {
  Database database(file, Database::readOnly);
  database.run("PRAGMA writable_schema = ON");
  return database;
}

// Creates the tables of `file` in `to`, and those that only its copy has.
void createTables(const std::filesystem::path& file, Database& to) {
  std::vector<std::filesystem::path> models{copyOf(file), file};
  attempt([&] {
    Database damaged = openDamaged(file);
    if (!areNamesDamaged(damaged, copyOf(file))) std::ranges::reverse(models);
  });
  for (const std::filesystem::path& model : models)
    attempt([&] {
      Database from = openDamaged(model);
      Statement list(from, "SELECT sql FROM sqlite_master WHERE type = 'table'");
      while (list.step())
        attempt([&] { to.run(std::string(list.text(0))); });  // fails if the table is there already
    });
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

// If the disk has filled a part of a page with zeros, SQLite reads rows without values, or with zeros in their texts.
bool isEmpty(const Statement& row) {
  int values = 0;
  for (int i = 0; i < row.columns(); ++i) values += !row.isNull(i);
  return values < 2;  // at most the id
}
bool hasZeros(const Statement& row) {
  for (int i = 0; i < row.columns(); ++i)
    if (row.isText(i) && row.text(i).find('\0') != std::string_view::npos) return true;
  return false;
}

// Copies the rows that `to` lacks, up to the first one that can't be read.
void copyRows(Database& from, Database& to, const std::string& table, bool takesZeros,
              const std::string& order = "") {
  if (!std::ranges::includes(columnsOf(to, table), columnsOf(from, table)))
    throw DatabaseError("values could get into wrong columns of " + table);
  Statement rows(from, "SELECT * FROM \"" + table + "\" NOT INDEXED " + order);
  std::string names, places;  // names, because the table of an older version can have fewer columns
  for (int i = 0; i < rows.columns(); ++i) {
    names.append(i ? ", \"" : "\"").append(rows.name(i)).append("\"");
    places += i ? ", ?" : "?";
  }
  Statement insert(to, "INSERT OR IGNORE INTO \"" + table + "\" (" + names + ") VALUES (" + places + ")");
  while (rows.step()) {
    if (isEmpty(rows) || (hasZeros(rows) && !takesZeros)) continue;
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

// The tables that are undamaged. If each of them looks sound, but the whole file doesn't, one of them uses another
// one's pages. It is unknown which, so the set is empty.
std::set<std::string> soundTables(Database& from, const std::vector<std::string>& tables) {
  std::set<std::string> sound;
  for (const std::string& table : tables)
    attempt([&] {
      if (isSound(from, table)) sound.insert(table);
    });
  const bool isExplained = sound.size() < tables.size();
  attempt([&] {
    if (!isExplained && !isSound(from)) sound.clear();
  });
  return sound;
}

// Copies the rows of the tables that aren't in `whole` yet. Adds those to `whole` that are undamaged.
void copyTables(const std::filesystem::path& file, Database& to, std::set<std::string>& whole,
                bool takesZeros) {
  Database from = openDamaged(file);
  std::vector<std::string> tables;
  attempt([&] {
    Statement list(from, "SELECT name FROM sqlite_master WHERE type = 'table'");
    while (list.step()) tables.emplace_back(list.text(0));
  });
  // Without its version, the server would convert old data once more.
  attempt([&] {
    if (!to.number("PRAGMA user_version"))
      to.run("PRAGMA user_version = " + std::to_string(from.number("PRAGMA user_version")));
  });
  const std::set<std::string> sound = soundTables(from, tables);
  for (const std::string& table : tables) {
    if (whole.contains(table)) continue;
    const bool isTableSound = sound.contains(table);
    if (!attempt([&] { copyRows(from, to, table, takesZeros || isTableSound); }))
      attempt([&] { copyRows(from, to, table, takesZeros, backwards(from, table)); });
    else if (isTableSound)
      whole.insert(table);
  }
}

}

std::filesystem::path copyOf(const std::filesystem::path& file) { return file.string() + ".copy"; }

bool isDamaged(const std::filesystem::path& file) {
  try {
    Database database(file, Database::readWrite);
    return !isSound(database) || areNamesDamaged(database, copyOf(file));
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
    signColumns(database);
    Statement copy(database, "VACUUM INTO ?");
    copy.bind(0, next);
    copy.run();
    std::filesystem::rename(next, copyOf(file));
  } catch (const std::exception&) {  // the disk is full, so the former copy stays
    std::filesystem::remove(next, error);
  }
}

std::set<std::string> rescueRows(const std::filesystem::path& file) {
  const std::string fresh = newFileOf(file);
  // An earlier repair may have been interrupted.
  for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(fresh + ending);
  try {
    Database to(fresh, Database::readWrite);
    // With a write-ahead log, some rows could stay in the log if the disk is nearly full.
    to.run("PRAGMA journal_mode = MEMORY");
    Transaction change(to);
    createTables(file, to);
    std::set<std::string> whole;
    attempt([&] { copyTables(file, to, whole, false); });
    attempt([&] { copyTables(copyOf(file), to, whole, false); });
    // Rows with zeros are better than none: if the player's id was damaged, the game must know of it.
    attempt([&] { copyTables(file, to, whole, true); });
    // Keeps the highest ids, so that AUTOINCREMENT doesn't use the ids of deleted rows again.
    attempt([&] {
      to.run(R"(DELETE FROM sqlite_sequence WHERE rowid NOT IN
                  (SELECT rowid FROM (SELECT rowid, max(seq) FROM sqlite_sequence GROUP BY name)))");
    });
    markLosses(to, true);
    change.commit();
    return whole;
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

}
