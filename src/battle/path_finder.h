// Path finding on the cells of the map.
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "core/geometry.h"

namespace battle {

using Path = std::vector<core::Cell>;  // from the first step after the start to the goal

// Kinds of movers, as the cell marks that block them (CellMark CLOSED, NO_TANKS, FENCE).
enum Mover : std::uint8_t { ANYONE = 1, VEHICLE = 1 | 2, INFANTRY = 1 | 4 };

struct Search {
  core::Cell from, to;
  std::uint8_t mover = ANYONE;
  std::span<const core::Cell> closed{}, open{};  // for this search only; open wins
  int expansions = 4000;                         // gives up after so many expanded cells
};

// An A* search on the grid of a battle map. It moves in eight directions, with cost 10 for a straight step
// and 14 for a diagonal one, and doesn't cut corners of walls. Ties are broken in a fixed order, so that
// every device finds the same path.
//
// It is several times as fast as a plain A*, for these reasons:
// - Neighbours are pruned as in Jump Point Search (Harabor and Grastien, 2011), but without its jumps.
//   The blocked neighbours of each cell are kept from search to search for that.
// - The open list is a bucket queue instead of a heap.
// - Known paths are reused: a search ends at the first cell from which one leads to the goal, unless it
//   crosses a cell that is closed to this mover.
// - Nodes lie in flat arrays. They are stamped with the number of the search instead of being cleared.
class PathFinder {
 public:
  // Keeps the reference, so changes of the map take effect at once.
  explicit PathFinder(const core::Grid<std::uint8_t>& marks);

  std::optional<Path> find(const Search&);
  void remember(core::Cell from, const Path&);  // a path from outside, such as a path-cache file
  void forget();                                // all known paths
  struct ExpandedCell {
    core::Cell cell;
    int walked, total;  // cost from the start, and the least total cost through this cell
  };
  std::vector<ExpandedCell> expandedCells() const;  // by the last search; empty if the path was known already

 private:
  struct Node {
    std::uint32_t stamp = 0;  // number of the search: on the open list; that number + 1: expanded
    std::int32_t g = 0, f = 0;
    std::uint32_t entry = 0;  // order of insertion; the lowest three bits: direction it was reached from
  };
  struct Known {  // a known path leads from here to the goal
    std::uint32_t run = 0, way = 0, at = 0;
  };
  // The open list: a bucket queue. Costs never fall during a search and grow by small steps, so one bucket
  // for each cost is faster than a heap.
  struct OpenList {
    struct Entry {
      std::uint32_t rank = 0, next = 0;
    };
    std::vector<Entry> all;
    // buckets: the last entry of each cost above the minimum, in steps of two.
    std::vector<std::uint32_t> buckets;
    std::vector<std::uint32_t> here;  // entries of the current bucket, the best at the end
    std::uint32_t count = 1;
    int open = 0, used = 0;
    void reserveNeighbours() {  // for all neighbours of a cell
      if (count + 8 > all.size()) all.resize(2 * all.size() + 512);
    }
    void clear();
    void add(int cost, std::uint32_t rank, bool isWanted);
    void siftDown(std::size_t from);
    std::uint32_t take();
  };
  struct Closed {                     // blocked cells for one kind of mover
    std::vector<std::uint8_t> cell;   // with a blocked border, so that neighbours need no bounds check
    std::vector<std::uint8_t> sides;  // blocked neighbours of each cell, one bit for each direction
  };
  struct End {
    core::Cell cell;  // the goal, or the beginning of a known path
    int side;         // from which it was reached
  };
  std::size_t index(core::Cell cell) const { return std::size_t(cell.y * stride + cell.x); }
  Closed& closedTo(std::uint8_t mover);
  void shut(Closed&, std::size_t cell, bool shut);
  std::optional<Path> find(const Search&, const Closed&);
  bool markKnown(core::Cell goal, const Closed&);
  std::optional<End> expand(const Search&, const Closed&, bool anyKnown);
  Path walkBack(const End&, core::Cell start);
  void keep(Path way);

  const core::Grid<std::uint8_t>& marks;
  int stride;                      // width of the map with its border
  std::array<int, 8> around;       // offsets of the neighbours, in the fixed order
  std::vector<std::uint8_t> seen;  // the marks for which `closed` was computed
  std::array<Closed, 8> closed;
  std::vector<Node> nodes;
  std::vector<Known> known;
  OpenList openList;
  std::vector<core::Cell> entered;  // cells in order of insertion
  std::uint32_t newest = 0;         // of these, cells of the last search
  std::uint32_t run = 0;

  struct Way {
    Path cells;            // start, steps, goal
    std::uint32_t before;  // the previous path to the same goal
  };
  std::vector<Way> ways;
  std::vector<std::uint32_t> newestTo;  // by goal
};

}
