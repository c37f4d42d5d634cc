// A table of the dictionary. Ids run from 1 without gaps: the row with id 1 is the first one of `list`.
#pragma once
#include <algorithm>
#include <vector>

namespace store {

template <class Row>
class List {
 public:
  const Row* find(int id) const { return id >= 1 && id <= size() ? &list[id - 1] : nullptr; }
  // Returns an empty row with id 0 if no row has this id.
  const Row& operator[](int id) const { return id >= 1 && id <= size() ? list[id - 1] : none(); }
  // Levels above the last one return the last row.
  const Row& level(int level) const { return (*this)[std::min(level, size())]; }
  int size() const { return int(list.size()); }
  auto begin() const { return list.begin(); }
  auto end() const { return list.end(); }
  std::vector<Row> list;

 private:
  // Defined in dictionary.cpp.
  static const Row& none();
};

enum class Order { asc, desc };
// A sorted copy; rows with equal values keep their order.
template <class Row, class Value>
std::vector<Row> sortDict(std::vector<Row> rows, Value Row::* field, Order order = Order::desc) {
  std::stable_sort(rows.begin(), rows.end(), [&](const Row& a, const Row& b) {
    return order == Order::asc ? a.*field < b.*field : b.*field < a.*field;
  });
  return rows;
}

}
