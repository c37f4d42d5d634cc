/*
 * Creates timers, tweens, frame listeners and bus listeners, and ties each to the Owner that ends
 * it. A new task is linked into its owner's list by attach() and handed to the main loop or a bus,
 * which calls it later. TaskState::end() is the one way out: it unlinks the task, ends its
 * companion and drops what it holds. A dead owner takes no more tasks, and the methods then return
 * an empty Task.
 */
#include "engine/owner.h"

#include <unordered_map>

#include "engine/app_internals.h"

namespace engine {

// The new task becomes the head of the list, so endAll(), which takes the head each time, ends the
// newest task first.
void TaskState::attach(Owner& to) {
  owner = &to;
  after = to.works;
  if (after) after->before = this;
  to.works = this;
}

// The links and the owner are cleared before the companion is ended. Two tasks that end each other
// therefore stop at the first line on the way back. A task that is just running isn't released
// here, as that would destroy the function being executed.
void TaskState::end() {
  if (!owner) return;
  (before ? before->after : owner->works) = after;
  if (after) after->before = before;
  owner = nullptr;
  before = after = nullptr;
  if (auto other = std::move(companion)) other->end();
  if (!running) release();
}

void Task::cancel() {
  if (work) work->end();
}
bool Task::active() const { return work && work->active(); }

Owner::Owner(App& app) : game(&app) {}
Owner::~Owner() { die(); }

void Owner::endAll() {
  while (works) works->end();
}

// The order matters: with `dead` set and the token gone, code that runs while the tasks end finds
// its Refs empty and can't add new tasks, so endAll() comes to an end.
void Owner::die() {
  dead = true;
  token.reset();
  endAll();
}

const std::shared_ptr<void>& Owner::life() const {
  if (!token && !dead) token = std::make_shared<char>();
  return token;
}

Bus& Owner::bus() const { return game->bus; }

void Owner::own(Task task) {
  // The Tether is a task of this owner. When the Tether or `task` ends, the other one ends, too.
  struct Tether : TaskState {
    std::shared_ptr<TaskState> target;
    void release() override {
      if (auto t = std::move(target)) t->end();
    }
  };
  if (!task.active()) return;
  if (dead) return task.cancel();
  auto tether = std::make_shared<Tether>();
  tether->target = task.work;
  // A task may be owned several times. The new tether takes over the older companion, so ending
  // any link ends the whole chain. The task and its tether hold each other until end() moves both
  // pointers out.
  tether->companion = std::move(task.work->companion);
  tether->attach(*this);
  task.work->companion = std::move(tether);
}

Task Owner::after(Ms delay, std::function<void()> call) {
  if (dead) return {};
  auto& loop = game->internals();
  auto timer = std::make_shared<Timer>();
  timer->once = std::move(call);
  timer->start = game->now() + std::max(delay, 0.0);
  timer->frame = loop.frame;
  timer->attach(*this);
  loop.push(timer->start, loop.order++, timer);
  return Task(timer);
}

Task Owner::every(Ms period, std::function<void(int)> call, int times) {
  if (dead) return {};
  auto& loop = game->internals();
  auto timer = std::make_shared<Timer>();
  timer->each = std::move(call);
  // The start is now, not the first firing: with a period of 100, firing 3 is due at start + 300.
  // Negative values of `period` and `times` count as 0.
  timer->start = game->now();
  timer->period = std::max(period, 0.0);
  timer->times = std::max(times, 0);
  timer->frame = loop.frame;
  timer->attach(*this);
  loop.push(timer->start + timer->period, loop.order++, timer);
  return Task(timer);
}

Task Owner::eachFrame(std::function<void(Ms)> call) {
  if (dead) return {};
  auto& loop = game->internals();
  auto listener = std::make_shared<FrameListener>();
  listener->call = std::move(call);
  listener->frame = loop.frame;
  listener->attach(*this);
  loop.listeners.add(listener);
  return Task(listener);
}

Task Owner::animate(Timing timing, std::function<void(float)> step, std::function<void()> done) {
  if (dead) return {};
  auto& loop = game->internals();
  auto tween = std::make_shared<Tween>();
  tween->step = std::move(step);
  tween->done = std::move(done);
  tween->start = game->now() + timing.delay;
  tween->time = timing.time;
  tween->ease = timing.ease;
  tween->frame = loop.frame;
  tween->order = loop.order++;
  tween->attach(*this);
  loop.tweens.push_back(tween);
  return Task(tween);
}

struct BusListener : TaskState {
  void release() override { hear = nullptr; }
  std::function<void(const void*)> hear;
};
struct Bus::Inner {
  std::unordered_map<const void*, Listeners<BusListener>> byType;
};

Bus::Bus() : inner(std::make_unique<Inner>()) {}
Bus::~Bus() {
  for (auto& [type, listeners] : inner->byType) listeners.endAll();
}

void Bus::deliver(const void* type, const void* event) {
  auto found = inner->byType.find(type);
  if (found == inner->byType.end()) return;
  found->second.each([&](BusListener& l) { l.owner->app().internals().guard([&] { l.hear(event); }); });
}

Task Owner::hearOn(Bus& bus, const void* type, std::function<void(const void*)> hear) {
  if (dead) return {};
  auto listener = std::make_shared<BusListener>();
  listener->hear = std::move(hear);
  listener->attach(*this);
  bus.inner->byType[type].add(listener);
  return Task(listener);
}

}
