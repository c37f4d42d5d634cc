#include "base/model/grid.h"

#include <cmath>

namespace base {

namespace {
constexpr int PAD = 8;  // a building that others may touch
constexpr GroundCell NOWHERE;
}

BaseGrid::BaseGrid(int baseSize) {
  add(38, 1, ROWS);
  while (size < baseSize) extend();
}

void BaseGrid::extend() {
  ++size;
  const int before = columns();
  add(size == 2 || before % 2 != 0 ? 11 : 10, 4, 21);
  if (size == 2) find({before + 1, 3})->exists = true;
}

void BaseGrid::add(int columnCount, int firstRow, int lastRow) {
  const int before = columns();
  cells.resize(std::size_t(before + columnCount) * ROWS);
  for (int column = before; column < before + columnCount; ++column)
    for (int row = firstRow; row <= lastRow; ++row) cells[column * ROWS + row - 1].exists = true;
}

const GroundCell& BaseGrid::at(BaseCell cell) const {
  if (cell.column < 1 || cell.row < 1 || cell.column > columns() || cell.row > ROWS) return NOWHERE;
  return cells[(cell.column - 1) * ROWS + cell.row - 1];
}

GroundCell* BaseGrid::find(BaseCell cell) {
  const GroundCell& found = at(cell);
  return &found == &NOWHERE ? nullptr : const_cast<GroundCell*>(&found);
}

void BaseGrid::mark(BaseCell top, int w, int h, Use use, int info) {
  for (BaseCell cell : footprint(top, w, h))
    if (GroundCell* ground = find(cell); ground && ground->exists) *ground = {true, true, use, info};
}

void BaseGrid::free(BaseCell top, int w, int h) {
  for (BaseCell cell : footprint(top, w, h))
    if (GroundCell* ground = find(cell); ground && ground->exists) *ground = {true};
}

BaseCell BaseGrid::topOf(Vec right, Vec bottom) {
  return {int(std::ceil((right.x - 160) / 32)), int(std::ceil((bottom.y - 38) / 32))};
}

bool BaseGrid::fits(BaseCell top, int w, int h) const {
  for (BaseCell cell : footprint(top, w, h)) {
    const GroundCell& ground = at(cell);
    if (!ground.exists || ground.busy) return false;
  }
  for (BaseCell cell : footprint({top.column, top.row - 1}, w + 2, h + 2)) {
    const GroundCell& ground = at(cell);
    if (!ground.exists) return false;
    if (ground.busy && ground.use != Use::road && !(ground.use == Use::building && ground.info == PAD)) return false;
  }
  return true;
}

}
