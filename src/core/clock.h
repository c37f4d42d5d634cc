#pragma once
#include <cstdint>
#include <functional>

namespace core {

// Game time: stands still while a battle is paused or the game sleeps. A long frame raises the tickers of its
// last second only, so whoever counts seconds reads `time` and never counts tickers.
class GameClock {
 public:
  // Raised when game time reaches a new whole second, in this order. The app sends them on as the events
  // below.
  enum class Ticker { minute, halfMinute, oneThirdMinute, second };

  explicit GameClock(double now, std::function<void(Ticker)> raise);

  std::int64_t time() const { return std::int64_t(seconds); }  // whole seconds
  double timeFloat() const { return seconds; }
  double dt() const { return frame; }  // last frame in sixtieths of a second; 0 while stopped
  bool running() const { return runs; }

  // `now`: milliseconds since the start of the program. A delayed call acts 500 ms later, unless another
  // follows it.
  void timeStart(double now, bool isDelayed = false);
  void timeStop(double now, bool isDelayed = false);
  void timeResume(double now) { last = now; }  // back from sleep
  void step(double now);                       // once a frame

 private:
  std::function<void(Ticker)> raise;
  double last, seconds = 0, frame = 0;
  double switchAt = -1;  // a delayed call waits until then
  bool runs = true, switchTo = true;
  std::int64_t ticked = 0;
};

struct MinuteTicker {};
struct HalfMinuteTicker {};
struct OneThirdMinuteTicker {};
struct SecondTicker {};

}
