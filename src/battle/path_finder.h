#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "core/geometry.h"

namespace battle {

using Path = std::vector<core::Cell>;  // from the first step after the start to the goal

// Which marks of a cell close it to whom. The path finder tests `mark & mover`.
enum Mover : std::uint8_t {
  ANYONE = 1,
  VEHICLE = 1 | 2,
  INFANTRY = 1 | 4
};  // CellMark CLOSED, NO_TANKS, FENCE

struct Search {
  core::Cell from, to;
  std::uint8_t mover = ANYONE;
  std::span<const core::Cell> closed{}, open{};  // for this search only; open wins
  int expansions = 1500;                         // gives up after looking at so many cells
};

// Finds ways over the grid of a battle: eight directions, 10 for a straight step and 14 for a diagonal one,
// no corner of a closed cell is cut. Among ways of equal cost the choice is fixed, so every device and every
// run walks the same one.
//
// Speed: all working fields lie in flat arrays that a search marks with its own number instead of clearing
// them, and the open list is a heap whose order includes the time of entry. Ways already found serve later
// searches to the same goal, which stop at the first cell from which such a way leads on.
class PathFinder {
 public:
  explicit PathFinder(
      const core::Grid<std::uint8_t>& marks);  // kept by reference: lost bridges count at once

  std::optional<Path> find(const Search&);
  void remember(core::Cell from, core::Cell to, std::span<const core::Cell> steps);  // from a path-cache file
  void forgetThrough(std::span<const core::Cell> lost);                              // a bridge fell
  void forgetAll();

 private:
  struct Node {
    std::uint32_t seen = 0, done = 0;
    int g = 0, f = 0, order = 0;
  };
  struct Open {
    int f, h, order, cell;
  };
  struct Known {
    std::uint32_t way, from;
  };  // a tail of a stored way
  bool closed(int cell, std::uint8_t mover) const;
  const Known* known(int from, int to, std::uint8_t mover) const;
  Path tail(const Known&) const;
  void store(int from, int to, std::uint8_t mover, const Path&);

  const core::Grid<std::uint8_t>& marks;
  std::vector<Node> nodes;
  std::vector<std::uint32_t> closedIn, openIn;
  std::vector<Open> heap;
  std::uint32_t run = 0;
  std::vector<Path> ways;
  std::unordered_map<std::uint64_t, Known> tails;
};

}
