// Real time from the start of the program until the player can tap. The game runs as fast as the machine can,
// so the animations of the loading screen hardly count.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

#include "engine/files.h"

static void programStart(benchmark::State& state, const std::string& scene, const std::string& parameters) {
  const bool isNew = state.range(0);
  const auto game = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "game";
  const auto home = std::filesystem::temp_directory_path() / ("game-start-" + std::to_string(std::rand()));
  engine::writeFile(home / "drive", "await " + scene + " 30\nwait 4\nquit\n");
  const std::string command = game.string() + " --headless --home " + home.string() + " --drive " +
                              (home / "drive").string() + " --start " + scene + parameters + " >/dev/null";
  if (!isNew && std::system(command.c_str())) state.SkipWithError("the game doesn't start");
  for (auto _ : state) {
    if (std::system(command.c_str())) state.SkipWithError("the game doesn't start");
    state.PauseTiming();
    if (isNew) std::filesystem::remove_all(home / "documents");
    state.ResumeTiming();
  }
  std::filesystem::remove_all(home);
}
BENCHMARK_CAPTURE(programStart, base, "base", "")
    ->ArgName("new")
    ->Arg(1)
    ->Arg(0)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(programStart, battle, "battle", " mission=6")
    ->ArgName("new")
    ->Arg(0)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
