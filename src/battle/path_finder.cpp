#include "battle/path_finder.h"

#include <algorithm>
#include <functional>

namespace battle {

namespace {
// A battle stores a few ways a second. The limits only matter to tools and to battles that run for days.
constexpr std::size_t MOST_WAYS = 50000, MOST_WAYS_TO_ONE_GOAL = 64;

// Sides are visited column by column, each from above. Odd one out in the middle is the cell itself.
constexpr int SIDE_X[8] = {-1, -1, -1, 0, 0, 1, 1, 1}, SIDE_Y[8] = {-1, 0, 1, -1, 1, -1, 0, 1};
constexpr int COST[8] = {14, 10, 14, 10, 10, 14, 10, 14};

// Which sides are worth a look, by the side from which a cell was reached (8: the start) and the cell's
// closed sides, one bit each. A side must be open and reached past two open corners. What the cell before
// could reach as cheaply was seen when that one was expanded, and nothing can have changed since; that leaves
// three to five sides of eight.
constexpr auto WORTH = [] {
  std::array<std::array<std::uint8_t, 256>, 9> worth{};
  auto sideOf = [](int x, int y) {
    for (int side = 0; side < 8; ++side)
      if (SIDE_X[side] == x && SIDE_Y[side] == y) return side;
    return 8;  // the cell itself, open for sure
  };
  for (int came = 0; came <= 8; ++came)
    for (int closed = 0; closed < 256; ++closed) {
      auto open = [&](int x, int y) { return !(closed >> sideOf(x, y) & 1); };
      for (int side = 0; side < 8; ++side) {
        int x = SIDE_X[side], y = SIDE_Y[side];
        if (!open(x, y) || !open(x, 0) || !open(0, y)) continue;
        if (came < 8) {
          int fromX = -SIDE_X[came], fromY = -SIDE_Y[came], stepX = x - fromX, stepY = y - fromY;
          bool near = stepX * stepX <= 1 && stepY * stepY <= 1;
          if (near && open(fromX + stepX, fromY) && open(fromX, fromY + stepY)) continue;
        }
        worth[std::size_t(came)][std::size_t(closed)] |= std::uint8_t(1 << side);
      }
    }
  return worth;
}();

// Waiting cells of equal cost compare by estimate, then by time of entry: 12 and 17 bits are enough for 256 x
// 256 cells.
constexpr std::uint32_t rank(int h, std::uint32_t order) { return std::uint32_t(h) << 17 | order; }
constexpr std::uint32_t orderOf(std::uint32_t rank) { return rank & 0x1ffff; }
constexpr std::uint32_t NOBODY = ~0u;
}

PathFinder::PathFinder(const core::Grid<std::uint8_t>& marks) : marks(marks), stride(marks.width() + 2) {
  for (int side = 0; side < 8; ++side) around[std::size_t(side)] = SIDE_X[side] + SIDE_Y[side] * stride;
  std::size_t size = std::size_t(stride) * std::size_t(marks.height() + 2);
  walls.assign(size, 1);
  nodes.resize(size);
  known.resize(size);
  entered.reserve(size);
}

void PathFinder::raiseWalls(const Search& search) {
  const std::uint8_t mover = search.mover;
  const int width = marks.width();
  for (int y = 1; y <= marks.height(); ++y) {
    const std::uint8_t* __restrict from = &marks.all()[std::size_t(y - 1) * std::size_t(width)];
    std::uint8_t* __restrict to = &walls[std::size_t(index({1, y}))];
    for (int x = 0; x < width; ++x) to[x] = (from[x] & mover) ? 1 : 0;
  }
  for (auto cell : search.closed)
    if (marks.holds(cell)) walls[std::size_t(index(cell))] = 1;
  for (auto cell : search.open)
    if (marks.holds(cell)) walls[std::size_t(index(cell))] = 0;
}

// Later ways overwrite earlier ones, as they would in a table keyed by start and goal.
bool PathFinder::markKnown(int goal) {
  auto list = waysTo.find(goal);
  if (list == waysTo.end()) return false;
  for (std::uint32_t number : list->second) {
    const auto& way = ways[number];
    for (std::size_t at = way.size() - 1; at-- > 0;) {  // from the goal back, up to a cell that is closed now
      if (walls[std::size_t(way[at + 1])]) break;
      known[std::size_t(way[at])] = {run, number, std::uint32_t(at)};
    }
  }
  return true;
}

void PathFinder::Waiting::clear() {
  std::fill(drawers.begin(), drawers.begin() + used, 0);
  used = open = 0;
  all.assign(1, {});  // 0 means none
  sorted.clear();
}

void PathFinder::Waiting::add(int cost, std::uint32_t rank) {
  if (cost != open) {
    if (cost >= int(drawers.size())) drawers.resize(std::size_t(cost) + 64);
    used = std::max(used, cost + 1);
    auto& drawer = drawers[std::size_t(cost)];
    all.push_back({rank, drawer});
    drawer = std::uint32_t(all.size() - 1);
    return;
  }
  std::size_t at = sorted.size();
  sorted.push_back(rank);
  for (; at > 0 && sorted[at - 1] < rank; --at) sorted[at] = sorted[at - 1];
  sorted[at] = rank;
}

std::uint32_t PathFinder::Waiting::take() {
  while (sorted.empty()) {
    if (++open >= used) return NOBODY;
    for (auto at = drawers[std::size_t(open)]; at; at = all[at].next) sorted.push_back(all[at].rank);
    std::sort(sorted.begin(), sorted.end(), std::greater<>());
  }
  std::uint32_t rank = sorted.back();
  sorted.pop_back();
  return rank;
}

int PathFinder::sidesWorth(int cell, int came) const {
  const std::uint8_t* here = &walls[std::size_t(cell)];
  int closed = 0;
  for (int side = 0; side < 8; ++side) closed |= here[around[std::size_t(side)]] << side;
  return WORTH[std::size_t(came)][std::size_t(closed)];
}

std::optional<Path> PathFinder::find(const Search& search) {
  if (!marks.holds(search.from) || !marks.holds(search.to) || search.from == search.to) return {};
  run += 2;
  const std::uint32_t opened = run, expanded = run + 1;
  raiseWalls(search);
  const int start = index(search.from), goal = index(search.to);
  if (walls[std::size_t(goal)]) return {};
  const bool anyKnown = markKnown(goal);

  std::vector<std::int32_t> way;  // start, steps, goal
  auto follow = [&](int from) {
    const auto& here = known[std::size_t(from)];
    way.insert(way.end(), ways[here.way].begin() + here.at, ways[here.way].end());
  };
  auto result = [&] {
    Path path(way.size() - 1);
    for (std::size_t at = 1; at < way.size(); ++at) path[at - 1] = cell(way[at]);
    return path;
  };
  if (anyKnown && known[std::size_t(start)].run == run) {
    follow(start);
    return result();
  }

  waiting.clear();
  entered.clear();
  const auto estimate = [&](int x, int y) {
    x = std::abs(x - search.to.x);
    y = std::abs(y - search.to.y);
    return 10 * std::max(x, y) + 4 * std::min(x, y);
  };
  const auto around = this->around;  // a copy, which writes to the nodes can't change
  const int least = estimate(search.from.x, search.from.y);
  int current = start, came = 8, reached = 0, from = 0, g = 0;
  for (int count = 1;; ++count) {
    if (count > search.expansions) return {};
    nodes[std::size_t(current)].stamp = expanded;
    const core::Cell at = cell(current);
    for (int sides = sidesWorth(current, came); sides; sides &= sides - 1) {
      const int side = __builtin_ctz(unsigned(sides)), next = current + around[std::size_t(side)];
      Node& node = nodes[std::size_t(next)];
      if (node.stamp == expanded) continue;
      if (next == goal || (anyKnown && known[std::size_t(next)].run == run)) {
        reached = next;
        from = side;
        break;
      }
      const int cost = g + COST[side];
      if (node.stamp != opened) {
        node = {opened, cost, cost + estimate(at.x + SIDE_X[side], at.y + SIDE_Y[side]),
                std::uint32_t(entered.size()) << 3 | std::uint32_t(side)};
        entered.push_back(next);
      } else if (cost < node.g) {  // the dearer entry stays where it is and is skipped when it comes up
        node.f += cost - node.g;
        node.g = cost;
        node.entry = (node.entry & ~7u) | std::uint32_t(side);
      } else {
        continue;
      }
      waiting.add((node.f - least) / 2, rank(node.f - node.g, node.entry >> 3));
    }
    if (reached) break;
    do {
      const std::uint32_t next = waiting.take();
      if (next == NOBODY) return {};
      current = entered[orderOf(next)];
    } while (nodes[std::size_t(current)].stamp == expanded);
    g = nodes[std::size_t(current)].g;
    came = int(nodes[std::size_t(current)].entry & 7);
  }

  way = walkBack(reached, from, start);
  if (reached == goal)
    way.push_back(goal);
  else
    follow(reached);
  auto path = result();
  keep(goal, std::move(way));
  return path;
}

// From the end to the start over the expanded cells, each time to the one with the lowest total. This walk,
// not the chain of predecessors, is the route that units are known to take. It can run into a dead end; then
// the predecessors lead out. Only walls count for its corners, not what is closed to this mover.
std::vector<std::int32_t> PathFinder::walkBack(int from, int side, int start) {
  const std::uint32_t expanded = run + 1;
  auto wall = [&](int at) { return !marks.holds(cell(at)) || marks[cell(at)] & ANYONE; };
  std::vector<std::int32_t> way;
  for (int at = from;;) {
    int best = 0;
    bool home = false;
    for (int side = 0; side < 8 && !home; ++side) {
      int next = at + around[std::size_t(side)];
      const Node& node = nodes[std::size_t(next)];
      if (node.stamp != expanded) continue;
      if (COST[side] == 14 && (wall(at + SIDE_X[side]) || wall(at + SIDE_Y[side] * stride))) continue;
      const Node& chosen = nodes[std::size_t(best)];
      if (next == start)
        home = true;
      else if (!best || node.f < chosen.f || (node.f == chosen.f && node.g < chosen.g))
        best = next;
    }
    if (home) break;
    if (!best) {
      way.clear();
      for (int back = from - around[std::size_t(side)]; back != start;) {
        way.push_back(back);
        back -= around[nodes[std::size_t(back)].entry & 7];
      }
      break;
    }
    nodes[std::size_t(best)].stamp = 0;
    way.push_back(best);
    at = best;
  }
  way.push_back(start);
  std::reverse(way.begin(), way.end());
  return way;
}

void PathFinder::keep(int goal, std::vector<std::int32_t> way) {
  if (ways.size() >= MOST_WAYS) forget();
  auto& list = waysTo[goal];
  if (list.size() >= MOST_WAYS_TO_ONE_GOAL) list.erase(list.begin());
  list.push_back(ways.size());
  ways.push_back(std::move(way));
}

void PathFinder::remember(core::Cell from, const Path& path) {
  if (path.empty() || !marks.holds(from)) return;
  std::vector<std::int32_t> way{index(from)};
  for (auto step : path) {
    if (!marks.holds(step)) return;
    if (index(step) != way.back()) way.push_back(index(step));
  }
  int goal = way.back();
  if (way.size() > 1) keep(goal, std::move(way));
}

void PathFinder::forget() {
  ways.clear();
  waysTo.clear();
}

}
