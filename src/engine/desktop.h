// What a desktop is to the game: clocks, the log on the terminal, the folders where files lie, the machine's name and
// language, and the events of a window. Only the driver needs it.
#pragma once
#include <chrono>
#include <filesystem>
#include <string>

#include "engine/app.h"
#include "engine/devices.h"
#include "engine/diagnostics.h"

namespace engine {

struct RealClock : Clock {
  Ms now() override;
  std::int64_t epoch() override;
  int zone(std::int64_t epoch) override;

 private:
  const std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
};

struct SteppedClock : RealClock {  // goes on by one frame at a time
  explicit SteppedClock(std::int64_t began) : began(began) {}
  Ms now() override { return time; }
  std::int64_t epoch() override { return began + std::int64_t(time / 1000); }
  Ms time = 0;

 private:
  const std::int64_t began;
};

// A line tells when and where it was written: "812.25@../launcher.cpp [28] (start): ".
struct ConsoleLog : Log {
  explicit ConsoleLog(Clock& clock) : clock(clock) {}
  void write(Level, std::string_view line, std::source_location) override;
  Ref<ScreenLog> picture;  // takes over; only errors are still written to the terminal, too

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

// The folder with assets/ and data/: the program's own comes first.
std::filesystem::path findResources(const std::filesystem::path& given);
std::filesystem::path findHome(const std::filesystem::path& given, const std::string& name);
Device deviceOf(const std::filesystem::path& home);

// Two games that write the same files would undo each other's changes. The lock ends with the process.
class HomeLock {
 public:
  explicit HomeLock(const std::filesystem::path& home);
  ~HomeLock();
  HomeLock(const HomeLock&) = delete;
  bool isWritable() const { return file >= 0; }
  bool take() const;  // a game that is just ending may take a moment

 private:
  const int file;
};

// Hands on what happened to the window since the last frame. The mouse is a finger, its wheel scrolls, Escape is a
// phone's back key, and a window that was put away tells the game so.
void feedFromWindow(App&, const GlScreen&, Grid*);

}
