/*
 * Reads the command line into Options and runs the game on a desktop, with or without a window.
 * run() prepares the folders, their lock, a clock, a log, the screen, network and sound, hands
 * them to an App, lets build() fill it, and then makes one pass of its loop for each frame. In a
 * pass input comes first, from the window or from the drive file's steps, then app.frame().
 * Without a window the loop itself moves the clock on, so the waits of a drive file count game
 * time. The order of the set-up matters: folders before the lock, the lock before other files are
 * written there.
 */
#include "engine/driver.h"

#include <SDL.h>
#include <fcntl.h>
#include <malloc.h>
#include <sys/file.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <chrono>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <iomanip>
#include <iostream>
#include <random>
#include <sstream>
#include <thread>

#include "engine/devices.h"
#include "engine/diagnostics.h"
#include "engine/files.h"
#include "engine/loop.h"
#include "engine/profiler.h"
#include "engine/trace.h"

namespace engine {

// --- options

std::string Options::help() {
  return R"(  --headless           no window; the clock runs as fast as the machine can
  --speed N            without a window: how much faster than the wall's clock the game may run while it
                       waits for a server or another player, which must be as fast (usually 1)
  --date WHEN          without a window: what the calendar says when the game starts (2027-01-04T09:30, UTC)
  --size WxH           size of the picture in pixels (usually 1366x768)
  --notch N            so many pixels at the left and right edge are hidden, as on many phones
  --home DIR           everything that the game writes lies there
  --edition 1|2|3      which edition to play
  --seed N             the same chances in every run
  --server FILE        play on the server that wrote this file (its access.json)
  --drive FILE         does what the file says, one step a line:
                         wait SECONDS            tap X Y      drag X1 Y1 X2 Y2 SECONDS
                         key NAME                type TEXT    shot FILE.png
                         expect SCENE            ends with exit code 1 when another scene is shown
                         await SCENE SECONDS     goes on when it is shown; exit code 1 when it doesn't come
                         follow [SCENE] SECONDS  taps what the lessons point at: for so long, or until SCENE comes
                         stray SECONDS           taps and drags at random, other ones with each --seed
                         quit
                       Coordinates are units: the screen is 768 high.
  --watch WHAT[,WHAT]  for engineers: fps, grid (coordinates), log (on the picture), memory (in the log)
  --profile SECONDS[,WHICH]
                       tells every so many seconds which functions are busy: all, those of the game (own),
                       of libraries (lib), or one by its name
  --developer          battles with a test army; helpers that players don't have
  --start SCENE [k=v...]
                       opens one scene directly
  SCHEME://...         the link by which the game was opened, as a desktop hands it over
)";
}

// Doesn't stop at a mistake: it notes it in `problem`, where a later one replaces an earlier one,
// and reads on. run() prints the problem and ends with exit code 2, but --help wins and ends with
// 0.
Options Options::parse(int count, char** words) {
  Options o;
  for (int i = 1; i < count; i++) {
    const std::string word = words[i];
    // Takes the following word and moves `i` on, so that the loop doesn't read the value as an
    // option. The word is taken even if it begins with a dash.
    const auto value = [&]() -> std::string {
      if (i + 1 < count) return words[++i];
      o.problem = word + " needs a value";
      return {};
    };
    // The whole text must be digits: "12x" leaves `end` at the x and is refused. Empty text needs
    // its own test, because there `end` already points at the closing zero.
    const auto number = [&](const std::string& text) {
      char* end = nullptr;
      const auto n = std::strtoull(text.c_str(), &end, 10);
      if (text.empty() || *end) o.problem = word + " needs a number, not \"" + text + "\"";
      return n;
    };
    if (word == "--headless") {
      o.headless = true;
    } else if (word == "--speed") {
      o.speed = double(std::clamp(number(value()), 1ull, 100ull));
    } else if (word == "--date") {
      std::istringstream when(value());
      std::tm date{};
      // timegm() reads the fields as UTC, so the same --date gives the same start on machines in
      // different time zones.
      if (when >> std::get_time(&date, "%Y-%m-%dT%H:%M"))
        o.date = timegm(&date);
      else
        o.problem = "--date needs a day and a time, like 2027-01-04T09:30";
    } else if (word == "--size") {
      const std::string size = value();
      if (std::sscanf(size.c_str(), "%dx%d", &o.width, &o.height) != 2 || o.height < 100 ||
          o.width < o.height || o.width > 8192)
        o.problem = "--size needs a width and a smaller height, like 1366x768";
    } else if (word == "--notch") {
      o.notch = int(std::min(number(value()), 400ull));
    } else if (word == "--home") {
      o.home = value();
    } else if (word == "--resources") {
      o.resources = value();
    } else if (word == "--drive") {
      o.drive = value();
    } else if (word == "--server") {
      o.server = value();
    } else if (word == "--seed") {
      o.seed = number(value());
    } else if (word == "--watch") {
      std::istringstream all(value());
      for (std::string what; std::getline(all, what, ',');) {
        if (what != "fps" && what != "grid" && what != "log" && what != "memory")
          o.problem = "--watch knows fps, grid, log and memory, not \"" + what + '"';
        o.watch.insert(what);
      }
    } else if (word == "--profile") {
      const std::string all = value();
      const auto comma = all.find(',');
      // Without a comma substr() gets npos as its length and returns the whole text. "5,own" gives
      // 5 seconds and the filter "own".
      o.profile = double(number(all.substr(0, comma)));
      if (comma != std::string::npos) o.profiled = all.substr(comma + 1);
      if (o.profile < 1 || o.profile > 30) o.problem = "--profile takes 1 to 30 seconds";
    } else if (word == "--developer") {
      o.developer = true;
    } else if (word == "--edition") {
      o.edition = int(number(value()));
      if (o.edition < 1 || o.edition > 3) o.problem = "--edition is 1, 2 or 3";
    } else if (word == "--start") {
      o.start = value();
      // Takes the words that follow as long as they contain '=' and don't begin with '-'. "--start
      // battle level=3 --seed 7" opens battle with level = 3 and leaves --seed to the outer loop.
      // The first '=' divides, so "a=b=c" gives a the value "b=c".
      for (std::string next;
           i + 1 < count && (next = words[i + 1]).find('=') != std::string::npos && next[0] != '-'; i++)
        o.parameters[next.substr(0, next.find('='))] = next.substr(next.find('=') + 1);
    } else if (word == "--help" || word == "-h") {
      o.wantsHelp = true;
    } else if (word[0] != '-' && word.find("://") != std::string::npos) {
      o.launchUrl = word;
    } else {
      o.problem = "unknown option " + word;
    }
  }
  return o;
}

namespace {

// --- the outside of a real program

struct RealClock : Clock {
  // The steady clock doesn't jump when somebody sets the computer's time. That is why now() counts
  // from here, and only epoch() asks the calendar.
  const std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
  Ms now() override {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
  }
  std::int64_t epoch() override { return std::time(nullptr); }
  // Seconds east of UTC at that moment, not today: a place with summer time gets 3600 more for a
  // date in July than for one in January.
  int zone(std::int64_t epoch) override {
    const std::time_t t = epoch;
    std::tm local{};
    localtime_r(&t, &local);
    return int(local.tm_gmtoff);
  }
};

// run() adds one frame's length before each frame, and `time` stands still in between, however
// long the work takes. The calendar follows in whole seconds: after 100 frames `time` is about
// 1667 ms and epoch() is `began` + 1. zone() is still the machine's own.
struct SteppedClock : RealClock {  // goes on by one frame at a time
  explicit SteppedClock(std::int64_t began) : began(began) {}
  Ms time = 0;
  const std::int64_t began;
  Ms now() override { return time; }
  std::int64_t epoch() override { return began + std::int64_t(time / 1000); }
};

// A line tells when and where it was written: "812.25@../launcher.cpp [28] (start): ".
struct ConsoleLog : Log {
  explicit ConsoleLog(Clock& clock) : clock(clock) {}
  void write(Level level, std::string_view line, std::source_location where) override {
    const char* mark = level == Level::error ? "ERROR: " : level == Level::warning ? "WARNING: " : "";
    if (picture) picture->add(mark + std::string(line));
    if (picture && level != Level::error) return;
    // rfind() gives npos when there is no slash, and npos + 1 is 0, so the whole name remains. The
    // same trick below cuts the scopes off the function's name.
    const std::string_view file = where.file_name(), function = nameIn(where.function_name());
    std::ostringstream text;
    // The usual precision of 6 digits would turn 123456.78 ms into 123457, and longer runs into
    // powers of ten.
    text.precision(14);
    text << std::round(clock.now() * 100) / 100 << "@../" << file.substr(file.rfind('/') + 1) << " ["
         << where.line() << "] (" << function.substr(function.rfind(':') + 1) << "): \t" << mark << line
         << '\n';
    (level == Level::info ? std::cout : std::cerr) << text.str() << std::flush;
  }
  Clock& clock;
  Ref<ScreenLog> picture;  // takes over; only errors are still written here too
};

// While hidden, links and alerts go to the log only: a run without a window must not open a
// browser or wait for somebody to close a box.
struct Desktop : System {
  explicit Desktop(bool hidden, Log& log) : hidden(hidden), log(log) {}
  void openUrl(std::string url) override {
    log.write(Level::info, "Open " + url);
    if (!hidden) SDL_OpenURL(url.c_str());
  }
  void alert(std::string title, std::string text) override {
    log.write(Level::info, "Alert: " + title + ": " + text);
    if (!hidden) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, title.c_str(), text.c_str(), nullptr);
  }
  void keyboard(bool) override {}
  bool hidden;
  Log& log;
};

std::filesystem::path findResources(const std::filesystem::path& given) {
  if (!given.empty()) return given;
  std::error_code error;
  const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
  // Looks in the current folder and upwards, then in the program's folder and upwards; the first
  // one that holds "assets" wins. The root itself isn't tried, since it has no relative part. If a
  // starting folder can't be found out, its path is empty and its search ends at once.
  for (auto folder : {std::filesystem::current_path(error), program.parent_path()})
    for (; folder.has_relative_path(); folder = folder.parent_path())
      if (std::filesystem::exists(folder / "assets", error)) return folder;
  return ".";
}

std::filesystem::path findHome(const std::filesystem::path& given, const std::string& name) {
  if (!given.empty()) return std::filesystem::absolute(given);
  // An empty XDG_DATA_HOME counts as unset. With HOME=/home/ann and the name "game" the result is
  // then /home/ann/.local/share/game.
  if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data)
    return std::filesystem::path(data) / name;
  const char* home = std::getenv("HOME");
  return std::filesystem::path(home ? home : ".") / ".local/share" / name;
}

// Two games that write the same files would undo each other's changes. The lock ends with the process.
class HomeLock {
 public:
  // The folder must exist already, because open() creates the file but no folders. O_CLOEXEC
  // matters for the lock: a program started by the game would otherwise inherit the open file and
  // hold the lock after the game has ended.
  explicit HomeLock(const std::filesystem::path& home)
      : file(open((home / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644)) {}
  ~HomeLock() {
    if (file >= 0) close(file);
  }
  // A copy would close the same descriptor a second time, and with it the lock of the first
  // object.
  HomeLock(const HomeLock&) = delete;
  bool isWritable() const { return file >= 0; }
  // Tries 30 times, 100 ms apart, so it gives up after about 3 seconds. Ask isWritable() first:
  // without a file each try fails and the whole time is lost.
  bool take() const {  // a game that is just ending may take a moment
    for (int tries = 0; tries < 30; tries++) {
      // LOCK_NB makes flock() return at once. Without it the call would block until the other game
      // ends, and the player would never read why nothing happens.
      if (flock(file, LOCK_EX | LOCK_NB) == 0) return true;
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    return false;
  }

 private:
  const int file;
};

std::string deviceId(const std::filesystem::path& home) {  // 32 hex digits, kept for good
  const auto file = home / "device";
  // A file of another length, for example one cut short, counts as missing and is replaced by a
  // new id. The caller holds the home's lock, so two games can't each invent one.
  if (const auto kept = readFile(file); kept && kept->size() == 32) return *kept;
  std::random_device chance;
  const std::string id =
      md5Hex(std::to_string(chance()) + std::to_string(chance()) + std::to_string(std::time(nullptr)));
  writeFile(file, id);
  return id;
}

// The names that the app receives: SDL's own in lower case, except where several keys mean the
// same. Escape and the back key of a phone are both "back", and both Enter keys are "return".
std::string keyName(SDL_Keycode key) {
  switch (key) {
    case SDLK_ESCAPE:
    case SDLK_AC_BACK:
      return "back";
    case SDLK_MENU:
      return "menu";
    case SDLK_KP_ENTER:
      return "return";
    default:
      break;
  }
  std::string name = SDL_GetKeyName(key);
  // The cast is needed because tolower() is undefined for negative values, and the bytes of
  // letters beyond ASCII are negative where char is signed.
  for (char& c : name) c = char(std::tolower(static_cast<unsigned char>(c)));
  return name;
}

void feedFromWindow(App& app, const GlScreen& screen, Grid* grid) {
  for (SDL_Event e; SDL_PollEvent(&e);) {
    // The mouse plays a single finger, hence the number 0 in each event. Window positions become
    // units of the stage here, so the app doesn't see pixels.
    const auto touch = [&](Touch::Phase phase, float x, float y) {
      app.feed({InputEvent::touch, 0, phase, screen.toUnits(x, y), {}});
    };
    switch (e.type) {
      case SDL_QUIT:
        app.feed({InputEvent::quit});
        break;
      case SDL_APP_WILLENTERBACKGROUND:
        app.feed({InputEvent::suspend});
        break;
      case SDL_APP_DIDENTERFOREGROUND:
        app.feed({InputEvent::resume});
        break;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        if (e.button.button == SDL_BUTTON_LEFT)
          touch(e.type == SDL_MOUSEBUTTONDOWN ? Touch::began : Touch::ended, float(e.button.x),
                float(e.button.y));
        break;
      case SDL_MOUSEMOTION:
        if (grid) grid->point(screen.toUnits(float(e.motion.x), float(e.motion.y)));
        // Motion counts as a touch only while the left button is down, because a finger that
        // doesn't touch the screen sends nothing.
        if (e.motion.state & SDL_BUTTON_LMASK) touch(Touch::moved, float(e.motion.x), float(e.motion.y));
        break;
      case SDL_KEYDOWN:
      case SDL_KEYUP:
        // SDL repeats SDL_KEYDOWN while a key is held, and each repeat arrives as another `began`.
        // A key that writes a letter also gives an SDL_TEXTINPUT event, so text should be taken
        // from that one.
        app.feed({InputEvent::key,
                  0,
                  e.type == SDL_KEYDOWN ? Touch::began : Touch::ended,
                  {},
                  keyName(e.key.keysym.sym)});
        break;
      case SDL_TEXTINPUT:
        app.feed({InputEvent::text, 0, Touch::began, {}, e.text.text});
        break;
      default:
        break;
    }
  }
}

// --- the drive file

class Drive {
 public:
  // Without --seed the chances start from 1, so that even then stray does the same in each run.
  Drive(const Options& options, App& app, GlScreen& screen)
      : app(app), screen(screen), pointedAt(options.pointedAt), chance(options.seed.value_or(1)) {
    const auto text = readFile(options.drive);
    if (!text) fail("Can't read " + options.drive.string());
    if (!text) return;
    std::istringstream in(*text);
    int number = 0;
    for (std::string line; std::getline(in, line);) {
      // Counts empty lines and remarks too, so that the number in a message is the one an editor
      // shows.
      number++;
      if (line.ends_with('\r')) line.pop_back();
      const auto start = line.find_first_not_of(" \t");
      if (start == std::string::npos || line[start] == '#') continue;
      steps.push_back({number, line.substr(start)});
    }
  }

  // Called before every frame; does steps until one takes time.
  void step() {
    // While a scene is awaited, `until` is the deadline. When the scene is there and its change is
    // over, `until` = 0 lets the next step begin in this same call. This serves await and also
    // follow with a scene.
    if (!awaited.empty()) {
      if (awaited == app.scenes.name() && !app.scenes.changing())
        awaited.clear(), until = 0;
      else if (app.now() >= until)
        fail("The scene \"" + awaited + "\" doesn't come; this is \"" + app.scenes.name() + '"');
    }
    if (app.now() < until && follows) follow();
    if (app.now() < until && strays) stray();
    // One turn feeds one waiting gesture or does one step. A "tap" thus takes a frame to be read,
    // one for the finger down and one for the finger up, and then the next line follows.
    while (app.now() >= until && at < steps.size() && !hasFailed) {
      follows = strays = false;
      // Gestures go before the next step. When the time of a stray ends in the middle of a drag,
      // the drag still gets its end, and no finger stays on the screen.
      if (!gestures.empty()) {
        app.feed(gestures.front());
        gestures.erase(gestures.begin());
        return;
      }
      const auto& [line, text] = steps[at++];
      if (!act(text)) fail("Line " + std::to_string(line) + " makes no sense: " + text);
      // act() sets this for each step it reads, so the app has a frame to react before the next
      // line.
      if (waits) {
        waits = false;
        return;
      }
    }
    // During a plain wait nothing more happens. follow and stray go on to the lines below, which
    // feed their gestures while the time is still running.
    if ((app.now() < until && !follows && !strays) || hasFailed) return;
    if (!gestures.empty()) {
      app.feed(gestures.front());
      gestures.erase(gestures.begin());
    } else if (at == steps.size() && app.now() >= until) {
      app.quit();
    }
  }

 private:
  // `hasFailed` stops the steps at once, since frames may still come before the app ends. The exit
  // code 1 tells a calling script.
  void fail(std::string why) {
    app.log(why, Level::error);
    hasFailed = true;
    app.quit(1);
  }

  // A pupil looks before he taps: what he is shown must stand still for a moment.
  void follow() {
    constexpr Ms LOOKING = 700;
    const std::optional<Vec> now = pointedAt ? pointedAt(app) : std::nullopt;
    // `shown` keeps the place first seen, so slow drift adds up: two moves of 3 units in one
    // direction make 6, more than 4, and the 700 ms start again. Without a `pointedAt` function
    // there is never a tap.
    if (!now || !shown || std::hypot(now->x - shown->x, now->y - shown->y) > 4) {
      shown = now;
      shownSince = app.now();
    } else if (app.now() - shownSince > LOOKING) {
      app.log("Taps " + std::to_string(int(now->x)) + ' ' + std::to_string(int(now->y)));
      tap(*now);
      // Forgets the place, so that the next tap needs a full look again, even if the lesson still
      // points at the same thing.
      shown.reset();
    }
  }

  // Half of the time it goes for something that can be touched, else anywhere.
  void stray() {
    // Waits until the last gesture has been fed; a second one would otherwise queue up behind it
    // and fall ever further behind.
    if (app.now() < nextStray || !gestures.empty()) return;
    nextStray = app.now() + 300 + 900 * chance.part();
    const auto anywhere = [&] {
      return Vec{float(chance.part()) * app.stage().width, float(chance.part()) * app.stage().height};
    };
    Vec from = anywhere();
    if (const auto things = app.input.touchable(); !things.empty() && chance.whole(0, 1) == 1)
      from = things[std::size_t(chance.whole(0, std::int64_t(things.size()) - 1))];
    // Five times out of six a tap; else a drag of 20 moves, a third of a second at 60 frames.
    if (chance.whole(1, 6) > 1) return tap(from);
    drag(from, anywhere(), 20);
  }

  void touch(Touch::Phase phase, Vec at) { gestures.push_back({InputEvent::touch, 0, phase, at, {}}); }
  void tap(Vec at) { touch(Touch::began, at), touch(Touch::ended, at); }
  // Puts `frames` + 2 events in the queue. The last move already lies on b: from 0 to 100 in 4
  // frames it passes 25, 50, 75 and 100, and then the finger is lifted there.
  void drag(Vec a, Vec b, int frames) {
    touch(Touch::began, a);
    for (int i = 1; i <= frames; i++) touch(Touch::moved, a + (b - a) * (float(i) / float(frames)));
    touch(Touch::ended, b);
  }

  // False means that the line can't be read. A step that is understood but goes wrong, like
  // expect, calls fail() itself and returns true, so that only one message appears.
  bool act(const std::string& text) {
    std::istringstream in(text);
    std::string word, rest;
    in >> word;
    waits = true;
    if (word == "wait") {
      double seconds;
      if (!(in >> seconds)) return false;
      // One millisecond less, because the sum of many frames of 16.67 ms may end a trace below the
      // full second, and the wait would then take one frame more.
      until = app.now() + seconds * 1000 - 1;
    } else if (word == "tap") {
      Vec at;
      if (!(in >> at.x >> at.y)) return false;
      tap(at);
    } else if (word == "drag") {
      Vec a, b;
      double seconds;
      if (!(in >> a.x >> a.y >> b.x >> b.y >> seconds)) return false;
      // One move a frame: 0.5 seconds make 30 moves. At least two remain, even for 0 seconds.
      drag(a, b, std::max(2, int(seconds * 60)));
    } else if (word == "key" || word == "type") {
      // Reads to the end of the line, so that "type Hello there" keeps its inner space.
      std::getline(in >> std::ws, rest);
      if (rest.empty()) return false;
      if (word == "type") {
        gestures.push_back({InputEvent::text, 0, Touch::began, {}, rest});
      } else {
        // The name goes to the app as it is written, so it must be one that keyName() would give,
        // like "back" or "return".
        gestures.push_back({InputEvent::key, 0, Touch::began, {}, rest});
        gestures.push_back({InputEvent::key, 0, Touch::ended, {}, rest});
      }
    } else if (word == "shot") {
      std::getline(in >> std::ws, rest);
      if (rest.empty()) return false;
      screen.shoot(rest);
    } else if (word == "expect") {
      in >> rest;
      // Compares at once and doesn't wait for a change of scenes; await does that.
      if (rest != app.scenes.name())
        fail("Expected the scene \"" + rest + "\", but this is \"" + app.scenes.name() + '"');
    } else if (word == "await") {
      double seconds;
      if (!(in >> awaited >> seconds)) return false;
      until = app.now() + seconds * 1000;
    } else if (word == "follow") {
      std::getline(in >> std::ws, rest);
      std::istringstream last(rest);
      double seconds;
      // "follow 20" is read as a number. In "follow Map 60" that fails, and clear() is needed
      // before the stream can be read again, now as scene and seconds. With a scene, running out
      // of time is a failure; without one the next step follows.
      if (!(last >> seconds) && (last.clear(), !(last >> awaited >> seconds))) return false;
      until = app.now() + seconds * 1000;
      follows = true;
    } else if (word == "stray") {
      double seconds;
      if (!(in >> seconds)) return false;
      until = app.now() + seconds * 1000;
      strays = true;
    } else if (word == "quit") {
      app.quit();
    } else {
      return false;
    }
    return true;
  }

  App& app;
  GlScreen& screen;
  std::vector<std::pair<int, std::string>> steps;
  std::size_t at = 0;
  std::vector<InputEvent> gestures;  // one a frame
  Ms until = 0;
  std::string awaited;  // a scene
  std::function<std::optional<Vec>(App&)> pointedAt;
  std::optional<Vec> shown;  // by a lesson
  Ms shownSince = 0;
  Random chance;  // of its own: the game's chances stay as they are
  Ms nextStray = 0;
  bool waits = false, follows = false, strays = false, hasFailed = false;
};

}

// Returns 0 after help, 2 for wrong options, 1 if the game can't start, and otherwise the exit
// code that the app was given.
int run(const Options& options, std::function<void(App&)> build) {
  if (options.wantsHelp || !options.problem.empty()) {
    if (!options.problem.empty()) std::cerr << options.problem << "\n";
    (options.wantsHelp ? std::cout : std::cerr) << Options::help();
    return options.wantsHelp ? 0 : 2;
  }
  // Pictures are unpacked in large pieces of memory.
  // Left to itself the allocator keeps them for later instead of giving them back.
  mallopt(M_MMAP_THRESHOLD, 256 << 10);
  RealClock real;
  // A date of 0 stands for "not given" and becomes the present time.
  SteppedClock stepped(options.date ? options.date : std::time(nullptr));
  Clock& clock = options.headless ? static_cast<Clock&>(stepped) : real;
  ConsoleLog log(clock);
  const auto refuse = [&options](const std::string& why) {
    std::cerr << why << '\n';
    if (!options.headless)  // whoever started it by its icon sees no terminal
      SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, options.name.c_str(), why.c_str(), nullptr);
    return 1;
  };
  const auto resources = findResources(options.resources), home = findHome(options.home, options.name);
  Folders folders{resources, home / "documents", home / "caches", home / "temporary"};
  std::error_code error;
  // Creating documents also creates `home` above it, which the lock file needs.
  for (const auto& folder : {folders.documents, folders.caches, folders.temporary}) {
    std::filesystem::create_directories(folder, error);
    if (error) return refuse("Can't write to " + home.string() + ": " + error.message());
  }
  const HomeLock lock(home);
  if (!lock.isWritable()) return refuse("Can't write to " + home.string());
  if (!lock.take())
    return refuse("The game is already running with the files in " + home.string() +
                  ". Give another one a folder of its own: --home DIR");

  noteCrashes(folders.documents / "crash.txt", options.version);

  Device device;
  device.platform = SDL_GetPlatform();
  device.model = "desktop";
  device.id = deviceId(home);
  device.version = options.version;
  device.simulator = true;
  device.launchUrl = options.launchUrl;
  if (utsname machine; uname(&machine) == 0) {
    device.system = machine.release;
    device.architecture = machine.machine;
  }
  // "de_DE.UTF-8" gives the language "de" and the country "DE". Values like "C" or "POSIX" don't
  // have this form and leave the device's defaults.
  if (const char* language = std::getenv("LANG");
      language && std::string_view(language).size() >= 5 && language[2] == '_') {
    device.language = std::string(language, 2);
    device.country = std::string(language + 3, 2);
  }
  if (options.prepare) options.prepare(folders, device);

  std::unique_ptr<GlScreen> screen;
  try {
    Window window{.hidden = options.headless, .notch = options.notch, .title = options.name};
    // A width of 0 means that --size wasn't given, and the window keeps its own default.
    if (options.width) window.width = options.width, window.height = options.height;
    screen = std::make_unique<GlScreen>(window, log);
  } catch (const std::exception& e) {
    return refuse(std::string("There is no picture: ") + e.what() +
                  (options.headless ? "" : ". Without a display use --headless."));
  }
  const auto http = makeHttp();
  const auto sockets = makeSockets();
  const auto speaker = options.headless ? std::unique_ptr<Speaker>(std::make_unique<SilentSpeaker>(resources))
                                        : makeSpeaker(resources, log);
  SimulatedStore store(home / "store.json");
  Desktop desktop(options.headless, log);
  Phone phone;
  std::random_device chance;
  // random_device gives 32 bits at a time, so two draws fill the seed.
  const std::uint64_t seed = options.seed.value_or(std::uint64_t(chance()) << 32 | chance());

  // Locals are destroyed in reverse order, so the app goes before the clock, the log, the screen
  // and the other things it was handed. Whatever is passed in here must be declared above.
  App app({clock, log, *http, *sockets, desktop, *screen, *speaker, store, phone, folders, device, seed});
  Ref<Grid> grid;
  if (options.watch.contains("log")) log.picture = app.stage().add<ScreenLog>();
  if (options.watch.contains("fps")) app.stage().add<FrameMeter>();
  if (options.watch.contains("grid")) grid = app.stage().add<Grid>();
  if (options.watch.contains("memory")) watchMemory(app.stage());
  std::unique_ptr<Profiler> profiler;
  if (options.profile > 0) profiler = std::make_unique<Profiler>(app, options.profile, options.profiled);
  try {
    build(app);
  } catch (const std::exception& e) {
    return refuse(std::string("The game can't start: ") + e.what());
  }
  std::unique_ptr<Drive> drive;
  if (!options.drive.empty()) drive = std::make_unique<Drive>(options, app, *screen);

  constexpr Ms FRAME = 1000.0 / 60;
  const auto sleep = [](Ms time) {
    std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(time));
  };
  for (Ms begun = real.now();; begun = real.now()) {
    if (options.headless) {
      // Time moves before the drive and the frame, so both see the same moment.
      stepped.time += FRAME;
      app.archives.settle();
    } else {
      feedFromWindow(app, *screen, grid.get());
    }
    if (drive) drive->step();
    if (!app.frame()) break;
    // Not every display holds us to 60 frames a second. Without a window the clock runs free, but while
    // somebody outside is to answer it isn't faster than the wall's.
    const Ms rest = (FRAME - 2) / options.speed - (real.now() - begun);
    // At speed 1 a pass may take 14.67 ms, 2 less than a frame, so that a display that sets the
    // pace itself isn't missed by a long sleep. At speed 10 it is about 1.47 ms. A pass that took
    // longer doesn't sleep at all.
    if (rest <= 0) continue;
    // Without a window and with neither an open socket nor a pending request, no branch applies
    // and the next frame begins at once.
    if (!options.headless || sockets->open())
      sleep(rest);
    else if (app.http.pending())
      waitForAnswer(*http, rest);
  }
  const int code = app.internals().exitCode;
#ifndef GAME_SANITIZE  // that build looks for leaks at the end
  // The player shall not wait for pictures that are still being decoded. With the screen and a hundred
  // libraries the system takes them back faster than we could.
  drive.reset();
  // The profiler was built on the app, so it ends before the app is closed.
  profiler.reset();
  app.internals().close();
  app.archives.settle();
  // _Exit() runs no destructors and flushes no streams, so whatever is still buffered must be
  // written here.
  std::cout.flush();
  std::fflush(nullptr);
  std::_Exit(code);
#endif
  // Reached only if GAME_SANITIZE is defined. Then the destructors run as usual, the drive and the
  // profiler before the app.
  return code;
}

}
