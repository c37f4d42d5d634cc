#include "battle/path_finder.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "battle/unit_type.h"

namespace battle {

namespace {
// If MOST_PATHS paths are already stored, the next one replaces them all. A search uses only the newest
// MOST_PATHS_TO_ONE_GOAL paths to its goal.
constexpr std::size_t MOST_PATHS = 50000;
constexpr int MOST_PATHS_TO_ONE_GOAL = 64;

// The steps to the eight neighbours, ordered by x, then by y. A direction is an index in these tables.
constexpr int SIDE_X[8] = {-1, -1, -1, 0, 0, 1, 1, 1}, SIDE_Y[8] = {-1, 0, 1, -1, 1, -1, 0, 1};
constexpr int COST[8] = {14, 10, 14, 10, 10, 14, 10, 14};
// The two cells beside each diagonal step, as a bit mask of their directions.
constexpr int CORNERS[8] = {1 << 1 | 1 << 3, 0, 1 << 1 | 1 << 4, 0, 0, 1 << 6 | 1 << 3, 0, 1 << 6 | 1 << 4};

// The neighbour pruning of Jump Point Search: the neighbours that a search looks at, as a bit mask. The first
// index is the direction of the step to the cell (8: the cell is the start), the second one is the bit mask
// of its closed neighbours. A neighbour is left out if it is closed, if the step to it cuts a corner, or if
// the previous cell reaches it in one step. On open ground, three neighbours remain after a straight step,
// and five after a diagonal one.
constexpr auto SIDES_TO_TRY = [] {
  std::array<std::array<std::uint8_t, 256>, 9> worth{};
  auto sideOf = [](int x, int y) {
    for (int side = 0; side < 8; ++side)
      if (SIDE_X[side] == x && SIDE_Y[side] == y) return side;
    return 8;  // the cell itself, which counts as open
  };
  for (int came = 0; came <= 8; ++came)
    for (int closed = 0; closed < 256; ++closed) {
      auto open = [&](int x, int y) { return !(closed >> sideOf(x, y) & 1); };
      for (int side = 0; side < 8; ++side) {
        int x = SIDE_X[side], y = SIDE_Y[side];
        if (!open(x, y) || !open(x, 0) || !open(0, y)) continue;
        if (came < 8) {
          int fromX = -SIDE_X[came], fromY = -SIDE_Y[came], stepX = x - fromX, stepY = y - fromY;
          const bool near = stepX * stepX <= 1 && stepY * stepY <= 1;
          if (near && open(fromX + stepX, fromY) && open(fromX, fromY + stepY)) continue;
        }
        worth[std::size_t(came)][std::size_t(closed)] |= std::uint8_t(1 << side);
      }
    }
  return worth;
}();

// Among entries with the same total cost, the one with the lowest rank is taken first: the one with the
// lowest estimate `h`, then the cell that was opened first. `order` has 17 bits, enough for maps of 256 x 256
// cells.
constexpr std::uint32_t rank(int h, std::uint32_t order) { return std::uint32_t(h) << 17 | order; }
constexpr std::uint32_t orderOf(std::uint32_t rank) { return rank & 0x1ffff; }
constexpr std::uint32_t NO_ENTRY = ~0u;

}

Mover moverOf(const UnitType& type) { return type.vehicle() ? VEHICLE : type.infantry() ? INFANTRY : ANYONE; }

PathFinder::PathFinder(const core::Grid<std::uint8_t>& marks) : marks(marks), stride(marks.width() + 2) {
  for (int side = 0; side < 8; ++side) around[std::size_t(side)] = SIDE_X[side] + SIDE_Y[side] * stride;
  const std::size_t size = std::size_t(stride) * std::size_t(marks.height() + 2);
  nodes.resize(size);
  known.resize(size);
  openedInOrder.resize(size);
  newestTo.assign(size, NO_ENTRY);
}

// Computes the blocked neighbours again only after the map has changed.
PathFinder::Closed& PathFinder::closedTo(std::uint8_t mover) {
  if (marks.all() != lastMarks) {
    lastMarks = marks.all();
    for (auto& old : closed) old = {};
  }
  Closed& result = closed[mover & 7];
  if (!result.cell.empty()) return result;
  result.cell.assign(nodes.size(), 1);
  for (int y = 1; y <= marks.height(); ++y)
    for (int x = 1; x <= marks.width(); ++x) result.cell[index({x, y})] = (marks[{x, y}] & mover) != 0;
  result.sides.assign(nodes.size(), 0);
  for (int y = 1; y <= marks.height(); ++y)
    for (int x = 1; x <= marks.width(); ++x)
      for (std::size_t side = 0; side < 8; ++side)
        result.sides[index({x, y})] |=
            std::uint8_t(result.cell[index({x, y}) + std::size_t(around[side])] << side);
  return result;
}

void PathFinder::setClosed(Closed& closed, std::size_t cell, bool isClosed) {
  if (closed.cell[cell] == isClosed) return;
  closed.cell[cell] = isClosed;
  for (std::size_t side = 0; side < 8; ++side)
    closed.sides[cell - std::size_t(around[side])] ^= std::uint8_t(1 << side);
}

// Marks the cells from which a known path leads to the goal. If several do, the mark names the newest path.
bool PathFinder::markKnown(core::Cell goal, const Closed& closed) {
  std::uint32_t number = newestTo[index(goal)];
  const bool isAny = number != NO_ENTRY;
  for (int left = MOST_PATHS_TO_ONE_GOAL; left > 0 && number != NO_ENTRY;
       --left, number = stored[number].before) {
    const Path& path = stored[number].cells;
    // Goes backwards from the goal, up to and including the first closed cell.
    for (std::size_t at = path.size() - 1; at-- > 0;) {
      if (closed.cell[index(path[at + 1])]) break;
      Known& here = known[index(path[at])];
      if (here.run != run || here.path == number) here = {run, number, std::uint32_t(at)};
    }
  }
  return isAny;
}

void PathFinder::OpenList::clear() {
  std::fill(buckets.begin(), buckets.begin() + used, 0);
  used = current = 0;
  count = 1;  // index 0 means: no entry
  ranks.clear();
}

// Even an unwanted entry is written to `all`; the next entry overwrites it. This is faster than a separate
// branch, which the processor would often predict wrongly.
[[gnu::always_inline]] inline void PathFinder::OpenList::add(int cost, std::uint32_t rank, bool isWanted) {
  if ((cost != current) | !isWanted) {
    if (cost >= int(buckets.size())) buckets.resize(std::size_t(cost) + 64);
    used = std::max(used, cost + 1);
    auto& bucket = buckets[std::size_t(cost)];
    all[count] = {rank, bucket};
    bucket = isWanted ? count : bucket;
    count += isWanted;
    return;
  }
  ranks.push_back(rank);
  sortFrom(ranks.size() - 1);
}

// Sorts `ranks`, with the best entry at the end. The entries before `from` are already sorted.
[[gnu::always_inline]] inline void PathFinder::OpenList::sortFrom(std::size_t from) {
  for (; from < ranks.size(); ++from) {
    const std::uint32_t rank = ranks[from];
    std::size_t at = from;
    for (; at > 0 && ranks[at - 1] < rank; --at) ranks[at] = ranks[at - 1];
    ranks[at] = rank;
  }
}

[[gnu::always_inline]] inline std::uint32_t PathFinder::OpenList::take() {
  while (ranks.empty()) {
    if (++current >= used) return NO_ENTRY;
    for (auto at = buckets[std::size_t(current)]; at; at = all[at].next) ranks.push_back(all[at].rank);
    constexpr std::size_t FEW = 16;
    if (ranks.size() > FEW)
      std::sort(ranks.begin(), ranks.end(), std::greater<>());
    else
      sortFrom(1);
  }
  const std::uint32_t rank = ranks.back();
  ranks.pop_back();
  return rank;
}

std::optional<Path> PathFinder::find(const Search& search) {
  if (!marks.holds(search.from) || !marks.holds(search.to) || search.from == search.to) return {};
  Closed& closed = closedTo(search.mover);
  if (search.closed.empty() && search.open.empty()) return find(search, closed);

  std::vector<std::pair<std::size_t, bool>> before;  // each changed cell, and whether it was closed before
  auto change = [&](std::span<const core::Cell> cells, bool isClosed) {
    for (auto cell : cells) {
      if (!marks.holds(cell)) continue;
      before.push_back({index(cell), closed.cell[index(cell)]});
      setClosed(closed, index(cell), isClosed);
    }
  };
  change(search.closed, true);
  change(search.open, false);
  auto path = find(search, closed);
  for (auto cell = before.rbegin(); cell != before.rend(); ++cell)
    setClosed(closed, cell->first, cell->second);
  return path;
}

std::optional<Path> PathFinder::find(const Search& search, const Closed& closed) {
  run += 2;
  openedCount = 0;
  if (closed.cell[index(search.to)]) return {};
  const bool anyKnown = markKnown(search.to, closed);

  Path whole;  // includes the start, but the returned path doesn't
  auto follow = [&](core::Cell from) {
    const auto& here = known[index(from)];
    const Path& known = stored[here.path].cells;
    whole.insert(whole.end(), known.begin() + here.at, known.end());
  };
  if (anyKnown && known[index(search.from)].run == run) {
    follow(search.from);
    whole.erase(whole.begin());
    return whole;
  }
  auto end = expand(search, closed, anyKnown);
  if (!end) return {};
  whole = walkBack(*end, search.from);
  if (end->cell == search.to)
    whole.push_back(search.to);
  else
    follow(end->cell);
  Path path(whole.begin() + 1, whole.end());
  store(std::move(whole));
  return path;
}

// The main loop of A*. Expands the open cell with the lowest estimated total, again and again, until one of
// its neighbours is the goal or lies on a known path to the goal. Returns nothing if it finds none.
std::optional<PathFinder::End> PathFinder::expand(const Search& search, const Closed& closed, bool anyKnown) {
  const std::uint32_t opened = run, expanded = run + 1;
  const std::size_t goal = index(search.to);
  const auto estimate = [to = search.to](int x, int y) {
    x = std::abs(x - to.x);
    y = std::abs(y - to.y);
    // Octile distance: 14 for each diagonal step, 10 for each straight one.
    return 7 * (x + y) + 3 * std::abs(x - y);
  };
  const int least = estimate(search.from.x, search.from.y);
  // A local copy: the compiler knows that writes to `nodes` don't change it.
  const auto around = this->around;
  openList.clear();
  std::uint32_t count = 0;
  Node spare;

  core::Cell at = search.from;
  std::size_t here = index(at);
  int came = 8, g = 0;
  nodes[here].g = 0;
  // The search can reach the start again, and then writes it into `openedInOrder`. At the last index, this
  // overwrites no other cell.
  nodes[here].entry = std::uint32_t(openedInOrder.size() - 1) << 3;
  for (int looked = 0; looked < search.expansions; ++looked) {
    nodes[here].stamp = expanded;
    openList.reserveNeighbours();
    for (int sides = SIDES_TO_TRY[std::size_t(came)][closed.sides[here]]; sides; sides &= sides - 1) {
      const int side = __builtin_ctz(unsigned(sides));
      const std::size_t next = here + std::size_t(around[std::size_t(side)]);
      const core::Cell cell{at.x + SIDE_X[side], at.y + SIDE_Y[side]};
      if (next == goal || (anyKnown && known[next].run == run)) {
        openedCount = count;
        return End{cell, side};
      }
      // Expanded cells need no check here. Their cost is already the lowest, so `isBetter` is false for them.
      // The reason is that the estimate is consistent (a term of A*).
      Node& node = nodes[next];
      const bool fresh = node.stamp < opened;
      const int cost = g + COST[side];
      const bool isBetter = fresh | (cost < node.g);
      const std::uint32_t order = fresh ? count : node.entry >> 3;
      const int left = estimate(cell.x, cell.y);
      *(isBetter ? &node : &spare) = {opened, cost, cost + left, order << 3 | std::uint32_t(side)};
      openedInOrder[order] = cell;
      count += fresh;
      // If the cell has an older, more expensive entry, that entry stays in the queue. The loop below skips
      // it.
      openList.add((cost + left - least) / 2, rank(left, order), isBetter);
    }
    do {
      const std::uint32_t next = openList.take();
      if (next == NO_ENTRY) {
        openedCount = count;
        return {};
      }
      at = openedInOrder[orderOf(next)];
      here = index(at);
    } while (nodes[here].stamp == expanded);
    g = nodes[here].g;
    came = int(nodes[here].entry & 7);
  }
  openedCount = count;
  return {};
}

std::vector<PathFinder::OpenedCell> PathFinder::openedCells() const {
  std::vector<OpenedCell> cells;
  for (const core::Cell cell : std::span(openedInOrder).first(openedCount)) {
    const Node& node = nodes[index(cell)];
    cells.push_back({cell, node.g, node.f});
  }
  return cells;
}

// Builds the path backwards, from the end of the search to the start. Each step goes to the expanded
// neighbour with the lowest total, even if the search came from another cell. If there is no such neighbour,
// the whole path is built again, from the directions that the search has stored. A step may cut the corner of
// a cell that is closed only to some movers.
Path PathFinder::walkBack(const End& end, core::Cell start) {
  constexpr std::uint64_t NONE = ~std::uint64_t(0);
  const std::uint32_t expanded = run + 1;
  // find() has already called closedTo(), which empties all tables if the map has changed. So a filled table
  // is up to date.
  const Closed& walls = closed[ANYONE].cell.empty() ? closedTo(ANYONE) : closed[ANYONE];
  // The start gets the lowest total. So the path goes to the start as soon as a single step can reach it.
  nodes[index(start)].f = nodes[index(start)].g = 0;
  Path path;
  path.reserve(64);
  for (core::Cell at = end.cell;;) {
    const std::size_t here = index(at);
    const int sides = walls.sides[here];
    std::array<std::uint64_t, 8> keys;
    for (std::size_t side = 0; side < 8; ++side) {
      const std::size_t next = here + std::size_t(around[side]);
      const Node& node = nodes[next];
      const bool ok = (node.stamp == expanded) & !(CORNERS[side] & sides);
      keys[side] = std::uint64_t(node.f) << 35 | std::uint64_t(node.g) << 3 | side | (std::uint64_t(ok) - 1);
    }
    // Finds the smallest key in three rounds. The comparisons of a round don't depend on each other, so the
    // processor can run them in parallel.
    for (const std::size_t half : {4, 2, 1})
      for (std::size_t side = 0; side < half; ++side)
        keys[side] = keys[side] < keys[side + half] ? keys[side] : keys[side + half];
    const std::uint64_t best = keys[0];
    if (best == NONE) {
      path.clear();
      at = end.cell;
      for (int side = end.side;; side = int(nodes[index(at)].entry & 7)) {
        at = {at.x - SIDE_X[side], at.y - SIDE_Y[side]};
        if (at == start) break;
        path.push_back(at);
      }
      break;
    }
    at = {at.x + SIDE_X[best & 7], at.y + SIDE_Y[best & 7]};
    if (at == start) break;
    nodes[index(at)].stamp = run;  // the path must not come back to this cell
    path.push_back(at);
  }
  path.push_back(start);
  std::reverse(path.begin(), path.end());
  return path;
}

void PathFinder::store(Path path) {
  if (stored.size() >= MOST_PATHS) forget();
  std::uint32_t& latest = newestTo[index(path.back())];
  stored.push_back({std::move(path), std::exchange(latest, std::uint32_t(stored.size()))});
}

void PathFinder::remember(core::Cell from, const Path& path) {
  Path whole{from};
  for (auto step : path)
    if (step != whole.back()) whole.push_back(step);
  if (whole.size() > 1 &&
      std::all_of(whole.begin(), whole.end(), [&](auto step) { return marks.holds(step); }))
    store(std::move(whole));
}

void PathFinder::forget() {
  for (const StoredPath& path : stored) newestTo[index(path.cells.back())] = NO_ENTRY;
  stored.clear();
}

}
