#include <benchmark/benchmark.h>

#include <chrono>

#include "tests/battle/field.h"

// How many seconds of battle one core simulates per second. Two armies stand face to face and fight. Their
// generals make the units so tough that none is destroyed while the time is measured.
namespace {
using namespace battle;

BattleSetup armies(int units) {
  int side = 70 * int(std::ceil(std::sqrt(units / 300.0)));
  auto setup = field::setup(field::openField(side, side));
  setup.rules.winCondition = BattleRules::WinCondition::none;
  // Skills 0 and 6 raise the hit points of infantry and vehicles.
  for (auto& general : setup.generals) general.skillPoints[0] = general.skillPoints[6] = 1e6f;
  for (int unit = 0; unit < units; ++unit) {
    int kind = unit % 3 ? field::RECRUIT : field::TANK;
    int place = unit / 2, column = place % (side / 2 - 2), row = place / (side / 2 - 2);
    core::Cell cell{2 + 2 * column, unit % 2 ? side / 2 - 4 - row : side / 2 + 4 + row};
    setup.army.push_back({kind, 1, cell, unit % 2 ? Side::enemy : Side::own});
  }
  return setup;
}

// Each second, sends another tenth of the units four cells to the side, so that some units are always moving.
void shift(Battle& battle, int second) {
  for (const Unit& unit : battle.units())
    if (int(unit.id.index) % 10 == second % 10)
      battle.give({unit.side, Controller::bot,
                   order::Move{{unit.id}, unit.cell + core::Cell{second / 10 % 2 ? 4 : -4, 0}}});
}

// Seconds of battle per second of work.
double speed(int units) {
  constexpr int SECONDS = 20;
  Battle battle(armies(units));
  auto begin = std::chrono::steady_clock::now();
  for (int second = 0; second < SECONDS; ++second) {
    shift(battle, second);
    for (int frame = 0; frame < 60; ++frame) battle.step();
  }
  std::chrono::duration<double> took = std::chrono::steady_clock::now() - begin;
  if (battle.units().count(Side::own) + battle.units().count(Side::enemy) < units * 9 / 10)
    throw std::runtime_error("too many died for a fair measure");
  return SECONDS / took.count();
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
