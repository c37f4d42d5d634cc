// Memory of the whole program with a window, in the base and in a battle. The display is a virtual one and
// Mesa draws in software, so a part of the memory belongs to the driver: `driver_mb` counts its files alone.
#include <benchmark/benchmark.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

namespace {

struct Process {  // ended by its destructor
  explicit Process(std::vector<std::string> words) : id(fork()) {
    if (id) return;
    std::vector<char*> arguments;
    for (auto& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    for (const int output : {STDOUT_FILENO, STDERR_FILENO}) close(output);
    execvp(arguments[0], arguments.data());
    _exit(127);
  }
  ~Process() {
    kill(id, SIGTERM);
    waitpid(id, nullptr, 0);
  }
  const pid_t id;
};

void memoryInWindow(benchmark::State& state, const std::vector<std::string>& scene) {
  using namespace std::chrono_literals;
  const auto home = std::filesystem::temp_directory_path() / ("game-memory-" + std::to_string(getpid()));
  const std::string display = ":" + std::to_string(100 + getpid() % 10000);
  for (auto _ : state) {
    const Process screen({"Xvfb", display, "-screen", "0", "1366x768x24", "-nolisten", "tcp"});
    std::this_thread::sleep_for(2s);
    setenv("DISPLAY", display.c_str(), 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);  // the audio device is a dummy, but sounds are decoded
    std::vector<std::string> words{std::filesystem::read_symlink("/proc/self/exe").parent_path() / "game",
                                   "--home",
                                   home,
                                   "--seed",
                                   "1",
                                   "--start"};
    words.insert(words.end(), scene.begin(), scene.end());
    const Process game(std::move(words));
    std::this_thread::sleep_for(std::chrono::seconds(state.range(0)));

    double all = 0, driver = 0, size;
    bool isDriver = false;
    std::ifstream maps("/proc/" + std::to_string(game.id) + "/smaps");
    for (std::string line; std::getline(maps, line);) {
      if (std::sscanf(line.c_str(), "Rss: %lf kB", &size) == 1) {
        all += size / 1024;
        if (isDriver) driver += size / 1024;
      } else if (line.find('-') < line.find(' ')) {  // the first line of the next mapping
        isDriver = false;
        for (const char* part : {"LLVM", "_dri.so", "gallium", "libGL", "libEGL", "libglapi", "libz3"})
          isDriver = isDriver || line.find(part) != std::string::npos;
      }
    }
    if (all < 50) state.SkipWithError("the game doesn't stand in its window");
    state.counters["mb"] = all;
    state.counters["driver_mb"] = driver;
  }
  std::filesystem::remove_all(home);
}
BENCHMARK_CAPTURE(memoryInWindow, base, {"base"})->Arg(20)->Iterations(1);
BENCHMARK_CAPTURE(memoryInWindow, battle, {"battle", "mission=6"})->Arg(25)->Iterations(1);
// Measures while the battle still lasts, because the pictures of its results need another 10 MB.
BENCHMARK_CAPTURE(memoryInWindow, fight, {"battle", "mission=6", "watch=1"})->Arg(75)->Iterations(1);

}
