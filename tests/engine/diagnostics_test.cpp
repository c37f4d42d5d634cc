// Diagnostic tools: stack traces, profiler, log and stopwatch.
#include <gtest/gtest.h>
#include <ctime>

#include "engine/diagnostics.h"
#include "engine/profiler.h"
#include "engine/testgame.h"
#include "engine/trace.h"

using namespace engine;

// The signatures carry return types, arguments, template wrappers and lambdas. Only the name of
// the enclosing function may remain, even where the lambda is buried in the template arguments of
// a std::function handler.
TEST(Trace, NamesFunctions) {
  for (const auto& [signature, name] : std::initializer_list<std::pair<const char*, const char*>>{
           {"void app::Game::start(int)", "app::Game::start"},
           {"std::map<int, void (*)(int)> app::list()", "app::list"},
           {"app::Game::Game(engine::App&)::<lambda(float)>", "app::Game::Game"},
           {"std::_Function_handler<void (double), "
            "app::Game::Game(engine::App&)::{lambda(double)#1}>::_M_invoke("
            "std::_Any_data const&, double&&)",
            "app::Game::Game"},
           {"(anonymous namespace)::Drive::step()", "(anonymous namespace)::Drive::step"},
           {"main", "main"}})
    EXPECT_EQ(nameIn(signature), name);
}

namespace store {
// Has to be in namespace store, because the caller is the first function outside that prefix. If
// it were inlined, it could be missing from the stack.
[[gnu::noinline]] std::string complain() { return callerOutside("store::") + " is wrong"; }
}
TEST(Trace, NamesTheCaller) { EXPECT_EQ(store::complain(), "Trace_NamesTheCaller_Test::TestBody is wrong"); }

// Burns processor time, not wall time, as std::clock() measures it. The volatile counter keeps the
// optimiser from removing the loop, and noinline keeps the function's name visible to the
// profiler. With a time of 0 it returns without a single turn.
[[gnu::noinline]] int spin(std::clock_t time) {
  volatile int turns = 0;
  for (const std::clock_t end = std::clock() + time; std::clock() < end;)
    for (int i = 0; i < 100'000; ++i) turns = turns + 1;
  return turns;
}

TEST(Profiler, FindsTheBusiestFunction) {
  TestGame game;
  Profiler profiler(game.app, 1, "spin");
  spin(CLOCKS_PER_SEC / 5);
  EXPECT_NE(profiler.report().find("spin"), std::string::npos);
  EXPECT_EQ(profiler.report(), "--> PROFILER:\n");  // the first report has deleted its samples
}

TEST(ScreenLog, ShowsTheLastLinesAndLetsTapsThrough) {
  TestGame game;
  int taps = 0;
  Box& box = game.app.stage().add<Box>(Vec{2000, 2000}, Colour{});
  box.onTap([&](const Tap&) { return ++taps, true; });
  // Adds 1 only for the end of a touch. One tap through the log therefore counts twice, once here
  // and once in onTap.
  box.onTouch([&](const Touch& touch) { return taps += touch.phase == Touch::ended, true; });
  ScreenLog& log = game.app.stage().add<ScreenLog>();
  for (int i = 0; i < 100; ++i) log.add("message " + std::to_string(i));
  EXPECT_GT(log.position(), 0);
  EXPECT_EQ(log.position(), log.range());
  EXPECT_TRUE(log.row(99));
  EXPECT_FALSE(log.row(0));
  game.tap({300, 400});
  EXPECT_EQ(taps, 2);
  game.drag({300, 200}, {300, 600});
  EXPECT_LT(log.position(), log.range());
}

TEST(Stopwatch, PrintsItsSumsOnce) {
  std::vector<std::string> lines;
  Stopwatch watch([&](const std::string& line) { lines.push_back(line); }, 2);
  for (int i = 0; i < 5; ++i) {
    watch.start("fog"), spin(i ? 0 : CLOCKS_PER_SEC / 50), watch.end("fog");
    watch.start("never ended"), watch.end("never begun");
    watch.round();
    // The sums appear at the third call of round(), after two full rounds, and later rounds add
    // nothing. The two lines are the title and "fog"; a start without an end, or an end without a
    // start, gives no line.
    EXPECT_EQ(lines.size(), i < 2 ? 0u : 2u);
  }
  EXPECT_EQ(lines[0], "--== BENCHMARK RESULTS (2 REQUESTS) ==--");
  EXPECT_TRUE(lines[1].starts_with("fog ")) << lines[1];
  EXPECT_GE(std::stod(lines[1].substr(4)), 19) << lines[1];  // ms; nearly all of them in the first round
}
