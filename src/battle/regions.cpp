/*
 * Gives each connected area of the map a number, separately for each kind of mover. The first
 * query after forget() floods the whole grid, and later ones only look the numbers up.
 */
#include "battle/regions.h"

namespace battle {

bool Regions::joined(core::Cell a, core::Cell b, std::uint8_t mover) const {
  const Part& parts = partsFor(mover);
  // Closed cells share the number 0, so without the first test two of them would count as joined.
  return parts.of.at(a) && parts.of.at(a) == parts.of.at(b);
}

int Regions::size(core::Cell cell, std::uint8_t mover) const {
  const Part& parts = partsFor(mover);
  return parts.sizes[parts.of.at(cell)];
}

// Paths don't cut corners, so the flood fill looks only at the four direct neighbours of each cell.
const Regions::Part& Regions::partsFor(std::uint8_t mover) const {
  Part& parts = known[mover & 7];
  if (parts.of.width()) return parts;
  parts.of = core::Grid<std::uint16_t>(marks.width(), marks.height());
  std::vector<core::Cell> open;
  const auto enter = [&](core::Cell cell) {
    if (!marks.holds(cell) || marks[cell] & mover || parts.of[cell]) return;
    // `sizes` already holds the entry for closed cells, so the first area gets number 1. Setting
    // the number before the push keeps a cell from entering `open` twice.
    parts.of[cell] = std::uint16_t(parts.sizes.size() - 1);
    ++parts.sizes.back();
    open.push_back(cell);
  };
  for (int index = 0; index < marks.width() * marks.height(); ++index) {
    const core::Cell first = marks.cell(index);
    if (marks[first] & mover || parts.of[first]) continue;
    parts.sizes.push_back(0);
    for (enter(first); !open.empty();) {
      const core::Cell at = open.back();
      open.pop_back();
      for (const core::Cell side : {core::Cell{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) enter(at + side);
    }
  }
  return parts;
}

}
