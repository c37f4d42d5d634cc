#include "kit/countdown.h"

#include <algorithm>

namespace kit {

using namespace engine;

std::string daysText(const core::Texts& texts, std::int64_t days) {
  // Russian plural forms depend on the last digit: 21 is like 1 and 22 like 2, but 11 to 14 are exceptions.
  const std::int64_t last = texts.language == "ru" && (days < 10 || days % 100 / 10 != 1) ? days % 10 : days;
  return std::to_string(days) + ' ' +
         texts[last == 1                ? "days_1"
               : last >= 2 && last <= 4 ? "days_2"
                                        : "days_3"];
}

std::string timeText(const core::Texts& texts, std::int64_t seconds) {
  using core::DAY;
  seconds = std::max<std::int64_t>(seconds, 0);
  if (seconds > DAY) return daysText(texts, seconds / DAY);
  return core::formatTime(seconds > core::HOUR ? seconds / 60 : seconds, ":").text;
}

std::string exactTimeText(const core::Texts& texts, std::int64_t seconds) {
  using core::DAY;
  return seconds >= 2 * DAY ? daysText(texts, seconds / DAY) : core::formatTime(seconds, ":", true).text;
}

void Countdown::start(std::int64_t seconds, std::function<void(std::int64_t)> tick,
                      std::function<void()> done) {
  stop();
  if (seconds <= 0) return;
  if (tick) tick(seconds);
  engine::Clock& clock = owner.app().ports().clock;
  task = owner.every(
      1000,
      [this, &clock, begun = clock.epoch(), seconds, tick, done](int n) {
        // `slept`: seconds that every() didn't count, because the device slept or the game was suspended.
        const std::int64_t slept = clock.epoch() - begun - n;
        const std::int64_t left = std::max<std::int64_t>(seconds - n - (slept > 1 ? slept : 0), 0);
        if (left == 0) stop();
        if (tick) tick(left);
        if (left == 0 && done) done();
      },
      int(seconds));
}

CountdownPlate::CountdownPlate(Parent parent, Context& context, std::function<void()> done,
                               std::int64_t redBelow, LongTimes longTimes)
    : Group(parent),
      redBelow(redBelow),
      context(context),
      done(std::move(done)),
      longTimes(longTimes),
      countdown(*this) {
  green = &add<Picture>("basescene/timer-green");
  red = &add<Picture>("basescene/timer-red");
  red->visible = false;
  label = &add<Label>("00:00", TextStyle{.size = 25});
  label->y = -2;
  label->fit(104);
}

void CountdownPlate::start(std::int64_t seconds) {
  if (seconds > 0) countdown.start(seconds, [this](std::int64_t left) { show(left); }, done);
}
void CountdownPlate::stop() { countdown.stop(); }

void CountdownPlate::show(std::int64_t left) {
  red->visible = left <= redBelow;
  green->visible = !red->visible;
  label->setText(longTimes == inHours ? core::formatTime(left, ":", true).text
                                      : exactTimeText(context.texts, left));
}

}
