#include <benchmark/benchmark.h>

#include <chrono>

#include "tests/battle/pair.h"

namespace {
using namespace battle;

// Time to create the reports of one device and to apply them on the other, for each second of a battle with 35
// units a side. The conversion to JSON isn't included.
void secondOfReports(benchmark::State& state) {
  constexpr int SECONDS = 60;
  std::vector<int> army;
  for (int i = 0; i < 35; ++i) army.push_back(i % 3 ? field::RECRUIT : field::TANK);
  std::chrono::duration<double, std::milli> took{};
  double reports = 0;
  for (auto _ : state) {
    Battle here(field::zonesSetup(true, army)), there(field::zonesSetup(false, army));
    DuelBot bot(Side::own, DuelBot::Strategy::zerg, 1);
    Reporter reporter(here);
    for (int frame = 0; frame < SECONDS * 60; ++frame) {
      here.step();
      there.step();
      bot.step(here);
      const auto begin = std::chrono::steady_clock::now();
      for (const Report& report : reporter.step()) {
        there.applyReport(report);
        ++reports;
      }
      took += std::chrono::steady_clock::now() - begin;
    }
  }
  const double seconds = SECONDS * double(state.iterations());
  state.counters["cost_ms"] = took.count() / seconds;
  state.counters["reports"] = reports / seconds;
}
BENCHMARK(secondOfReports)->Unit(benchmark::kMillisecond);
}
