// TaskState is the base class of timers, tweens, listeners and requests. A Task is a handle to one of them.
// Only the engine's own sources include this. A TaskState is kept alive by its Task handles and by the queue
// that runs it. Each Owner has a list of its tasks, and end() takes a task out of this list. A callback may
// end its own task, so callbacks are freed only after they have returned.
#pragma once
#include <functional>
#include <memory>

#include "engine/owner.h"

namespace engine {

struct TaskState {
  enum Kind { other, tween };
  explicit TaskState(Kind kind = other) : kind(kind) {}
  virtual ~TaskState() = default;
  TaskState(const TaskState&) = delete;

  bool active() const { return owner; }
  void attach(Owner&);
  void end();                // call it when the task is cancelled or over
  virtual void release() {}  // drops the callbacks

  class Running {  // lives while a callback runs
   public:
    explicit Running(TaskState& work) : work(work) { ++work.running; }
    ~Running() {
      if (--work.running == 0 && !work.active()) work.release();
    }

   private:
    TaskState& work;
  };

  const Kind kind;
  Owner* owner = nullptr;
  TaskState *before = nullptr, *after = nullptr;  // in the owner's list
  std::shared_ptr<TaskState> companion;           // a task that ends together with this task; see Owner::own
  int running = 0;
};

struct Call : TaskState {
  explicit Call(std::function<void()> call) : call(std::move(call)) {}
  void release() override { call = nullptr; }
  std::function<void()> call;
};

// A list of listeners in the order of adding. It may change during a loop: new ones wait for the next
// loop, ended ones are skipped.
template <class L>
class Listeners {
 public:
  void add(std::shared_ptr<L> listener) {
    if (!depth && list.size() == list.capacity()) prune();
    list.push_back(std::move(listener));
  }
  bool any() const {
    for (const auto& l : list)
      if (l->active()) return true;
    return false;
  }
  template <class F>
  void each(F call) {
    Walk walk(*this);
    for (std::size_t i = 0, n = list.size(); i < n; ++i)
      if (L& listener = *list[i]; listener.active()) {
        TaskState::Running running(listener);
        call(listener);
      }
  }
  template <class F>
  bool newestFirst(F call) {  // calls the newest listener first, until one returns true
    Walk walk(*this);
    for (std::size_t i = list.size(); i-- > 0;)
      if (L& listener = *list[i]; listener.active()) {
        TaskState::Running running(listener);
        if (call(listener)) return true;
      }
    return false;
  }
  void endAll() {
    for (std::size_t i = 0; i < list.size(); ++i) list[i]->end();
  }

 private:
  struct Walk {
    explicit Walk(Listeners& all) : all(all) { ++all.depth; }
    ~Walk() {
      if (--all.depth == 0) all.prune();
    }
    Listeners& all;
  };
  void prune() {
    std::erase_if(list, [](const auto& l) { return !l->active(); });
  }
  std::vector<std::shared_ptr<L>> list;
  int depth = 0;
};

}
