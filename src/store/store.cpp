#include "store/store.h"

#include <algorithm>
#include <charconv>
#include <set>

#include "core/format.h"
#include "engine/files.h"

namespace store {

// If the file can't be opened for another reason than damage, it stays, and the game doesn't start.
static bool repair(const std::filesystem::path& file) {
  if (!isDamaged(file)) return false;
  if (!replaceByCopy(file)) moveAway(file);
  return true;
}

Store::Store(const std::filesystem::path& path, std::string hashKey, bool skipsHashCheck, engine::Bus* bus,
             std::function<void(std::string_view)> log)
    : wasDamaged(repair(path)),
      bus(bus),
      log(std::move(log)),
      path(path),
      file(path, Database::readWrite),
      hashKey(std::move(hashKey)),
      skipsHashCheck(skipsHashCheck),
      begin(file, "BEGIN IMMEDIATE"),
      commit(file, "COMMIT"),
      rollback(file, "ROLLBACK") {}

void Store::beginWrite(Journal& journal) {
  ++writes;
  if (std::find(journals.begin(), journals.end(), &journal) == journals.end()) journals.push_back(&journal);
}

bool Store::change(const std::function<bool()>& steps) {
  if (isRunning) {
    // If a nested change fails after it has written something, the whole change fails.
    const int before = writes;
    const bool isDone = steps();
    if (!isDone && writes > before) hasFailed = true;
    return isDone;
  }
  isRunning = true;
  hasFailed = false;
  bool isSaved = false, isFull = false;
  const auto undo = [this] {
    try {
      rollback.run();
    } catch (const DatabaseError&) {  // the transaction hadn't begun, or SQLite has undone it
    }
  };
  try {
    begin.run();
    isSaved = steps() && !hasFailed;
    (isSaved ? commit : rollback).run();
  } catch (const DatabaseError& error) {
    warn(error.what());
    isSaved = false;
    isFull = error.isFull;
    undo();
  } catch (...) {
    undo();
    finish(false);
    throw;
  }
  finish(isSaved);
  if (isFull) announce(DiskFull{});
  return isSaved;
}

void Store::whenSaved(std::function<void()> then) {
  if (!isRunning) return then();
  waiting.push_back(std::move(then));
}

void Store::finish(bool isSaved) {
  isRunning = false;
  std::vector<std::function<void()>> announcements, others = std::exchange(waiting, {});
  for (Journal* journal : std::exchange(journals, {})) {
    if (isSaved)
      announcements.push_back(journal->commit());
    else
      journal->rollBack();
  }
  // Listeners may start changes of their own. If these fail, they must not find entries of this transaction.
  for (const auto& announce : announcements) announce();
  if (isSaved)
    for (const auto& then : others) then();
}

std::string Store::hash(std::string_view rowText) const {
  return hashKey.empty() ? std::string() : engine::hmacMd5Hex(hashKey, rowText);
}

void prepareTable(Database& database, const Schema& schema, std::string_view table) {
  const std::string name(table);
  std::set<std::string, std::less<>> known;
  {
    Statement columns(database, "SELECT lower(name) FROM pragma_table_info('" + name + "')");
    while (columns.step()) known.emplace(columns.text(0));
  }
  if (known.empty()) {
    std::string sql = "CREATE TABLE " + name + " (id INTEGER PRIMARY KEY AUTOINCREMENT";
    for (const Column& column : schema.columns)
      sql += ", \"" + column.name + "\" " + std::string(column.type->sql);
    database.run(sql + ", hash TEXT NOT NULL DEFAULT '')");
    return;
  }
  // Without NOT NULL: the rows that are already there get NULL, which means the default of the row type.
  for (const Column& column : schema.columns)
    if (!known.contains(core::lowerCase(column.name)))
      database.run("ALTER TABLE " + name + " ADD COLUMN \"" + column.name + "\" " +
                   std::string(column.type->sql.substr(0, column.type->sql.find(' '))));
  if (!known.contains("hash"))
    database.run("ALTER TABLE " + name + " ADD COLUMN hash TEXT NOT NULL DEFAULT ''");
}

int lastIdOf(Database& database, const std::string& table) {
  return int(database.number("SELECT seq FROM sqlite_sequence WHERE name = '" + table + "'"));
}

namespace {
std::string insertion(const Schema& schema, std::string_view table) {
  std::string sql =
      "INSERT OR REPLACE INTO " + std::string(table) + " (id, " + columnNames(schema) + ", hash) VALUES (?,?";
  for (std::size_t i = 0; i < schema.columns.size(); ++i) sql += ",?";
  return sql + ")";
}
}

RowWriter::RowWriter(Store& store, const Schema& schema, std::string_view table)
    : store(store),
      schema(schema),
      insert(store.database(), insertion(schema, table)),
      erase(store.database(), "DELETE FROM " + std::string(table) + " WHERE id = ?"),
      values(schema.columns.size()) {}

std::string_view RowWriter::textOf(const void* row, const Statement* saved) {
  char digits[24];
  const auto add = [&](std::int64_t number) {
    text.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
  };
  text = "id=";
  add(*static_cast<const int*>(row));
  for (std::size_t i = 0; i < values.size(); ++i) {
    if (saved && saved->isNull(int(i) + 1)) continue;
    const Column& column = schema.columns[i];
    column.type->write(schema.member(row, column), values[i]);
    const Value& value = values[i];
    if (value.kind == Value::text ? value.textValue.empty() : value.integerValue == 0) continue;
    text.append(";").append(column.name).append("=");
    if (value.kind == Value::text)
      text += value.textValue;
    else
      add(value.integerValue);
  }
  return text;
}

void RowWriter::write(const void* row) {
  const std::string hash = store.hash(textOf(row));
  insert.bind(0, std::int64_t(*static_cast<const int*>(row)));
  int parameter = 1;
  for (const Value& value : values) {
    if (value.kind == Value::text)
      insert.bind(parameter++, value.textValue);
    else
      insert.bind(parameter++, value.integerValue);
  }
  insert.bind(parameter, std::string_view(hash));
  insert.run();
}

void RowWriter::remove(int id) {
  erase.bind(0, std::int64_t(id));
  erase.run();
}

}
