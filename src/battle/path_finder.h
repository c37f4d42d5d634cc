#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "core/geometry.h"

namespace battle {

using Path = std::vector<core::Cell>;  // from the first step after the start to the goal

// Which marks of a cell close it to whom (CellMark CLOSED, NO_TANKS, FENCE).
enum Mover : std::uint8_t { ANYONE = 1, VEHICLE = 1 | 2, INFANTRY = 1 | 4 };

struct Search {
  core::Cell from, to;
  std::uint8_t mover = ANYONE;
  std::span<const core::Cell> closed{}, open{};  // for this search only; open wins
  int expansions = 4000;                         // gives up after looking at so many cells
};

// Finds ways over the grid of a battle: eight directions, 10 for a straight step and 14 for a diagonal one,
// no corner of a wall is cut. Among ways of equal cost the choice is fixed, so every device and every
// run walks the same one.
//
// Speed: working fields lie in flat arrays that a search marks with its own number instead of clearing them.
// What is closed around each cell is kept from search to search, and from it follows which neighbours can
// matter at all. Ways already found serve later searches to the same goal: those stop at the first cell from
// which such a way leads on, unless it crosses a cell that is closed to this mover.
class PathFinder {
 public:
  // Keeps the reference: what changes on the map counts at once.
  explicit PathFinder(const core::Grid<std::uint8_t>& marks);

  std::optional<Path> find(const Search&);
  void remember(core::Cell from, const Path&);  // a way from outside, such as a path-cache file
  void forget();                                // all known ways
  struct Looked {
    core::Cell cell;
    int walked, total;  // what it costs to come here, and at least to go on to the goal
  };
  std::vector<Looked> lookedAt() const;  // by the last search; empty when the way was known already

 private:
  struct Node {
    std::uint32_t stamp = 0;  // the search's own number: in the open list; the next one: expanded
    std::int32_t g = 0, f = 0;
    std::uint32_t entry = 0;  // place in the order of first entry; lowest three bits: side it came from
  };
  struct Known {  // "from here a known way leads to the goal"
    std::uint32_t run = 0, way = 0, at = 0;
  };
  // The open list. Costs only grow while a search goes on,
  // and by small steps, so a drawer for each cost beats a heap.
  struct Waiting {
    struct Entry {
      std::uint32_t rank = 0, next = 0;
    };
    std::vector<Entry> all;
    std::vector<std::uint32_t> drawers;  // last entry of each cost above the least possible one, by twos
    std::vector<std::uint32_t> here;     // what is left of the open drawer, the best at the end
    std::uint32_t count = 1;
    int open = 0, used = 0;
    void makeRoom() {  // for all neighbours of a cell
      if (count + 8 > all.size()) all.resize(2 * all.size() + 512);
    }
    void clear();
    void add(int cost, std::uint32_t rank, bool isWanted);
    void sink(std::size_t from);
    std::uint32_t take();
  };
  struct Closed {                     // to one kind of mover
    std::vector<std::uint8_t> cell;   // with a closed rim, so that no neighbour needs a bounds check
    std::vector<std::uint8_t> sides;  // of each cell, one bit for each neighbour
  };
  struct End {
    core::Cell cell;  // the goal, or where a known way begins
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
  int stride;                      // width and a rim on both sides
  std::array<int, 8> around;       // neighbours in the order of the rules
  std::vector<std::uint8_t> seen;  // the marks for which these hold
  std::array<Closed, 8> closed;
  std::vector<Node> nodes;
  std::vector<Known> known;
  Waiting waiting;
  std::vector<core::Cell> entered;  // cells in the order of first entry
  std::uint32_t newest = 0;         // so many of them are of the last search
  std::uint32_t run = 0;

  struct Way {
    Path cells;            // start, steps, goal
    std::uint32_t before;  // the next older one to this goal
  };
  std::vector<Way> ways;
  std::vector<std::uint32_t> newestTo;  // by goal
};

}
