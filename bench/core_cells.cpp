/*
 * Draws one list of cells and, in each iteration, sends it through a new nested hash map and a new
 * grid with the same seconds() helper, which marks the whole list before it reads it back. The
 * sums of both are kept apart and reported as counters.
 */
#include <benchmark/benchmark.h>

#include <chrono>
#include <unordered_map>

#include "core/geometry.h"
#include "engine/random.h"

// Marks a million random cells and reads them back. Compares nested hash maps, which store only the marked
// cells, with core::Grid, which stores all cells.
namespace {

constexpr int CELLS = 1'000'000, SIDE = 1000;

std::vector<core::Cell> drawCells() {
  engine::Random random(7);
  std::vector<core::Cell> cells;
  // Cells repeat: a million draws from a million cells leave about 37% of them unmarked.
  for (int i = 0; i < CELLS; ++i) cells.push_back({int(random.whole(1, SIDE)), int(random.whole(1, SIDE))});
  return cells;
}

template <class Mark, class Read>
double seconds(const std::vector<core::Cell>& cells, Mark mark, Read read) {
  const auto start = std::chrono::steady_clock::now();
  int found = 0;
  for (const core::Cell cell : cells) mark(cell);
  for (const core::Cell cell : cells) found += read(cell);
  benchmark::DoNotOptimize(found);
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void sparseCells(benchmark::State& state) {
  const std::vector<core::Cell> cells = drawCells();
  double sparse = 0, flat = 0;
  for (auto _ : state) {
    std::unordered_map<int, std::unordered_map<int, bool>> table;
    sparse += seconds(
        cells, [&](core::Cell cell) { table[cell.x][cell.y] = true; },
        [&](core::Cell cell) { return table[cell.x][cell.y]; });
    // The grid is created here, before the clock in seconds() starts, while the maps allocate
    // their entries under the clock.
    core::Grid<std::uint8_t> grid(SIDE, SIDE);
    flat +=
        seconds(cells, [&](core::Cell cell) { grid[cell] = 1; }, [&](core::Cell cell) { return grid[cell]; });
  }
  state.counters["table_ms"] = sparse * 1000 / double(state.iterations());
  state.counters["times_faster"] = sparse / flat;
}
BENCHMARK(sparseCells)->Unit(benchmark::kMillisecond);

}
