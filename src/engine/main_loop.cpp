#include "engine/main_loop.h"

#include <SDL.h>
#include <malloc.h>

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <iostream>
#include <optional>
#include <random>
#include <thread>

#include "engine/app_internals.h"
#include "engine/desktop.h"
#include "engine/devices.h"
#include "engine/files.h"
#include "engine/profiler.h"
#include "engine/simulated_app_store.h"
#include "engine/trace.h"
#include "engine/ui_script.h"

namespace engine {

namespace {

int explain(const Options& options) {
  if (options.wantsHelp)
    std::cout << options.help;
  else
    std::cerr << options.problem << ". --help lists all options\n";
  return options.wantsHelp ? 0 : 2;
}

int refuse(const Options& options, const std::string& why) {
  std::cerr << why << '\n';
  if (options.headless) return 1;
  // A player who started the game by its icon sees no terminal, so show a window. Ctrl-C has
  // to work while it is open.
  for (const int end : {SIGINT, SIGTERM}) std::signal(end, SIG_DFL);
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, options.name.c_str(), why.c_str(), nullptr);
  return 1;
}

// When the terminal is closed (SIGHUP), the game ends as if its window was closed. When nobody reads the
// game's output any more (SIGPIPE), the game goes on, because a desktop may restart its log service.
void endWithTerminal() {
  std::signal(SIGPIPE, [](int) {});
  if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
}

// Creates the folders in `home` and locks it. Returns an error message, which is empty after a success.
std::string prepareHome(const std::filesystem::path& home, const Folders& folders,
                        std::optional<HomeLock>& lock) {
  std::error_code error;
  for (const auto& folder : {folders.documents, folders.caches, folders.temporary}) {
    std::filesystem::create_directories(folder, error);
    if (error) return "Can't write to " + home.string() + ": " + error.message();
  }
  lock.emplace(home);
  if (!lock->isWritable()) return "Can't write to " + (home / "lock").string() + ": " + std::strerror(errno);
  if (!lock->take())
    return "The game is already running with the files in " + home.string() +
           ". Give another one a folder of its own: --home DIR";
  return {};
}

// `lastState`: a file with the state of the window at the end of the last game.
std::unique_ptr<GlScreen> openScreen(const Options& options, const Folders& folders,
                                     const std::filesystem::path& lastState, Log& log) {
  WindowOptions window{.hidden = options.headless, .notch = options.notch, .title = options.name};
  if (!options.icon.empty()) window.icon = folders.resources / "assets/images" / options.icon;
  if (options.width) {
    window.width = options.width;
    window.height = options.height;
  } else {
    window.fitsScreen = true;
    const std::string state = readFile(lastState).value_or("");
    for (const WindowState one : {WindowState::maximised, WindowState::full})
      if (state == std::to_string(int(one))) window.state = one;
  }
  return std::make_unique<GlScreen>(window, log);
}

// The overlays and measurements of --watch and --profile.
struct Watch {
  Watch(App& app, const Options& options, ConsoleLog& log) {
    if (options.watch.contains("log")) log.picture = app.stage().add<ScreenLog>();
    if (options.watch.contains("fps")) app.stage().add<FrameMeter>();
    if (options.watch.contains("grid")) grid = app.stage().add<Grid>();
    if (options.watch.contains("memory")) watchMemory(app.stage());
    if (options.profile > 0) profiler = std::make_unique<Profiler>(app, options.profile, options.profiled);
  }
  Ref<Grid> grid;
  std::unique_ptr<Profiler> profiler;
};

void sleep(Ms time) { std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(time)); }

// Limits the frame rate of a window. Usually the display does, because drawing waits for it. The clock takes
// over while the window is hidden, and where the driver doesn't wait, or not long enough.
class Pace {
 public:
  void rest(Ms frameTime) {
    constexpr Ms USUAL = 2;  // a display that sets the pace isn't earlier than that
    const Ms now = clock.now(), early = due - now;
    due = (early > USUAL ? due : now) + frameTime;
    if (early > USUAL) sleep(early);
  }

 private:
  RealClock clock;
  Ms due = 0;  // when the next frame begins
};

// A run without a window only rests while it waits for a server's answer or has an open socket.
void restWithoutWindow(App& app, Ms time) {
  if (time <= 0) return;
  if (app.ports().sockets.openCount())
    sleep(time);
  else if (app.http.pending())
    waitForAnswer(app.ports().http, time);
}

void runFrames(App& app, const Options& options, SteppedClock& stepped, GlScreen& screen,
               const Watch& watch) {
  constexpr Ms FRAME = 1000.0 / 60;
  RealClock real;
  Pace pace;
  std::unique_ptr<UiScript> drive;
  if (!options.drive.empty()) drive = std::make_unique<UiScript>(options, app, screen);
  for (Ms begun = real.now();; begun = real.now()) {
    if (options.headless) {
      stepped.time += FRAME;
      app.archives.settle();
    } else {
      feedFromWindow(app, screen, watch.grid.get());
    }
    if (drive) drive->step();
    if (!app.frame()) break;
    if (options.headless)
      restWithoutWindow(app, (FRAME - 2) / options.speed - (real.now() - begun));
    else
      pace.rest(screen.frameTime());
  }
}

// Ends the process without the engine's destructors. The player needn't wait for pictures that are still being
// decoded, and the system frees the memory faster than the program could.
[[noreturn, maybe_unused]] void leave(App& app) {
  const int code = app.internals().exitCode;
  app.internals().close();
  app.archives.settle();
  std::cout.flush();
  std::fflush(nullptr);
  std::_Exit(code);
}

}

int run(const Options& options, std::function<void(App&)> build) {
  if (options.wantsHelp || !options.problem.empty()) return explain(options);
  // Decoded pictures are large blocks of memory. With the default setting the allocator would keep them
  // instead of returning them to the system.
  mallopt(M_MMAP_THRESHOLD, 256 << 10);
  RealClock real;
  SteppedClock stepped(options.date ? options.date : std::time(nullptr));
  Clock& clock = options.headless ? static_cast<Clock&>(stepped) : real;
  ConsoleLog log(clock);

  // --start opens a scene for a test, which may change the saved game. So it uses a separate saved game, unless
  // --home names one.
  const auto home = findHome(options.home, options.start.empty() ? options.name : options.name + "-trial");
  const Folders folders{findResources(options.resources), home / "documents", home / "caches",
                        home / "temporary"};
  if (std::error_code error; !std::filesystem::exists(folders.resources / "assets", error))
    return refuse(options, "The game's pictures and maps are missing: start it in its folder with ./play");
  std::optional<HomeLock> lock;
  if (const std::string problem = prepareHome(home, folders, lock); !problem.empty())
    return refuse(options, problem);
  noteCrashes(folders.documents / "crash.txt", options.version);

  Device device = deviceOf(home);
  device.version = options.version;
  device.launchUrl = options.launchUrl;
  if (options.prepare) options.prepare(folders, device);

  const auto lastState = home / "window";
  std::unique_ptr<GlScreen> screen;
  try {
    screen = openScreen(options, folders, lastState, log);
  } catch (const std::exception& e) {
    return refuse(options, std::string("There is no picture: ") + e.what() +
                               (options.headless ? "" : ". Without a display use --headless."));
  }
  if (!options.headless) endWithTerminal();
  const auto http = makeHttp();
  const auto sockets = makeSockets();
  const auto speaker = options.headless ? std::unique_ptr<Speaker>(std::make_unique<SilentSpeaker>(folders))
                                        : makeSpeaker(folders, log);
  SimulatedAppStore appStore(home / "store.json");
  Desktop desktop(options.headless, log);
  Phone phone;
  std::random_device chance;
  const std::uint64_t high = chance(), low = chance(), seed = options.seed.value_or(high << 32 | low);

  App app({clock, log, *http, *sockets, desktop, *screen, *speaker, appStore, phone, folders, device, seed});
  Watch watch(app, options, log);
  try {
    build(app);
  } catch (const std::exception& e) {
    return refuse(options, std::string("The game can't start: ") + e.what());
  }
  runFrames(app, options, stepped, *screen, watch);
  if (!options.headless && !options.width) writeFile(lastState, std::to_string(int(screen->state())));
#ifndef GAME_SANITIZE  // leave() skips the destructors, but sanitizer builds run them
  watch.profiler.reset();
  leave(app);
#endif
  return app.internals().exitCode;
}

}
