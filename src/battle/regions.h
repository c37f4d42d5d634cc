// The connected components of the map for each kind of mover, found by flood fill. They tell whether a path
// exists, without a search.
#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "core/geometry.h"

namespace battle {

class Regions {
 public:
  explicit Regions(const core::Grid<std::uint8_t>& marks) : marks(marks) {}
  void forget() { known = {}; }  // call it when a cell has opened or closed

  bool joined(core::Cell, core::Cell, std::uint8_t mover) const;  // false if one of the cells is closed
  int size(core::Cell, std::uint8_t mover) const;  // number of cells that can be reached from this cell

 private:
  struct Part {
    core::Grid<std::uint16_t> of;  // each cell's component, as an index of `sizes`; 0: closed
    std::vector<int> sizes{0};
  };
  const Part& partsFor(std::uint8_t mover) const;
  const core::Grid<std::uint8_t>& marks;
  mutable std::array<Part, 8> known;
};

}
