// Lifetimes, timers and events.
//
// Each timer, tween, listener, request and sound loop belongs to an Owner and ends with it. So a callback may
// use `this` without a check if `this` is its owner. For another object, which may be gone, capture a Ref.
#pragma once
#include <functional>
#include <memory>
#include <type_traits>

#include "engine/types.h"

namespace engine {

class App;
class Bus;
struct TaskState;  // defined in task_state.h

// A weak pointer to a Node or another Owner. It is empty once the object is removed or destroyed.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(T& object) : life(object.life()), object(&object) {}
  T* get() const { return life.expired() ? nullptr : object; }
  T* operator->() const { return get(); }
  T& operator*() const { return *get(); }
  explicit operator bool() const { return get() != nullptr; }

 private:
  std::weak_ptr<void> life;
  T* object = nullptr;
};

// A handle to a timer, tween, listener or request. Destroying the handle doesn't cancel it.
class Task {
 public:
  Task() = default;
  explicit Task(std::shared_ptr<TaskState> work) : work(std::move(work)) {}
  // Afterwards the task never calls back, not even in the same frame.
  void cancel();
  bool active() const;

 private:
  friend class Owner;
  std::shared_ptr<TaskState> work;
};

using Easing = float (*)(float);  // progress in time (0 to 1) -> progress in value
namespace ease {
float linear(float);
float inQuad(float), outQuad(float), inOutQuad(float), outInQuad(float);
float inCubic(float), outCubic(float), inOutCubic(float);
float inQuart(float), outQuart(float);
float inQuint(float), outQuint(float);
float inOutSine(float);
float inExpo(float), outExpo(float);
float inBack(float), outBack(float);
float outBounce(float);
float outElastic(float), inOutElastic(float);
}

struct Timing {
  Ms time = 500, delay = 0;
  Easing ease = ease::linear;
};

// The base class of Node and of all other classes that own tasks.
class Owner {
 public:
  explicit Owner(App&);
  virtual ~Owner();
  Owner(const Owner&) = delete;
  Owner& operator=(const Owner&) = delete;
  App& app() const { return *game; }

  // A timer runs in the next frame at the earliest: 0 ms means "next frame", never "at once".
  Task after(Ms delay, std::function<void()>);
  // Firing n (from 1) is due at start + n × period. If the period is shorter than a frame, the timer fires
  // several times in one frame. With a period of 0, it fires once in each frame. If `times` is 0, it never
  // ends.
  Task every(Ms period, std::function<void(int n)>, int times = 0);
  Task eachFrame(std::function<void(Ms elapsed)>);
  // Calls `step` every frame with the eased progress. The last call gets exactly ease(1). Then calls `done`.
  Task animate(Timing, std::function<void(float part)> step, std::function<void()> done = {});

  // Events are plain structs: listen<Collected>([this](const Collected& e) { ... });
  template <class E>
  Task listen(std::function<void(const E&)> hear) {
    return listen<E>(bus(), std::move(hear));
  }
  template <class E>
  Task listen(Bus&, std::function<void(const E&)>);

  void own(Task);  // the task also ends when this owner ends
  void endAll();

  const std::shared_ptr<void>& life() const;  // for Ref

 protected:
  void die();  // ends all tasks and empties all refs; can't be undone

 private:
  friend struct TaskState;
  friend class Node;
  Bus& bus() const;
  Task hearOn(Bus&, const void* type, std::function<void(const void*)>);
  App* game;
  TaskState* works = nullptr;  // the first in the linked list of its tasks
  mutable std::shared_ptr<void> token;
  bool dead = false;
};

// An event bus. send() calls the listeners before it returns, in the order in which they subscribed. Listeners
// may send, subscribe and cancel.
class Bus {
 public:
  Bus();
  ~Bus();
  Bus(const Bus&) = delete;
  template <class E>
  void send(const E& event) {
    deliver(&key<E>, &event);
  }

 private:
  friend class Owner;
  template <class E>
  static constexpr char key = 0;  // its address identifies the event type
  void deliver(const void* type, const void* event);
  struct Inner;
  std::unique_ptr<Inner> inner;
};

template <class E>
Task Owner::listen(Bus& bus, std::function<void(const E&)> hear) {
  return hearOn(bus, &Bus::key<E>,
                [hear = std::move(hear)](const void* event) { hear(*static_cast<const E*>(event)); });
}

}
