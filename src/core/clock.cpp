/*
 * Turns real time into game time. While the clock runs, step() adds the time since `last` and then
 * sends the tickers that are due at the second reached; a delayed start() or stop() waits in
 * `switchAt` until step() carries it out.
 */
#include "core/clock.h"

namespace core {

GameClock::GameClock(engine::Bus& bus, engine::Clock& clock) : bus(bus), clock(clock), last(clock.now()) {}

void GameClock::start(bool isDelayed) {
  switchTo = true;
  switchAt = isDelayed ? clock.now() + 500 : -1;
  if (isDelayed) return;
  last = clock.now();
  runs = true;
}

void GameClock::stop(bool isDelayed) {
  switchTo = false;
  switchAt = isDelayed ? clock.now() + 500 : -1;
  if (!isDelayed) runs = false;
}

void GameClock::step() {
  const engine::Ms now = clock.now();
  if (switchAt >= 0 && now >= switchAt) {
    // Count from the moment of the switch, not from the frame that notices it.
    if (switchTo && !runs) last = switchAt;
    runs = switchTo;
    switchAt = -1;
  }
  frame = 0;
  if (!runs) return;
  frame = (now - last) * 60 / 1000;
  seconds += (now - last) / 1000;
  last = now;
  if (time() == ticked) return;
  const std::int64_t second = ticked = time();
  if (second % 60 == 0) bus.send(MinuteTicker{});
  if (second % 30 == 0) bus.send(HalfMinuteTicker{});
  if (second % 20 == 0) bus.send(OneThirdMinuteTicker{});
  bus.send(SecondTicker{});
}

}
