// The game's clock, which stands still while a battle is paused or the game is suspended.
#pragma once
#include <cstdint>

#include "engine/owner.h"
#include "engine/ports.h"

namespace core {

// Sent on the bus every 60, 30, 20 and 1 seconds of game time. Tickers that are due together are
// sent in this order.
struct MinuteTicker {};
struct HalfMinuteTicker {};
struct OneThirdMinuteTicker {};
struct SecondTicker {};

// A long frame only sends the tickers of its last second. So to measure time, read `time()` instead of
// counting tickers.
class GameClock {
 public:
  GameClock(engine::Bus&, engine::Clock&);

  std::int64_t time() const { return std::int64_t(seconds); }  // whole seconds
  // Length of the last frame in sixtieths of a second; 0 while the clock stands still.
  double frameLength() const { return frame; }
  bool isRunning() const { return runs; }

  // With `isDelayed`, the clock starts or stops after 500 ms. A call of start() or stop() before that
  // replaces the delayed one.
  void start(bool isDelayed = false);
  void stop(bool isDelayed = false);
  void resume() { last = clock.now(); }  // call it after a suspension, to leave out that time
  void step();                           // call it once a frame

 private:
  engine::Bus& bus;
  engine::Clock& clock;
  engine::Ms last;
  double seconds = 0, frame = 0;
  engine::Ms switchAt = -1;  // when a delayed start or stop takes effect
  bool runs = true, switchTo = true;
  std::int64_t ticked = 0;
};

}
