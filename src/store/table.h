#pragma once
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

// Raised on the bus after a change is saved: what it did to one table. old[k] and rows[k] are the same row.
template <class Row>
struct Changed {
  enum Type { added, updated, deleted } type;
  std::string_view table;
  std::vector<Row> rows;  // as they are now; empty when deleted
  std::vector<Row> old;   // as they were; empty when added
};

// A row whose hash doesn't fit: somebody changed the file, or the disk did. Nothing is decided by it.
struct DamagedRow {
  std::string table;
  int id;
  std::string what;  // name of a damaged setting
};

// Raised when the disk had no room for a change: nothing of it was kept.
struct DiskFull {};

// What a change did to memory, so that it can be told or taken back.
class Journal {
 public:
  virtual void saved() = 0;
  virtual void undone() = 0;

 protected:
  ~Journal() = default;
};

// One of the player's tables: in memory, in the order of ids, and always the same as on disk. Every call that
// changes something writes row and row hash in one transaction first and changes the memory only if that
// succeeded; it returns 0 or false when nothing was changed.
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
  const Row* find(int id) const;  // constant time while ids have few gaps
  // First row whose member has this value: units.find(&Unit::dict_unit_id, 5).
  template <class Value, class Same>
  const Row* find(Value Row::* member, const Same& value) const {
    for (const Row& row : list)
      if (row.*member == value) return &row;
    return nullptr;
  }

  // Whoever drops what these answer shows the player something that he hasn't got, or lets him have it twice.
  [[nodiscard]] int add(Row);                  // id 0: the next free one. Returns the id
  [[nodiscard]] int addAll(std::vector<Row>);  // the id of the last
  [[nodiscard]] bool update(Row);              // the row with this id becomes this
  [[nodiscard]] bool updateAll(std::vector<Row>);
  // Changes one row in place: buildings.update(id, [](Building& b) { b.level += 1; }).
  template <class Edit>
  [[nodiscard]] bool update(int id, Edit&& edit) {
    if (!has(id)) return false;
    Row changed = *find(id);
    edit(changed);
    return update(std::move(changed));
  }
  bool remove(int id);
  bool removeAll(const std::vector<int>& ids);
  bool clear();

 private:
  // A row before the running change; none: it wasn't there.
  using Before = std::pair<int, std::optional<Row>>;
  typename std::vector<Row>::iterator place(int id);
  bool has(int id) const;  // a change of a row that isn't there leaves a line in the log
  void write(Row);
  void saved() override;
  void undone() override;

  Store& store;
  const std::string_view name;
  std::unique_ptr<RowWriter> writer;
  std::vector<Row> list;
  std::vector<Before> journal;
  int lastId = 0;  // ids are never given twice
};

}
