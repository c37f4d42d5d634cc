#include <benchmark/benchmark.h>

#include <boost/graph/astar_search.hpp>
#include <boost/graph/compressed_sparse_row_graph.hpp>
#include <chrono>

#include "battle/path_finder.h"
#include "battle/random.h"
#include "tests/battle/field.h"

// The game's search against a general one, on the same map with the same steps and costs,
// for orders as players give them. The general one gets a graph built in advance
// for this one kind of mover; the game's may not use ways it found before.
namespace {
using core::Cell;
constexpr int SIDE = 70;

using Graph = boost::compressed_sparse_row_graph<boost::directedS, boost::no_property,
                                                 boost::property<boost::edge_weight_t, int>>;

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
      for (int row = y; row < y + height; ++row)
        for (int column = x; column < x + width; ++column) rows[row][column] = '#';
    }
    map = field::level(rows);
    const auto& marks = map->marks;
    auto open = [&](Cell cell) { return marks.holds(cell) && !marks[cell]; };
    std::vector<std::pair<int, int>> edges;
    std::vector<int> costs;
    for (int index = 0; index < SIDE * SIDE; ++index)
      for (int x = -1; x <= 1; ++x)
        for (int y = -1; y <= 1; ++y) {
          Cell from = marks.cell(index), to = from + Cell{x, y};
          if ((!x && !y) || !open(from) || !open(to) || !open({to.x, from.y}) || !open({from.x, to.y}))
            continue;
          edges.push_back({index, marks.index(to)});
          costs.push_back(x && y ? 14 : 10);
        }
    graph = Graph(boost::edges_are_sorted, edges.begin(), edges.end(), costs.begin(), SIDE * SIDE);
    while (trips.size() < 300) {  // as far as orders go: the screen shows about thirty cells
      Cell from{random.whole(1, SIDE), random.whole(1, SIDE)};
      Cell to = from + Cell{random.whole(-30, 30), random.whole(-30, 30)};
      if (open(from) && open(to) && from != to) trips.push_back({from, to});
    }
  }
};

struct Estimate : boost::astar_heuristic<Graph, int> {
  Cell goal;
  explicit Estimate(Cell goal) : goal(goal) {}
  int operator()(std::size_t at) const {
    int x = std::abs(int(at) % SIDE + 1 - goal.x), y = std::abs(int(at) / SIDE + 1 - goal.y);
    return 14 * std::min(x, y) + 10 * (std::max(x, y) - std::min(x, y));
  }
};
struct Found {};
struct StopAtGoal : boost::default_astar_visitor {
  std::size_t goal;
  explicit StopAtGoal(std::size_t goal) : goal(goal) {}
  template <class AnyGraph>
  void examine_vertex(std::size_t at, const AnyGraph&) const {
    if (at == goal) throw Found();
  }
};

battle::Path general(const Field& field, Cell from, Cell to) {
  static thread_local std::vector<std::size_t> before(SIDE * SIDE);
  static thread_local std::vector<int> cost(SIDE * SIDE);
  std::size_t start = field.map->marks.index(from), goal = field.map->marks.index(to);
  battle::Path path;
  try {
    boost::astar_search(
        field.graph, start, Estimate(to),
        boost::predecessor_map(before.data()).distance_map(cost.data()).visitor(StopAtGoal(goal)));
  } catch (Found) {
    for (std::size_t at = goal; at != start; at = before[at]) path.push_back(field.map->marks.cell(int(at)));
    std::reverse(path.begin(), path.end());
  }
  return path;
}

template <class Work>
double seconds(const Field& field, Work work) {
  auto begin = std::chrono::steady_clock::now();
  for (auto [from, to] : field.trips) benchmark::DoNotOptimize(work(from, to));
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

void searchAgainstBoost(benchmark::State& state) {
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
  state.counters["us_per_search"] = ours / double(state.iterations()) / double(field.trips.size()) * 1e6;
  state.counters["times_faster"] = theirs / ours;
}
BENCHMARK(searchAgainstBoost)->Unit(benchmark::kMillisecond);
}
