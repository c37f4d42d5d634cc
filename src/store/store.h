// The player's save file: transactions, and a checksum (HMAC) for each row, which shows whether the row was
// damaged or edited outside the game.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/owner.h"
#include "store/repair.h"
#include "store/schema.h"
#include "store/sqlite.h"
#include "store/table.h"

namespace store {

// Tables and settings are saved through this class. change() begins a transaction, writes the rows with their
// hashes, commits, and then notifies the listeners.
//
// The tables in memory change at once, so that later steps of the change see the new values. If the change
// fails, each table restores its old values (see Journal).
class Store {
 public:
  Store(const std::filesystem::path& file, std::string hashKey, bool skipsHashCheck, engine::Bus* bus,
        std::function<void(std::string_view)> log);

  // The disk had damaged the file. So its last copy has taken its place (repair.h), or a new file if there was none.
  const bool wasDamaged;
  void keepCopy() { store::keepCopy(file, path); }

  // Runs `steps` as one transaction. If `steps` returns false or saving fails, undoes all changes and returns
  // false. A change() inside `steps` belongs to the same transaction, and is saved or undone with it.
  bool change(const std::function<bool()>& steps);

  // Calls `then` once the running transaction is saved, or never if it is undone. Without a transaction, at once.
  void whenSaved(std::function<void()> then);

  // Call it before each write. When the transaction ends, the store calls commit() or rollBack().
  void beginWrite(Journal&);

  // The HMAC of a row's text: 32 hexadecimal digits, or "" without a key.
  std::string hash(std::string_view rowText) const;
  bool hasValidHash(std::string_view rowText, std::string_view storedHash) const {
    return skipsHashCheck || hashKey.empty() || hash(rowText) == storedHash;
  }

  template <class Event>
  void announce(const Event& event) {
    if (bus) bus->send(event);
  }

  void warn(const std::string& what) const {
    if (log) log("player data: " + what);
  }

  Database& database() { return file; }

 private:
  void finish(bool isSaved);

  engine::Bus* const bus;
  const std::function<void(std::string_view)> log;
  const std::filesystem::path path;
  Database file;
  const std::string hashKey;
  const bool skipsHashCheck;
  Statement begin, commit, rollback;
  std::vector<Journal*> journals;              // of the running transaction
  std::vector<std::function<void()>> waiting;  // for its end: see whenSaved()
  bool isRunning = false, hasFailed = false;
  int writes = 0;
};

// Creates the table, or adds columns that an older version of the game didn't have. They have the default of the
// row type in the rows that are already there.
void prepareTable(Database&, const Schema&, std::string_view table);

// The highest id that a row has or had.
int lastIdOf(Database&, const std::string& table);

// Writes the rows of a table with their hashes.
class RowWriter {
 public:
  RowWriter(Store&, const Schema&, std::string_view table);
  void write(const void* row);  // adds the row, or replaces the one with this id
  void remove(int id);
  // The text that is hashed: `id` and every column that isn't 0 or empty. `saved`: the row as it was read. Columns
  // that were added after it was saved are NULL there, and don't change its hash.
  std::string_view textOf(const void* row, const Statement* saved = nullptr);

 private:
  Store& store;
  const Schema& schema;
  Statement insert, erase;
  std::vector<Value> values;
  std::string text;
};

}
