// A table of the player's save file, kept in memory and on disk.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

namespace store {

class RowWriter;
class Store;

// Sent on the bus after a transaction has changed a table. old[k] and rows[k] are the same row.
template <class Row>
struct Changed {
  enum Type { added, updated, deleted } type;
  std::string_view table;
  std::vector<Row> rows;  // the rows after the change; empty if they were deleted
  std::vector<Row> old;   // the rows before the change; empty if they were added
};

// Sent when a change failed because the disk is full.
struct DiskFull {};

// Remembers what a transaction has changed. At its end, commit() or rollBack() empties the journal: commit()
// returns a function that tells the listeners, rollBack() restores the old values.
class Journal {
 public:
  virtual std::function<void()> commit() = 0;
  virtual void rollBack() = 0;

 protected:
  ~Journal() = default;
};

// The rows of one table, sorted by id and kept in memory. Each change is also written to the save file, in a
// transaction of its own or in the running one (Store::change()). If the transaction fails, the rows in memory
// get their old values again. A function that fails returns 0 or false.
template <class Row>
class Table final : Journal {
 public:
  Table(Store& store, std::string_view name = Row::TABLE);
  ~Table();

  const std::vector<Row>& rows() const { return list; }
  auto begin() const { return list.begin(); }
  auto end() const { return list.end(); }
  int size() const { return int(list.size()); }
  bool empty() const { return list.empty(); }
  const Row& newest() const { return list.back(); }
  const Row* find(int id) const;  // constant time if the ids have no gaps, otherwise a binary search
  // The first row with this value: units.find(&Unit::dict_unit_id, 5).
  template <class Value, class Same>
  const Row* find(Value Row::* member, const Same& value) const {
    for (const Row& row : list)
      if (row.*member == value) return &row;
    return nullptr;
  }

  [[nodiscard]] int add(Row);                  // gives the row a new id if its id is 0. Returns the id
  [[nodiscard]] int addAll(std::vector<Row>);  // returns the last id
  [[nodiscard]] int addOrUpdate(Row row) {     // adds the row if its id is 0. Returns the id
    const int id = row.id;
    if (id == 0) return add(std::move(row));
    return update(std::move(row)) ? id : 0;
  }
  [[nodiscard]] bool update(Row);  // replaces the row with this id
  [[nodiscard]] bool updateAll(std::vector<Row>);
  // Changes one row: buildings.update(id, [](Building& b) { b.level += 1; }).
  template <class Edit>
  [[nodiscard]] bool update(int id, Edit&& edit) {
    if (!checkExists(id)) return false;
    Row changed = *find(id);
    edit(changed);
    return update(std::move(changed));
  }
  bool remove(int id);
  bool removeAll(const std::vector<int>& ids);
  bool clear();

 private:
  // The id of a changed row, and its former value; empty: the row didn't exist.
  using FormerRow = std::pair<int, std::optional<Row>>;
  typename std::vector<Row>::iterator positionOf(int id);
  bool checkExists(int id) const;  // logs an error if the row to change doesn't exist
  void write(Row);
  std::function<void()> commit() override;
  void rollBack() override;

  Store& store;
  const std::string_view name;
  std::unique_ptr<RowWriter> writer;
  std::vector<Row> list;
  std::vector<FormerRow> journal;
  int lastId = 0;  // ids are never used twice
};

}
