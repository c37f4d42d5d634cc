#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/owner.h"
#include "store/schema.h"
#include "store/sqlite.h"
#include "store/table.h"

namespace store {

// The player's database file. Tables and settings write through it; it makes their changes whole.
//
// A change is: BEGIN, the rows with their hashes, COMMIT, then the notices. Memory follows each written row
// at once, so that later steps of the change see it, and goes back by the journals when the change fails.
class Store {
 public:
  Store(const std::filesystem::path& file, std::string hashKey, bool skipsHashCheck, engine::Bus* bus,
        std::function<void(std::string_view)> log);

  // Runs `steps` as one change; inside another change it becomes a part of that. False: nothing was changed.
  bool change(const std::function<bool()>& steps);

  // Called by whoever writes, before it writes: the journal will be told how the change ended.
  void enter(Journal&);

  // 32 hexadecimal digits over the row's text; nothing without a key.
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

  std::vector<DamagedRow> damaged;  // found at the start; left alone in the file, and not in memory

 private:
  void finish(bool isSaved);

  engine::Bus* const bus;
  const std::function<void(std::string_view)> log;
  Database file;
  const std::string hashKey;
  const bool skipsHashCheck;
  Statement begin, commit, rollback;
  std::vector<Journal*> journals;  // of the running change
  bool isRunning = false, hasFailed = false;
  int writes = 0;
};

// Creates the table, or adds the columns that a former version of the game didn't know.
void prepareTable(Database&, const Schema&, std::string_view table);

// Writes and checks the rows of one table.
class RowWriter {
 public:
  RowWriter(Store&, const Schema&, std::string_view table);
  void write(const void* row);  // adds it, or replaces the row with this id
  void remove(int id);
  // The text over which a row is hashed:
  // id and every column that isn't 0 or empty, so a column added later changes nothing.
  std::string_view textOf(const void* row);

 private:
  Store& store;
  const Schema& schema;
  Statement insert, erase;
  std::vector<Value> values;
  std::string text;
};

}
