// The occupied cells of the home base.
#pragma once
#include <array>
#include <optional>
#include <span>
#include <vector>

#include "home/lattice.h"

namespace home {

enum class Use : std::uint8_t { none, fence, road, building };

struct GroundCell {
  bool exists = false;
  Use use = Use::none;
  int info = 0;  // of a road: RoadPiece::info(); of a building: its dictionary id
};

// The grid isn't saved: fence, roads and buildings are marked again whenever the base is opened.
class BaseGrid {
 public:
  static constexpr int ROWS = 23;

  explicit BaseGrid(int baseSize);
  void extend();

  int columns() const { return int(cells.size()) / ROWS; }
  const GroundCell& at(BaseCell) const;  // outside the grid: a cell whose `exists` is false

  void mark(BaseCell top, int w, int h, Use, int info = 0);  // ignores cells outside
  void free(BaseCell top, int w, int h);

  // Rounds the top cell of a dragged building to a cell of the grid. `right` and `bottom` are the right and
  // bottom corners of the top cell.
  static BaseCell topOf(Vec right, Vec bottom);
  // True if a building can stand here: its cells are free, and around them are only free cells, roads and
  // buildings of the kind core::PAD.
  bool fits(BaseCell top, int w, int h) const;
  // Returns the top cell of the nearest place where a building of this size fits, at most `reach` cells away.
  std::optional<BaseCell> nearestFit(BaseCell top, int w, int h, int reach) const;

 private:
  GroundCell* find(BaseCell);
  void add(int columnCount, int firstRow, int lastRow);
  std::vector<GroundCell> cells;  // column by column
  int size = 1;
};

}
