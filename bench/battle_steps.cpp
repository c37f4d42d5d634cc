#include <benchmark/benchmark.h>

#include <chrono>

#include "tests/battle/field.h"

// How much battle one core plays. Two armies stand within range of each other and fight; the fallen are
// replaced by starting anew, so that the given number of units fights all the time.
namespace {
using namespace battle;

BattleSetup armies(int units) {
  int side = 70 * int(std::ceil(std::sqrt(units / 300.0)));
  auto setup = field::setup(field::openField(side, side));
  setup.rules.judge = BattleRules::Judge::none;
  for (int unit = 0; unit < units; ++unit) {
    int kind = unit % 3 ? field::RECRUIT : field::TANK;
    int place = unit / 2, column = place % (side / 2 - 2), row = place / (side / 2 - 2);
    core::Cell cell{2 + 2 * column, unit % 2 ? side / 2 - 4 - row : side / 2 + 4 + row};
    setup.army.push_back({kind, 1, cell, unit % 2 ? Side::enemy : Side::own});
  }
  return setup;
}

// Seconds of battle per second of work, in the first minute of a battle.
double speed(int units) {
  constexpr int FRAMES = 20 * 60;
  Battle battle(armies(units));
  auto begin = std::chrono::steady_clock::now();
  for (int frame = 0; frame < FRAMES; ++frame) battle.step(field::FRAME);
  std::chrono::duration<double> took = std::chrono::steady_clock::now() - begin;
  return FRAMES * field::FRAME / 1000 / took.count();
}

void battleSpeed(benchmark::State& state) {
  double total = 0;
  for (auto _ : state) total += speed(int(state.range(0)));
  state.counters["battle_s_per_s"] = total / double(state.iterations());
}
BENCHMARK(battleSpeed)->Arg(100)->Arg(300)->Arg(1000)->Unit(benchmark::kMillisecond);

void costPerUnitAt1000Against100(benchmark::State& state) {
  double small = 0, large = 0;
  for (auto _ : state) {
    small += speed(100);
    large += speed(1000);
  }
  state.counters["ratio"] = small / large / 10;
}
BENCHMARK(costPerUnitAt1000Against100)->Unit(benchmark::kMillisecond);
}
