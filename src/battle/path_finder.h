// A* path finding on the cells of a battle map, with reuse of known paths.
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "core/geometry.h"

namespace battle {

struct UnitType;

using Path = std::vector<core::Cell>;  // from the first step after the start to the goal

// Kinds of movers. Each value combines the marks of the cells that this kind can't enter (CellMark: 1 CLOSED,
// 2 NO_TANKS, 4 FENCE).
enum Mover : std::uint8_t { ANYONE = 1, VEHICLE = 1 | 2, INFANTRY = 1 | 4 };
Mover moverOf(const UnitType&);

struct Search {
  core::Cell from, to;
  std::uint8_t mover = ANYONE;
  // Cells closed or opened for this search only; a cell in both is open.
  std::span<const core::Cell> closed{}, open{};
  int expansions = 4000;  // the search gives up after expanding this number of cells
};

// Paths lead in eight directions, with cost 10 for a straight step and 14 for a diagonal one. They don't cut
// the corners of CLOSED cells. The same searches in the same order give the same paths on every device.
//
// The search is several times as fast as a plain A*, for these reasons:
// - Neighbours are pruned as in Jump Point Search (Harabor and Grastien, 2011), but without its jumps: the
//   search skips those that the previous cell reaches in one step.
// - The closed neighbours of each cell are stored until the map changes.
// - The open list is a bucket queue instead of a heap.
// - Known paths are reused: a search ends as soon as it finds a cell from which a known path leads to the goal
//   and crosses no cell that is closed to this mover.
// - Nodes lie in flat arrays. They are stamped with the number of the search instead of being cleared.
class PathFinder {
 public:
  // Keeps the reference to `marks`. Each search uses their present values.
  explicit PathFinder(const core::Grid<std::uint8_t>& marks);

  std::optional<Path> find(const Search&);
  // Adds a path to the known ones, for example from a path-cache file.
  void remember(core::Cell from, const Path&);
  void forget();  // drops all known paths
  struct OpenedCell {
    core::Cell cell;
    int walked, total;  // cost from the start, and the estimated cost of a path through this cell
  };
  // All cells that the last search has put on its open list. Empty if a known path led from start to goal, or
  // if the unit couldn't enter the goal.
  std::vector<OpenedCell> openedCells() const;

 private:
  struct Node {
    std::uint32_t stamp = 0;  // `run` when a search opens this cell, `run` + 1 when it expands the cell
    std::int32_t g = 0, f = 0;
    std::uint32_t entry = 0;  // order of insertion; the lowest three bits: direction of the step to this cell
  };
  // For a cell on a known path: the cell is `stored[path].cells[at]`, and the path leads to the goal of the
  // search `run`.
  struct Known {
    std::uint32_t run = 0, path = 0, at = 0;
  };
  // The open list: a bucket queue. The lowest total cost never falls during a search, and costs are small
  // whole numbers. So one bucket for each cost is faster than a heap.
  struct OpenList {
    struct Entry {
      std::uint32_t rank = 0, next = 0;
    };
    std::vector<Entry> all;
    // buckets[i] is the index in `all` of the newest entry whose total cost is 2 * i higher than the start's;
    // 0: none.
    std::vector<std::uint32_t> buckets;
    std::vector<std::uint32_t> ranks;  // of the current bucket, highest first: take() removes the lowest
    std::uint32_t count = 1;
    int current = 0, used = 0;  // current: index of the bucket whose ranks are in `ranks`
    void reserveNeighbours() {
      if (count + 8 > all.size()) all.resize(2 * all.size() + 512);
    }
    void clear();
    void add(int cost, std::uint32_t rank, bool isWanted);
    void sortFrom(std::size_t from);
    std::uint32_t take();
  };
  struct Closed {                     // blocked cells for one kind of mover
    std::vector<std::uint8_t> cell;   // with a blocked border, so that neighbours need no bounds check
    std::vector<std::uint8_t> sides;  // blocked neighbours of each cell, one bit for each direction
  };
  struct End {
    core::Cell cell;  // the goal, or a cell from which a known path leads to the goal
    int side;         // direction of the step to this cell
  };
  std::size_t index(core::Cell cell) const { return std::size_t(cell.y * stride + cell.x); }
  Closed& closedTo(std::uint8_t mover);
  void setClosed(Closed&, std::size_t cell, bool isClosed);
  std::optional<Path> find(const Search&, const Closed&);
  bool markKnown(core::Cell goal, const Closed&);
  std::optional<End> expand(const Search&, const Closed&, bool anyKnown);
  Path walkBack(const End&, core::Cell start);
  void store(Path path);

  const core::Grid<std::uint8_t>& marks;
  int stride;                           // width of the map with its border
  std::array<int, 8> around;            // offsets of the eight neighbours
  std::vector<std::uint8_t> lastMarks;  // the marks for which `closed` was computed
  std::array<Closed, 8> closed;
  std::vector<Node> nodes;
  std::vector<Known> known;
  OpenList openList;
  // The last search has opened the first `openedCount` of these cells, in this order.
  std::vector<core::Cell> openedInOrder;
  std::uint32_t openedCount = 0;
  std::uint32_t run = 0;

  struct StoredPath {
    Path cells;            // start, steps, goal
    std::uint32_t before;  // index of the previous path to the same goal
  };
  std::vector<StoredPath> stored;
  std::vector<std::uint32_t> newestTo;  // for each goal cell, the index in `stored` of the newest path to it
};

}
