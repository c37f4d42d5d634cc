#include "core/clock.h"

#include <cmath>

namespace core {

GameClock::GameClock(double now, std::function<void(Ticker)> raise) : raise(std::move(raise)), last(now) {}

void GameClock::timeStart(double now, bool isDelayed) {
  switchTo = true;
  switchAt = isDelayed ? now + 500 : -1;
  if (isDelayed) return;
  last = now;
  runs = true;
}

void GameClock::timeStop(double now, bool isDelayed) {
  switchTo = false;
  switchAt = isDelayed ? now + 500 : -1;
  if (!isDelayed) runs = false;
}

void GameClock::step(double now) {
  if (switchAt >= 0 && now >= switchAt) {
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
  if (second % 60 == 0) raise(Ticker::minute);
  if (second % 30 == 0) raise(Ticker::halfMinute);
  if (second % 20 == 0) raise(Ticker::oneThirdMinute);
  raise(Ticker::second);
}

}
