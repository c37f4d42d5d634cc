/*
 * Converts between cells, screen positions and saved text, and lists the cells of buildings and of
 * the fence. The shifted even columns are handled in neighbour() and centre(); the slanting lines
 * are walked with neighbour(). Nothing here checks whether a cell lies in the base.
 */
#include "home/lattice.h"

#include <charconv>

namespace home {

namespace {
constexpr int CELL_W = 64, CELL_H = 32;
}

BaseCell neighbour(BaseCell at, Way way) {
  // Even columns lie higher, so the row changes on the way down from an odd column and on the way
  // up from an even one: down-left of 19-5 is 18-6, but of 18-5 it is 17-5.
  const bool odd = at.column % 2 != 0;
  switch (way) {
    case Way::upLeft:
      return {at.column - 1, odd ? at.row : at.row - 1};
    case Way::downLeft:
      return {at.column - 1, odd ? at.row + 1 : at.row};
    case Way::upRight:
      return {at.column + 1, odd ? at.row : at.row - 1};
    case Way::downRight:
      break;
  }
  return {at.column + 1, odd ? at.row + 1 : at.row};
}

std::optional<Way> wayTo(BaseCell from, BaseCell to) {
  for (Way way : WAYS)
    if (neighbour(from, way) == to) return way;
  return {};
}

Vec centre(BaseCell at) {
  return {160.f + CELL_W / 2 * (at.column - 1),
          38.f + CELL_H * (at.row - 1) - (at.column % 2 == 0 ? CELL_H / 2 : 0)};
}

std::string text(BaseCell at) { return std::to_string(at.column) + "-" + std::to_string(at.row); }

std::optional<BaseCell> parseCell(std::string_view id) {
  BaseCell cell;
  const char* end = id.data() + id.size();
  const auto column = std::from_chars(id.data(), end, cell.column);
  if (column.ec != std::errc{} || column.ptr == end || *column.ptr != '-') return {};
  const auto row = std::from_chars(column.ptr + 1, end, cell.row);
  // The whole text must be used up: "19-5x" gives nothing.
  if (row.ec != std::errc{} || row.ptr != end) return {};
  return cell;
}

std::vector<BaseCell> footprint(BaseCell top, int w, int h) {
  std::vector<BaseCell> cells;
  cells.reserve(std::size_t(w) * h);
  // For 2 × 2 cells from 19-5, the order is 19-5, 20-6, 18-6, 19-6.
  for (int line = 0; line < w; ++line, top = neighbour(top, Way::downLeft)) {
    BaseCell at = top;
    for (int i = 0; i < h; ++i, at = neighbour(at, Way::downRight)) cells.push_back(at);
  }
  return cells;
}

Vec footprintCentre(BaseCell top, int w, int h) {
  const Vec start = centre(top);
  return {start.x + 16.f * (h - w), start.y + 8.f * (w + h) - 16};
}

std::vector<BaseCell> fence(int baseSize) {
  int added = 0;
  // Counts the columns beyond the first 38, as BaseGrid::extend() adds them. Size 4 gives 11 + 11
  // + 10 = 32, so the right side stands in column 70.
  for (int size = 2; size <= baseSize; ++size) added += size <= 3 ? 11 : 10;

  std::vector<BaseCell> cells;
  const auto down = [&](BaseCell at, int length) {
    for (int i = 0; i < length; ++i) cells.push_back({at.column, at.row + i});
  };
  const auto across = [&](BaseCell at, int length) {
    for (int i = 0; i < length; ++i) cells.push_back({at.column + i, at.row});
  };
  const auto slanting = [&](BaseCell at, int length) {
    for (int i = 0; i < length; ++i, at = neighbour(at, Way::downRight)) cells.push_back(at);
  };
  down({1, 4}, 18);
  across({4, 2}, 32);
  slanting({2, 22}, 3);
  across({5, 23}, 31);
  slanting({36, 2}, 3);
  slanting({34, 3}, 3);
  down({38 + added, 4}, 19);
  // Both lines end in the column of the right side, so two corner cells are listed twice.
  if (baseSize > 1) {
    across({40, 4}, added - 1);
    across({40, 21}, added - 1);
  }
  return cells;
}

}
