// The internals of an App: queues of tweens, timers, sprites and frame listeners, and the root of the tree.
// Only the engine's own sources include this.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/app.h"
#include "engine/fonts.h"
#include "engine/listeners.h"
#include "engine/painter.h"
#include "engine/task_state.h"

namespace engine {

struct Tween : TaskState {
  Tween() : TaskState(tween) {}
  void release() override { step = nullptr, done = nullptr; }

  struct Change {
    float* value;  // nullptr: a later tween has taken over this field
    float from, by, to;
  };
  std::vector<Change> changes;
  bool relative = false, begun = false;
  Ms start = 0, time = 0;
  Easing ease = nullptr;
  std::uint64_t frame = 0,
                order = 0;  // frame: which frame created the tween; order: greater for later tweens
  std::function<void(float)> step;
  std::function<void()> done;
  Node* node = nullptr;
};

struct Timer : TaskState {
  void release() override { once = nullptr, each = nullptr; }
  std::function<void()> once;
  std::function<void(int)> each;
  Ms start = 0, period = 0;
  int firing = 1, times = 1;
  std::uint64_t frame = 0;
};

struct FrameListener : TaskState {
  void release() override { call = nullptr; }
  std::function<void(Ms)> call;
  std::uint64_t frame = 0;
};

struct App::Inner {
  std::shared_ptr<void> kept;  // App::keep
  explicit Inner(App& app) : app(app) {}
  App& app;

  Ms lost = 0, suspendedAt = 0, frameTime = 0;  // lost: total time of earlier suspensions
  Ms frameBefore = 0;                           // when the previous frame began
  bool suspended = false, ended = false;
  int exitCode = 0;
  std::uint64_t frame = 0, order = 0;
  std::vector<InputEvent> events, handled;  // events: for the next frame; handled: those of this frame

  std::vector<std::shared_ptr<Tween>> tweens;
  struct Due {
    Ms at;
    std::uint64_t order;
    std::shared_ptr<Timer> timer;
    // Reversed, so that the heap has the earliest timer on top.
    bool operator<(const Due& o) const { return at != o.at ? at > o.at : order > o.order; }
  };
  std::vector<Due> timers;  // a binary heap
  std::vector<Due> fresh;   // due timers that wait for the next frame, because they began in this one
  Listeners<FrameListener> listeners;
  std::vector<Sprite*> sprites;  // all for which play() was called, in the order of their creation
  std::vector<Sprite*> startedSprites;

  std::unique_ptr<Node> root;  // holds the scenes and the stage
  Group* sceneLayer = nullptr;
  Stage* stage = nullptr;
  std::vector<Node*> removed;  // deleted before the next drawing
  std::function<void(const std::string&, const std::string&)> fault;

  std::unique_ptr<Fonts> fonts;
  std::unique_ptr<Painter> painter;

  // Counts the frames with more than 64 timers. Every 64th such frame removes the cancelled timers.
  std::uint64_t sweeps = 0;

  void runTweens();
  void begin(Tween&);
  static void yield(Tween&, TaskState&);
  void runSprites(Ms elapsed);
  void runTimers();
  void freeRemoved();
  void close();  // deletes everything in `root`, then the game's own objects (see App::keep)
  void push(Ms at, std::uint64_t order, std::shared_ptr<Timer>);

  void caught();  // logs the current exception and calls `fault`; only for catch blocks
  template <class F>
  void guard(F&& call) {  // if `call` throws, the exception is logged and the game goes on
    try {
      call();
    } catch (...) {
      caught();
    }
  }
};

}
