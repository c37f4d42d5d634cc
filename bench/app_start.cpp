// From the start of the program until its first scene has faded in,
// as a player sees it on a machine without other work.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

#include "engine/files.h"

static void programStart(benchmark::State& state) {  // 0: a new player, 1: one who has played before
  const auto game = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "game";
  const auto home = std::filesystem::temp_directory_path() / ("game-start-" + std::to_string(std::rand()));
  engine::writeFile(home / "drive", "wait 0.2\nquit\n");
  const std::string command = game.string() + " --headless --home " + home.string() + " --drive " +
                              (home / "drive").string() + " >/dev/null";
  if (state.range(0) && std::system(command.c_str())) state.SkipWithError("the game doesn't start");
  for (auto _ : state) {
    if (std::system(command.c_str())) state.SkipWithError("the game doesn't start");
    state.PauseTiming();
    if (!state.range(0)) std::filesystem::remove_all(home / "documents");
    state.ResumeTiming();
  }
  std::filesystem::remove_all(home);
}
BENCHMARK(programStart)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();
