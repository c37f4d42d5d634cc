/*
 * Builds one random map with an edge list and 300 trips, then in each iteration runs these trips
 * twice: first through the finder, then through general(). Each run has its own clock, so the
 * printed time of the benchmark covers both, and the counters hold the separate results. Cells are
 * numbered from 1, while the nodes of the graph are indices from 0; marks.index() and marks.cell()
 * convert between them.
 */
#include <benchmark/benchmark.h>

#include <chrono>
#include <limits>
#include <queue>

#include "battle/path_finder.h"
#include "battle/random.h"
#include "tests/battle/field.h"

// Compares the game's path search with a textbook A*, on the same map with the same steps and costs. The
// textbook search gets a graph that was built in advance. The game's search can't reuse the paths of earlier
// searches.
namespace {
using core::Cell;
constexpr int SIDE = 70;

struct Graph {
  struct Edge {
    int to, cost;
  };
  std::vector<std::vector<Edge>> edges{std::size_t(SIDE) * SIDE};  // of each node
};

struct Field {
  std::shared_ptr<const battle::LevelMap> map;
  Graph graph;
  std::vector<std::pair<Cell, Cell>> trips;

  Field() {
    battle::Random random(3);
    auto rows = field::openField(SIDE, SIDE);
    for (int wall = 0; wall < 90; ++wall) {  // houses, woods and ponds
      int x = random.whole(2, SIDE - 8), y = random.whole(2, SIDE - 8), width = random.whole(1, 6),
          height = random.whole(1, 4);
      // The highest corner is 62 and the largest width 6, so a wall reaches column 67 at most and
      // stays within the 70 columns.
      for (int row = y; row < y + height; ++row)
        for (int column = x; column < x + width; ++column) rows[row][column] = '#';
    }
    map = field::level(rows);
    const auto& marks = map->marks;
    auto open = [&](Cell cell) { return marks.holds(cell) && !marks[cell]; };
    for (int index = 0; index < SIDE * SIDE; ++index)
      for (int x = -1; x <= 1; ++x)
        for (int y = -1; y <= 1; ++y) {
          Cell from = marks.cell(index), to = from + Cell{x, y};
          // A diagonal step needs both cells beside it free, so paths don't cut corners. For a
          // straight step these two cells are `from` and `to` themselves.
          if ((!x && !y) || !open(from) || !open(to) || !open({to.x, from.y}) || !open({from.x, to.y}))
            continue;
          graph.edges[std::size_t(index)].push_back({marks.index(to), x && y ? 14 : 10});
        }
    while (trips.size() < 300) {  // up to 30 cells away, like typical orders of players
      Cell from{random.whole(1, SIDE), random.whole(1, SIDE)};
      Cell to = from + Cell{random.whole(-30, 30), random.whole(-30, 30)};
      if (open(from) && open(to) && from != to) trips.push_back({from, to});
    }
  }
};

// The cheapest cost on an empty map: node 0 is cell (1, 1), and from there to (4, 2) it is one
// diagonal and two straight steps, 14 + 20 = 34. It never exceeds the real cost, which lets
// general() stop when the goal leaves the queue.
int estimate(int at, Cell goal) {
  const int x = std::abs(at % SIDE + 1 - goal.x), y = std::abs(at / SIDE + 1 - goal.y);
  return 14 * std::min(x, y) + 10 * (std::max(x, y) - std::min(x, y));
}

// A textbook A*.
battle::Path general(const Field& field, Cell from, Cell to) {
  const int start = field.map->marks.index(from), goal = field.map->marks.index(to);
  std::vector<int> before(SIDE * SIDE, -1), cost(SIDE * SIDE, std::numeric_limits<int>::max());
  std::priority_queue<std::pair<int, int>, std::vector<std::pair<int, int>>, std::greater<>> open;
  cost[start] = 0;
  open.emplace(estimate(start, to), start);
  while (!open.empty()) {
    const auto [sum, at] = open.top();
    open.pop();
    if (at == goal) break;
    if (sum > cost[at] + estimate(at, to)) continue;  // a shorter path was found meanwhile
    for (const auto& [next, step] : field.graph.edges[std::size_t(at)])
      if (cost[at] + step < cost[next]) {
        cost[next] = cost[at] + step, before[next] = at;
        // The queue can't change an entry, so a better cost is added as a second one, and the old
        // one is skipped when it comes up.
        open.emplace(cost[next] + estimate(next, to), next);
      }
  }
  battle::Path path;
  // An unreachable goal gives an empty path. So does a trip to the start cell itself, where the
  // loop below ends at once.
  if (start != goal && before[goal] < 0) return path;
  for (int at = goal; at != start; at = before[at]) path.push_back(field.map->marks.cell(at));
  std::reverse(path.begin(), path.end());
  return path;
}

template <class Work>
double seconds(const Field& field, Work work) {
  auto begin = std::chrono::steady_clock::now();
  for (auto [from, to] : field.trips) benchmark::DoNotOptimize(work(from, to));
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

void searchAgainstTextbook(benchmark::State& state) {
  Field field;
  battle::PathFinder finder(field.map->marks);
  double ours = 0, theirs = 0;
  for (auto _ : state) {
    ours += seconds(field, [&](Cell from, Cell to) {
      finder.forget();
      battle::Search search{from, to};
      search.expansions = SIDE * SIDE;
      return finder.find(search);
    });
    theirs += seconds(field, [&](Cell from, Cell to) { return general(field, from, to); });
  }
  // With 0.06 s per iteration, 0.06 / 300 * 1e6 gives 200 microseconds.
  state.counters["us_per_search"] = ours / double(state.iterations()) / double(field.trips.size()) * 1e6;
  state.counters["times_faster"] = theirs / ours;
}
BENCHMARK(searchAgainstTextbook)->Unit(benchmark::kMillisecond);
}
