// The desktop as a platform: clocks, the log on the terminal, the folders, the id and language of the device,
// and the events of the window.
#pragma once
#include <chrono>
#include <filesystem>
#include <string>

#include "engine/app.h"
#include "engine/diagnostics.h"
#include "engine/gl_screen.h"

namespace engine {

struct RealClock : Clock {
  Ms now() override;
  std::int64_t epoch() override;
  int zone(std::int64_t epoch) override;

 private:
  const std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
};

struct SteppedClock : RealClock {  // for runs without a window: each frame advances it by 1/60 s
  explicit SteppedClock(std::int64_t began) : began(began) {}
  Ms now() override { return time; }
  std::int64_t epoch() override { return began + std::int64_t(time / 1000); }
  Ms time = 0;

 private:
  const std::int64_t began;
};

// A line begins with the time in ms and the place in the code: "812.25@../launcher.cpp [28] (start): ".
struct ConsoleLog : Log {
  explicit ConsoleLog(Clock& clock) : clock(clock) {}
  void write(Level, std::string_view line, std::source_location) override;
  Ref<ScreenLog> picture;  // if set, shows the messages instead of the terminal; errors go to both

 private:
  Clock& clock;
};

struct Desktop : System {
  Desktop(bool isHidden, Log& log) : isHidden(isHidden), log(log) {}
  void openUrl(std::string) override;
  void alert(std::string title, std::string text) override;
  void keyboard(bool) override {}

 private:
  const bool isHidden;
  Log& log;
};

// If `fromOption` is empty, searches for the folder that contains assets/ and data/.
std::filesystem::path findResources(const std::filesystem::path& fromOption);
std::filesystem::path findHome(const std::filesystem::path& fromOption, const std::string& name);
Device deviceOf(const std::filesystem::path& home);

// A lock on the folder `home`, so that two running copies of the game don't write the same files. The system
// releases the lock when the process ends, also after a crash.
class HomeLock {
 public:
  explicit HomeLock(const std::filesystem::path& home);
  ~HomeLock();
  HomeLock(const HomeLock&) = delete;
  bool isWritable() const { return file >= 0; }
  bool take() const;  // waits up to 3 s if another copy of the game runs; false: it still runs

 private:
  const int file;
};

// Passes on the events of the window since the last frame. The mouse is a finger, its wheel scrolls, and
// Escape is the back key of a phone.
void feedFromWindow(App&, const GlScreen&, Grid*);

}
