// Time and allocations per frame with 10,000 running tweens and 10,000 running timers.
#include <benchmark/benchmark.h>

#include <atomic>
#include <cstdlib>
#include <new>

#include "engine/testgame.h"

static std::atomic<long> allocations{0};
// Replaces the global operator for the whole program, so the allocations inside the engine are
// counted too, from any thread.
[[gnu::noinline]] void* operator new(std::size_t size) {
  ++allocations;
  if (void* p = std::malloc(size)) return p;
  throw std::bad_alloc();
}
// The memory comes from malloc, so both forms of delete must give it to free.
[[gnu::noinline]] void operator delete(void* p) noexcept { std::free(p); }
[[gnu::noinline]] void operator delete(void* p, std::size_t) noexcept { std::free(p); }

using namespace engine;

namespace {
void tweensAndTimers(benchmark::State& state) {
  TestGame game;
  Group& group = game.app.stage().add<Group>();
  Random random(1);
  long fired = 0;
  for (int i = 0; i < 10000; ++i) {
    Box& box = group.add<Box>(Vec{10, 10}, rgb(0));
    // The huge time keeps the tweens running to the end.
    box.to({.x = 100, .y = 50, .alpha = 0.5f}, {.time = 1e9, .ease = ease::inOutQuad});
    box.every(double(random.whole(200, 2000)), [&fired](int) { fired++; });
  }
  const auto frame = [&] {
    game.clock.time += 1000.0 / 60;
    game.app.frame();
  };
  // Ten frames pass before the count starts. They take 167 ms, less than the shortest interval of
  // 200, so no timer has fired yet.
  for (int i = 0; i < 10; ++i) frame();
  const long before = allocations;
  for (auto _ : state) frame();
  state.counters["allocations"] = double(allocations - before) / double(state.iterations());
  state.counters["fired"] = double(fired) / double(state.iterations());
}
BENCHMARK(tweensAndTimers)->Unit(benchmark::kMillisecond);
}
