#pragma once
#include <array>
#include <optional>
#include <span>
#include <vector>

#include "home/lattice.h"

namespace home {

enum class Use : std::uint8_t { none, fence, road, building };

struct GroundCell {
  bool exists = false, busy = false;
  Use use = Use::none;
  int info = 0;  // of a road: the kind of its piece; of a building: its dictionary id
};

// Which ground of the base is taken, and by what. Stores nothing:
// fence, roads and buildings are marked anew whenever the base is built up.
class BaseGrid {
 public:
  static constexpr int ROWS = 23;

  explicit BaseGrid(int baseSize);
  void extend();  // by one base size; at once free to build on

  int columns() const { return int(cells.size()) / ROWS; }
  const GroundCell& at(BaseCell) const;  // outside: a cell that doesn't exist

  void mark(BaseCell top, int w, int h, Use, int info = 0);  // passes over cells that don't exist
  void free(BaseCell top, int w, int h);

  // The cell on which the top of a dragged building lies, given its outline's right and bottom corners.
  static BaseCell topOf(Vec right, Vec bottom);
  // May a building stand here? It needs its own cells free
  // and a ring round it without other buildings or the fence.
  bool fits(BaseCell top, int w, int h) const;
  // The nearest place where it may, at most so many cells away.
  std::optional<BaseCell> nearestFit(BaseCell top, int w, int h, int reach) const;

 private:
  GroundCell* find(BaseCell);
  void add(int columnCount, int firstRow, int lastRow);
  std::vector<GroundCell> cells;  // column by column
  int size = 1;
};

}
