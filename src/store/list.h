#pragma once
#include <algorithm>
#include <vector>

namespace store {

// The rows of a dictionary table. Their ids run from 1 without gaps, so an id is a place.
template <class Row>
class List {
 public:
  const Row* find(int id) const { return id >= 1 && id <= size() ? &list[id - 1] : nullptr; }
  // A row with id 0 where there is none.
  const Row& operator[](int id) const { return id >= 1 && id <= size() ? list[id - 1] : none(); }
  // Levels beyond a level table's end are like its last one.
  const Row& level(int level) const { return (*this)[std::min(level, size())]; }
  int size() const { return int(list.size()); }
  auto begin() const { return list.begin(); }
  auto end() const { return list.end(); }
  std::vector<Row> list;

 private:
  static const Row& none();  // made in dictionary.cpp, so that not every file compiles every row type
};

enum class Order { asc, desc };
// A sorted copy; rows of equal value keep their order.
template <class Row, class Value>
std::vector<Row> sortDict(std::vector<Row> rows, Value Row::* field, Order order = Order::desc) {
  std::stable_sort(rows.begin(), rows.end(), [&](const Row& a, const Row& b) {
    return order == Order::asc ? a.*field < b.*field : b.*field < a.*field;
  });
  return rows;
}

}
