// Diagnostic overlays and measurements for engineers. The option --watch switches most of them on.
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

// The log on the left half of the screen, for a device without a console. Taps go through it to
// the game, drags scroll it.
class ScreenLog : public ListView {
 public:
  explicit ScreenLog(Parent);
  void add(std::string message);

 private:
  std::vector<std::string> messages;
};

// One line at the top of the screen with frame rates and the used memory. A tap hides the line, another tap
// on the same place shows it again.
class FrameMeter : public Group {
 public:
  explicit FrameMeter(Parent);

 private:
  void count(Ms elapsed);
  void weigh();
  Text *label, *current, *average, *least, *second, *textures, *program;
  std::deque<double> last;  // rates of the last 60 frames
  double sum = 0, lowest = 60;
  int rates = 0;
  Ms period = 0;
  struct {
    Ms time = 0, longest = 0;
    int frames = 0;
  } running;  // counts frames until one second is over
};

// A grid over the screen with coordinates, and the position of the mouse. It helps
// with layouts and UI scripts.
class Grid : public Group {
 public:
  explicit Grid(Parent, Vec step = {50, 50}, Colour = rgb(0x808080));
  void point(Vec mouse);

 private:
  Group* pointer;
  Text* place;
};

// Each second, logs the memory of the program and of the textures, if one of the two has changed.
Task watchMemory(Owner&);

// Adds up the time of named sections of code. After more than `rounds` calls of round(), it prints
// the sums once and stops measuring.
class Stopwatch {
 public:
  explicit Stopwatch(std::function<void(const std::string&)> print, int rounds = 100);
  void start(std::string_view name);
  void end(std::string_view name);
  void round();

 private:
  // Real time, because the game's clock stands still within a frame if the game runs without a window.
  using Moment = std::chrono::steady_clock::time_point;
  struct Stretch {
    std::optional<Moment> since;  // start of the running measurement
    Ms total = 0;
    int count = 0;
  };
  std::function<void(const std::string&)> print;
  const int wanted;
  int rounds = 0;
  std::map<std::string, Stretch, std::less<>> stretches;
};

}
