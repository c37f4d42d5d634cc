#pragma once
// owner.h: lifetimes, time, events
class App;  class Node;

template<class T> class Ref {                            // weak; empty from the moment of removal
 public:
  Ref() = default;
  Ref(T& object);
  T* get() const;
  T* operator->() const;
  explicit operator bool() const;
 private:
  std::weak_ptr<void> life;  T* object = nullptr;
};
class Task {                                             // handle of a timer, tween, listener, request or loop
 public:
  void cancel();                                         // empty or over: does nothing
  bool active() const;
};
class Bus {                                              // events are plain structs
 public:
  template<class E> void send(const E&);
};
using Easing = float (*)(float);
namespace ease { float linear(float), inOutCubic(float), outQuart(float), outBack(float); /* ... */ }
struct Timing { Ms time = 500, delay = 0; Easing ease = ease::linear; };

class Owner {                                            // a component, a service, a bag of tasks
 public:
  explicit Owner(App&);
  virtual ~Owner();                                      // ends all it started
  Owner(const Owner&) = delete;
  App& app() const;
  Task after(Ms delay, std::function<void()>);
  Task every(Ms period, std::function<void(int n)>, int times = 0);      // n from 1; 0: for ever
  Task eachFrame(std::function<void(Ms elapsed)>);
  Task animate(Timing, std::function<void(float part)>, std::function<void()> done = {});
  template<class E> Task listen(Bus&, std::function<void(const E&)>);
  void own(Task);                                        // a task on another object: ends with this owner too
  void endAll();
};
class Random {                                           // xoshiro256**, own range code: same on every machine
 public:
  explicit Random(std::uint64_t seed);
  std::int64_t whole(std::int64_t low, std::int64_t high);               // both ends included
  double part();                                         // 0 to below 1
};
