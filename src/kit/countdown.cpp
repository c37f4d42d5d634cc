#include "kit/countdown.h"

namespace kit {

using namespace engine;

void Countdown::start(std::int64_t seconds, std::function<void(std::int64_t)> tick,
                      std::function<void()> done) {
  stop();
  if (seconds <= 0) return;
  if (tick) tick(seconds);
  task = owner.every(
      1000,
      [seconds, tick, done](int n) {
        if (tick) tick(seconds - n);
        if (n == seconds && done) done();
      },
      int(seconds));
}

Timer::Timer(Parent parent, Context&, std::function<void()> complete)
    : Group(parent), complete(std::move(complete)), countdown(*this) {
  green = &add<Picture>("basescene/timer-green");
  red = &add<Picture>("basescene/timer-red");
  red->visible = false;
  label = &add<TextShadow>("00:00", TextStyle{.size = 25});
  label->y = -2;
  label->fit(104);
}

void Timer::start(std::int64_t seconds) {
  if (seconds > 0)
    countdown.start(
        seconds, [this](std::int64_t left) { show(left); }, complete);
}
void Timer::stop() { countdown.stop(); }

void Timer::show(std::int64_t left) {
  red->visible = left <= 60;
  green->visible = !red->visible;
  label->setText(core::formatTime(left, ":", true).text);
}

}
