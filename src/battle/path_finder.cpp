#include "battle/path_finder.h"

#include <algorithm>
#include <functional>

namespace battle {

namespace {
// A battle stores a few ways a second. The limits only matter to tools and to battles that run for days.
constexpr std::size_t MOST_WAYS = 50000, MOST_WAYS_TO_ONE_GOAL = 64;

// Heap keys compare cost, then estimate, then time of entry. 40,000 cells fit: costs stay below 2^24.
constexpr std::uint64_t key(int f, int h, std::uint32_t order) {
  return std::uint64_t(f) << 40 | std::uint64_t(h) << 20 | order;
}
constexpr std::uint32_t orderOf(std::uint64_t key) { return key & 0xfffff; }
}

PathFinder::PathFinder(const core::Grid<std::uint8_t>& marks)
    : marks(marks), stride(marks.width() + 2), around{-stride - 1, -1,          stride - 1, -stride,
                                                      stride,      -stride + 1, 1,          stride + 1} {
  std::size_t size = std::size_t(stride) * (marks.height() + 2);
  walls.assign(size, 1);
  ground.assign(size, 1);
  nodes.resize(size);
  known.resize(size);
  entered.reserve(size);
}

void PathFinder::raiseWalls(const Search& search) {
  for (int y = 1; y <= marks.height(); ++y) {
    const std::uint8_t* from = &marks.all()[std::size_t(y - 1) * marks.width()];
    std::uint8_t *to = &walls[index({1, y})], *all = &ground[index({1, y})];
    for (int x = 0; x < marks.width(); ++x) {
      to[x] = (from[x] & search.mover) != 0;
      all[x] = from[x] & ANYONE;
    }
  }
  for (auto cell : search.closed)
    if (marks.holds(cell)) walls[index(cell)] = 1;
  for (auto cell : search.open)
    if (marks.holds(cell)) walls[index(cell)] = 0;
}

// Later ways overwrite earlier ones, as they would in a table keyed by start and goal.
void PathFinder::markKnown(int goal) {
  auto list = waysTo.find(goal);
  if (list == waysTo.end()) return;
  for (std::uint32_t number : list->second) {
    const auto& way = ways[number];
    for (std::size_t at = way.size() - 1; at-- > 0;) {  // from the goal back, up to a cell that is closed now
      if (walls[way[at + 1]]) break;
      known[way[at]] = {run, number, std::uint32_t(at)};
    }
  }
}

int PathFinder::estimate(int from, core::Cell to) const {
  auto at = cell(from);
  int x = std::abs(at.x - to.x), y = std::abs(at.y - to.y);
  return x < y ? 14 * x + 10 * (y - x) : 14 * y + 10 * (x - y);
}

std::optional<Path> PathFinder::find(const Search& search) {
  if (!marks.holds(search.from) || !marks.holds(search.to) || search.from == search.to) return {};
  ++run;
  raiseWalls(search);
  int start = index(search.from), goal = index(search.to);
  if (walls[goal]) return {};
  markKnown(goal);

  std::vector<std::int32_t> way;  // start, steps, goal
  auto follow = [&](int from) {
    const auto& rest = ways[known[from].way];
    way.insert(way.end(), rest.begin() + known[from].at, rest.end());
  };
  auto result = [&] {
    Path path;
    path.reserve(way.size() - 1);
    for (std::size_t at = 1; at < way.size(); ++at) path.push_back(cell(way[at]));
    return path;
  };
  if (known[start].run == run) {
    follow(start);
    return result();
  }

  heap.clear();
  entered.clear();
  int current = start, reached = 0, g = 0;
  for (int count = 1; !reached; ++count) {
    if (count > search.expansions) return {};
    nodes[current].done = run;
    for (int side = 0; side < 8; ++side) {
      int next = current + around[side];
      if (walls[next] || nodes[next].done == run) continue;
      bool diagonal = side == 0 || side == 2 || side == 5 || side == 7;
      if (diagonal) {
        int across = side < 4 ? -1 : 1, down = side == 0 || side == 5 ? -stride : stride;
        if (walls[current + across] || walls[current + down]) continue;
      }
      if (known[next].run == run || next == goal) {
        nodes[next].parent = current;
        reached = next;
        break;
      }
      Node& node = nodes[next];
      int cost = g + (diagonal ? 14 : 10);
      if (node.seen != run) {
        int h = estimate(next, search.to);
        node = {run, node.done, cost, cost + h, std::uint32_t(entered.size()), current};
        entered.push_back(next);
        heap.push_back(key(node.f, h, node.order));
      } else if (cost < node.g) {
        int h = node.f - node.g;
        node.g = cost;
        node.f = cost + h;
        node.parent = current;
        heap.push_back(
            key(node.f, h, node.order));  // the dearer entry stays behind and is skipped when it comes up
      } else {
        continue;
      }
      std::push_heap(heap.begin(), heap.end(), std::greater<>());
    }
    if (reached) break;
    do {
      if (heap.empty()) return {};
      std::pop_heap(heap.begin(), heap.end(), std::greater<>());
      current = entered[orderOf(heap.back())];
      heap.pop_back();
    } while (nodes[current].done == run);
    g = nodes[current].g;
  }

  way = walkBack(reached, start);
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
// the predecessors lead out.
std::vector<std::int32_t> PathFinder::walkBack(int from, int start) {
  std::vector<std::int32_t> way;
  int at = from;
  for (bool home = false; !home;) {
    int best = 0;
    for (int side = 0; side < 8 && !home; ++side) {
      int next = at + around[side];
      if (nodes[next].done != run) continue;
      if (side == 0 || side == 2 || side == 5 || side == 7) {
        int across = side < 4 ? -1 : 1, down = side == 0 || side == 5 ? -stride : stride;
        if (ground[at + across] || ground[at + down]) continue;
      }
      if (next == start)
        home = true;
      else if (!best || nodes[next].f < nodes[best].f ||
               (nodes[next].f == nodes[best].f && nodes[next].g < nodes[best].g))
        best = next;
    }
    if (home) break;
    if (!best) {
      way.clear();
      for (at = nodes[from].parent; at != start; at = nodes[at].parent) way.push_back(at);
      break;
    }
    nodes[best].done = 0;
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
