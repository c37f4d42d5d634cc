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
  static const Row& none() {
    static const Row row{};
    return row;
  }
};

}
