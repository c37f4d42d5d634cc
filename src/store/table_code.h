// The implementation of Table. Include it only in files that define tables for their own row types, such as
// player/tables.cpp.
#pragma once
#include <algorithm>
#include <array>

#include "engine/trace.h"
#include "store/schema_code.h"
#include "store/store.h"
#include "store/table.h"

namespace store {

template <class Row>
Table<Row>::Table(Store& store, std::string_view name) : store(store), name(name) {
  // Row hashes only support integers and texts.
  Row().columns([](const auto&... members) {
    static_assert((!std::is_floating_point_v<std::remove_cvref_t<decltype(members)>> && ...));
  });
  const Schema& schema = schemaOf<Row>();
  Database& database = store.database();
  prepareTable(database, schema, name);
  writer = std::make_unique<RowWriter>(store, schema, name);

  const std::string table(name);
  Statement rows(database, "SELECT id, " + columnNames(schema) + ", hash FROM " + table + " ORDER BY id");
  while (rows.step()) {
    Row row;
    if (readRow(schema, rows, &row) &&
        store.hasValidHash(writer->textOf(&row, &rows), rows.text(rows.columns() - 1)))
      list.push_back(std::move(row));
    else
      store.warn("row " + std::to_string(rows.integer(0)) + " of " + table +
                 " was damaged or edited outside the game");
  }
  lastId = lastIdOf(database, table);
}

template <class Row>
Table<Row>::~Table() = default;

template <class Row>
typename std::vector<Row>::iterator Table<Row>::positionOf(int id) {
  // The rows are sorted by id, and no id occurs twice. So a row's index is at most its id minus the first id.
  if (list.empty() || id <= list.front().id) return list.begin();
  const auto limit = std::min<std::size_t>(list.size(), std::size_t(id - list.front().id));
  if (limit < list.size() && list[limit].id == id) return list.begin() + std::ptrdiff_t(limit);
  return std::lower_bound(list.begin(), list.begin() + std::ptrdiff_t(limit), id,
                          [](const Row& row, int wanted) { return row.id < wanted; });
}

template <class Row>
const Row* Table<Row>::find(int id) const {
  const auto at = const_cast<Table*>(this)->positionOf(id);
  return at != list.end() && at->id == id ? &*at : nullptr;
}

template <class Row>
bool Table<Row>::checkExists(int id) const {
  if (find(id)) return true;
  store.warn(engine::callerOutside("player::") + " wants row " + std::to_string(id) + " of " +
             std::string(name) + ", which isn't there");
  return false;
}

template <class Row>
void Table<Row>::write(Row row) {
  store.beginWrite(*this);
  writer->write(&row);
  lastId = std::max(lastId, row.id);
  const auto at = positionOf(row.id);
  if (at != list.end() && at->id == row.id) {
    journal.emplace_back(row.id, std::exchange(*at, std::move(row)));
  } else {
    journal.emplace_back(row.id, std::nullopt);
    list.insert(at, std::move(row));
  }
}

template <class Row>
int Table<Row>::add(Row row) {
  std::vector<Row> rows;
  rows.push_back(std::move(row));
  return addAll(std::move(rows));
}

template <class Row>
int Table<Row>::addAll(std::vector<Row> rows) {
  int id = 0;
  const bool isAdded = store.change([&] {
    for (Row& row : rows) {
      if (row.id <= 0) row.id = lastId + 1;
      if (find(row.id)) return false;  // an added row replaces no other
      id = row.id;
      write(std::move(row));
    }
    return true;
  });
  return isAdded ? id : 0;
}

template <class Row>
bool Table<Row>::update(Row row) {
  return checkExists(row.id) && store.change([&] {
    write(std::move(row));
    return true;
  });
}

template <class Row>
bool Table<Row>::updateAll(std::vector<Row> rows) {
  if (rows.empty()) return true;
  for (const Row& row : rows)
    if (!checkExists(row.id)) return false;
  return store.change([&] {
    for (Row& row : rows) write(std::move(row));
    return true;
  });
}

template <class Row>
bool Table<Row>::removeAll(const std::vector<int>& ids) {
  if (ids.empty()) return true;
  for (int id : ids)
    if (!checkExists(id)) return false;
  return store.change([&] {
    for (int id : ids) {
      const auto at = positionOf(id);
      if (at == list.end() || at->id != id) continue;  // the same id was given twice
      store.beginWrite(*this);
      writer->remove(id);
      journal.emplace_back(id, std::move(*at));
      list.erase(at);
    }
    return true;
  });
}

template <class Row>
bool Table<Row>::remove(int id) {
  return removeAll({id});
}

template <class Row>
bool Table<Row>::clear() {
  std::vector<int> ids;
  for (const Row& row : list) ids.push_back(row.id);
  return removeAll(ids);
}

template <class Row>
void Table<Row>::rollBack() {
  for (; !journal.empty(); journal.pop_back()) {
    auto& [id, before] = journal.back();
    const auto at = positionOf(id);
    const bool isThere = at != list.end() && at->id == id;
    if (before && isThere)
      *at = std::move(*before);
    else if (before)
      list.insert(at, std::move(*before));
    else if (isThere)
      list.erase(at);
  }
}

template <class Row>
std::function<void()> Table<Row>::commit() {
  // If a row was written several times, its first journal entry has the original value.
  std::vector<FormerRow> changes = std::exchange(journal, {});
  const auto byId = [](const FormerRow& a, const FormerRow& b) { return a.first < b.first; };
  std::stable_sort(changes.begin(), changes.end(), byId);
  const auto sameId = [](const FormerRow& a, const FormerRow& b) { return a.first == b.first; };
  changes.erase(std::unique(changes.begin(), changes.end(), sameId), changes.end());

  using Notice = Changed<Row>;
  Notice added{Notice::added, name, {}, {}}, updated{Notice::updated, name, {}, {}},
      deleted{Notice::deleted, name, {}, {}};
  for (auto& [id, before] : changes) {
    const Row* now = find(id);
    if (before) (now ? updated : deleted).old.push_back(std::move(*before));
    if (now) (before ? updated : added).rows.push_back(*now);
  }
  return [&store = store, notices = std::array{std::move(added), std::move(updated), std::move(deleted)}] {
    for (const Notice& notice : notices)
      if (!notice.rows.empty() || !notice.old.empty()) store.announce(notice);
  };
}

}
