#pragma once
#include <cstdint>

#include "engine/owner.h"
#include "engine/ports.h"

namespace core {

// Sent on the game's bus when game time reaches a new whole second, in this order.
struct MinuteTicker {};
struct HalfMinuteTicker {};
struct OneThirdMinuteTicker {};
struct SecondTicker {};

// Game time: stands still while a battle is paused or the game sleeps. A long frame raises the tickers of its
// last second only, so whoever counts seconds reads `time` and never counts tickers.
class GameClock {
 public:
  GameClock(engine::Bus&, engine::Clock&);

  std::int64_t time() const { return std::int64_t(seconds); }  // whole seconds
  double dt() const { return frame; }  // last frame in sixtieths of a second; 0 while stopped
  bool running() const { return runs; }

  // A delayed call acts 500 ms later, unless another follows it.
  void timeStart(bool isDelayed = false);
  void timeStop(bool isDelayed = false);
  void timeResume() { last = clock.now(); }  // back from sleep
  void step();                               // once a frame

 private:
  engine::Bus& bus;
  engine::Clock& clock;
  engine::Ms last;
  double seconds = 0, frame = 0;
  engine::Ms switchAt = -1;  // a delayed call waits until then
  bool runs = true, switchTo = true;
  std::int64_t ticked = 0;
};

}
