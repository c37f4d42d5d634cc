#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "core/geometry.h"

namespace battle {

// Which cells of a map hang together for whom: whether a way exists at all, without looking for it.
class Regions {
 public:
  explicit Regions(const core::Grid<std::uint8_t>& marks) : marks(marks) {}
  void changed() { known = {}; }  // call it when a cell has opened or closed

  bool joined(core::Cell, core::Cell, std::uint8_t mover) const;  // never from or to a cell that is closed
  int size(core::Cell, std::uint8_t mover) const;                 // how many cells one gets to from here

 private:
  struct Part {
    core::Grid<std::uint16_t> of;  // by cell; 0: closed
    std::vector<int> sizes{0};
  };
  const Part& partsFor(std::uint8_t mover) const;
  const core::Grid<std::uint8_t>& marks;
  mutable std::array<Part, 8> known;
};

}
