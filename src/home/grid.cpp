/*
 * Keeps the ground of the base in one flat array, 23 cells per column, where cells that aren't
 * part of the base are marked as not existing. Extending appends columns on the right and may move
 * the array, so references from at() don't outlive extend(). Placing a building tests its cells
 * and the ring around them.
 */
#include "home/grid.h"

#include "core/constants.h"

#include <algorithm>
#include <cmath>

namespace home {

namespace {
using core::PAD;
// find() recognises a miss by the address of this object, so at() must return this very object for
// cells outside.
constexpr GroundCell NOWHERE;
}

BaseGrid::BaseGrid(int baseSize) {
  add(38, 1, ROWS);
  while (size < baseSize) extend();
}

void BaseGrid::extend() {
  ++size;
  const int before = columns();
  // Must match the count in fence(): 38 columns grow to 49, 60, 70, 80.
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
    if (GroundCell* ground = find(cell); ground && ground->exists) *ground = {true, use, info};
}

void BaseGrid::free(BaseCell top, int w, int h) {
  for (BaseCell cell : footprint(top, w, h))
    if (GroundCell* ground = find(cell); ground && ground->exists) *ground = {true};
}

BaseCell BaseGrid::topOf(Vec right, Vec bottom) {
  // A cell in column 5 has its right corner at x = 320, and (320 - 160) / 32 = 5. The result isn't
  // clamped to the grid.
  return {int(std::ceil((right.x - 160) / 32)), int(std::ceil((bottom.y - 38) / 32))};
}

bool BaseGrid::fits(BaseCell top, int w, int h) const {
  for (BaseCell cell : footprint(top, w, h)) {
    const GroundCell& ground = at(cell);
    if (!ground.exists || ground.use != Use::none) return false;
  }
  // Starting one row higher with two more cells each way adds a ring: 3 × 3 becomes 5 × 5.
  for (BaseCell cell : footprint({top.column, top.row - 1}, w + 2, h + 2)) {
    const GroundCell& ground = at(cell);
    if (!ground.exists || ground.use == Use::fence) return false;
    if (ground.use == Use::building && ground.info != PAD) return false;
  }
  return true;
}

std::optional<BaseCell> BaseGrid::nearestFit(BaseCell top, int w, int h, int reach) const {
  if (fits(top, w, h)) return top;
  const Vec wanted = centre(top);
  std::optional<BaseCell> best;
  // A neighbour is 2 away (32 across, 16 down), so a reach of 2 allows 4. The extra half lets the
  // strict comparison accept exactly 4.
  float nearest = 2.f * float(reach) + 0.5f;  // horizontal plus vertical distance, in half cells
  for (int column = std::max(top.column - 2 * reach, 1);
       column <= std::min(top.column + 2 * reach, columns()); ++column)
    for (int row = std::max(top.row - reach, 1); row <= std::min(top.row + reach, ROWS); ++row) {
      const Vec way = centre({column, row}) - wanted;
      const float distance = std::abs(way.x) / 32 + std::abs(way.y) / 16;
      if (distance < nearest && fits({column, row}, w, h)) {
        best = {column, row};
        nearest = distance;
      }
    }
  return best;
}

}
