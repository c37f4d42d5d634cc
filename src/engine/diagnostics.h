// Helpers for whoever looks into a running game. The command line switches them on (driver.h).
#pragma once
#include <deque>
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

// Frames a second: now, on average over ten seconds, and at worst.
class FrameMeter : public Group {
 public:
  explicit FrameMeter(Parent);

 private:
  void count(Ms elapsed);
  Text *label, *current, *average, *least;
  std::deque<double> last;  // rates of the last second's frames
  double sum = 0, lowest = 60;
  int rates = 0;
  Ms period = 0;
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

}
