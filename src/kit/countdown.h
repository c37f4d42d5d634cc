// Time that runs out.
#pragma once
#include "kit/context.h"
#include "kit/text.h"

namespace kit {

std::string dayCount(const core::Texts&, std::int64_t days);     // "1 day", "5 days"
std::string timeLeft(const core::Texts&, std::int64_t seconds);  // "2 days", "05:30", below an hour "45:20"
std::string fullTime(const core::Texts&, std::int64_t seconds);  // "2 days", below two days "47:05:30"

// Tells the full time at once, then the seconds left once a second; calls `done` on the last tick, after
// `tick(0)`. Runs on its owner and ends with it.
class Countdown {
 public:
  explicit Countdown(engine::Owner& owner) : owner(owner) {}
  // 0 or less: only stops a running one.
  void start(std::int64_t seconds, std::function<void(std::int64_t left)> tick,
             std::function<void()> done = {});
  void stop() { task.cancel(); }
  bool running() const { return task.active(); }

 private:
  engine::Owner& owner;
  engine::Task task;
};

// A plate with hours, minutes and seconds; green, and red when only so many seconds are left.
class Timer : public Group {
 public:
  enum Long { inDays, inHours };  // how two days and more are told
  Timer(Parent, Context&, std::function<void()> complete = {}, std::int64_t red = 60, Long = inDays);
  void start(std::int64_t seconds);  // 0 or less: nothing
  void stop();                       // the last time stays on the plate
  std::int64_t redBelow;

 private:
  void show(std::int64_t left);
  Context& context;
  std::function<void()> complete;
  const Long manner;
  Countdown countdown;
  engine::Picture *green, *red;
  TextShadow* label;
};

}
