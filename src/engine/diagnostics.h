// Helpers for whoever looks into a running game. The command line switches them on (main_loop.h).
#pragma once
#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/widgets.h"

namespace engine {

// The log on the left half of the picture, for a device without a console. A tap goes through it to the game,
// a drag scrolls it.
class ScreenLog : public ListView {
 public:
  explicit ScreenLog(Parent);
  void add(std::string message);

 private:
  std::vector<std::string> messages;
};

// Frames a second: now, on average over ten seconds, and at worst; how many the last second had, and the rate
// of its slowest one; the memory of textures and program. A tap hides it, another one on the same place
// brings it back.
class FrameMeter : public Group {
 public:
  explicit FrameMeter(Parent);

 private:
  void count(Ms elapsed);
  void weigh();
  Text *label, *current, *average, *least, *second, *textures, *program;
  std::deque<double> last;  // rates of the last second's frames
  double sum = 0, lowest = 60;
  int rates = 0;
  Ms period = 0;
  struct {
    Ms time = 0, longest = 0;
    int frames = 0;
  } running;  // second
};

// Lines over the picture with their coordinates, and the place of the mouse: for layouts and drive files.
class Grid : public Group {
 public:
  explicit Grid(Parent, Vec step = {50, 50}, Colour = rgb(0x808080));
  void point(Vec mouse);

 private:
  Group* pointer;
  Text* place;
};

// Logs the memory in use and that of the pictures, every second in which one of them has changed.
Task watchMemory(Owner&);

// Adds up how long named stretches of work take. After so many rounds it prints the sums, once, and rests.
class Stopwatch {
 public:
  explicit Stopwatch(std::function<void(const std::string&)> print, int rounds = 100);
  void start(std::string_view name);
  void end(std::string_view name);
  void round();  // one more is over

 private:
  // Of the machine: the game's clock stands within a frame.
  using Moment = std::chrono::steady_clock::time_point;
  struct Stretch {
    std::optional<Moment> since;  // while it runs
    Ms total = 0;
    int count = 0;
  };
  std::function<void(const std::string&)> print;
  const int wanted;
  int rounds = 0;
  std::map<std::string, Stretch, std::less<>> stretches;
};

}
