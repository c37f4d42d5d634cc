// Countdowns and their texts.
#pragma once
#include "kit/context.h"
#include "kit/text.h"

namespace kit {

std::string daysText(const core::Texts&, std::int64_t days);  // "1 day", "5 days"
// More than a day: "2 days". More than an hour: hours and minutes, "05:30". Else minutes and seconds, "45:20".
std::string timeText(const core::Texts&, std::int64_t seconds);
std::string exactTimeText(const core::Texts&, std::int64_t seconds);  // "2 days", below two days "47:05:30"

// start() calls `tick` with the full time, then each second with the seconds left. After tick(0) it calls
// `done`. The countdown stops when its owner is removed.
class Countdown {
 public:
  explicit Countdown(engine::Owner& owner) : owner(owner) {}
  // 0 seconds or less: only stops a running countdown.
  void start(std::int64_t seconds, std::function<void(std::int64_t left)> tick,
             std::function<void()> done = {});
  void stop() { task.cancel(); }
  bool running() const { return task.active(); }

 private:
  engine::Owner& owner;
  engine::Task task;
};

// A plate that shows the time left. It is green, and turns red when `redBelow` seconds are left.
class CountdownPlate : public Group {
 public:
  enum LongTimes { inDays, inHours };  // whether times of two days and more are shown in days or in hours
  CountdownPlate(Parent, Context&, std::function<void()> done = {}, std::int64_t redBelow = 60,
                 LongTimes = inDays);
  void start(std::int64_t seconds);  // 0 or less: does nothing
  void stop();                       // the plate still shows the time that was left
  std::int64_t redBelow;

 private:
  void show(std::int64_t left);
  Context& context;
  std::function<void()> done;
  const LongTimes longTimes;
  Countdown countdown;
  engine::Picture *green, *red;
  Label* label;
};

}
