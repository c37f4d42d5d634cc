#include "engine/app.h"

#include <algorithm>
#include <cmath>

#include "engine/app_internals.h"
#include "engine/painter.h"
#include "engine/trace.h"

namespace engine {

constexpr Ms SLACK = 1e-6;  // tolerance, because 12 frames of 1/60 s sum up to a little less than 200 ms

App::App(Ports ports)
    : outside(std::move(ports)),
      inner(std::make_unique<Inner>(*this)),
      random(outside.seed),
      input(*this),
      pictures(*this),
      sounds(*this),
      http(*this),
      archives(*this),
      scenes(*this) {
  struct Top : Group {
    explicit Top(App& app) : Group(app, Root{}) {}
  };
  auto root = std::make_unique<Top>(*this);
  inner->sceneLayer = &root->add<Group>();
  const float pixelsPerUnit = pictures.internals().pixelsPerUnit;
  Insets safe = outside.screen.insets();
  for (float* side : {&safe.left, &safe.top, &safe.right, &safe.bottom}) *side /= pixelsPerUnit;
  inner->stage =
      &root->add<Stage>(Vec{std::round(outside.screen.pixels().x / pixelsPerUnit), SCREEN_HEIGHT}, safe);
  inner->root = std::move(root);
  inner->fonts = std::make_unique<Fonts>(*this);
  inner->painter = std::make_unique<Painter>(*this);
  inner->frameTime = now();
}

void App::keep(std::shared_ptr<void> game) { inner->kept = std::move(game); }

void App::Inner::close() {
  // The removal of an object may send events or stop sounds. So remove all objects while
  // the services still work.
  static_cast<Group&>(*root).clear();
  freeRemoved();
  kept.reset();
}

App::~App() {
  inner->close();
  for (auto& tween : inner->tweens) tween->end();
  for (auto& due : inner->timers) due.timer->end();
  inner->listeners.endAll();
  inner->root.reset();
  inner->painter.reset();
  inner->fonts.reset();
}

Stage& App::stage() const { return *inner->stage; }
void App::quit(int code) {
  inner->ended = true;
  inner->exitCode = std::max(inner->exitCode, code);
}

Ms App::now() const { return (inner->suspended ? inner->suspendedAt : outside.clock.now()) - inner->lost; }

void App::log(std::string_view line, Level level, std::source_location where) const {
  outside.log.write(level, line, where);
}

void App::onFault(std::function<void(const std::string&, const std::string&)> hear) {
  inner->fault = std::move(hear);
}

void App::feed(const InputEvent& event) { inner->events.push_back(event); }

void App::Inner::caught() {
  std::string what = "unknown exception";
  try {
    throw;
  } catch (const std::exception& e) {
    what = e.what();
  } catch (...) {
  }
  app.log(what, Level::error);
  if (fault) fault(what, lastTrace());
}

bool App::frame() {
  Inner& loop = *inner;
  ++loop.frame;

  auto& events = loop.handled;
  events.clear();
  events.swap(loop.events);
  for (const auto& event : events) {
    const bool isLast = event.kind == InputEvent::quit;
    if (event.kind == InputEvent::leave) bus.send(WindowLeft{});
    if (event.kind == InputEvent::hide) bus.send(WindowHidden{});
    if (event.kind == InputEvent::show) bus.send(WindowShown{});
    // Quitting sends Suspended, too. Then the base begins to produce the units that were just ordered.
    if ((event.kind == InputEvent::suspend || isLast) && !loop.suspended) {
      input.cancelAll();
      bus.send(Suspended{});
      loop.suspendedAt = outside.clock.now();
      loop.suspended = true;
      outside.speaker.pause(true);
    }
    if (event.kind == InputEvent::resume && loop.suspended) {
      loop.suspended = false;
      outside.speaker.pause(false);
      const Ms away = outside.clock.now() - loop.suspendedAt;
      loop.lost += away;
      bus.send(Resumed{away});
    }
    if (isLast) loop.ended = true;
  }
  if (loop.ended) return false;
  if (loop.suspended) return true;

  const Ms elapsed = now() - loop.frameTime;
  loop.frameBefore = std::exchange(loop.frameTime, loop.frameTime + elapsed);
  for (const auto& event : events) {
    if (event.isFromPlayer()) input.take(event);
    // Without the focus, the window might miss the release of a mouse button.
    if (event.kind == InputEvent::leave) input.cancelAll();
  }
  http.step();
  archives.step();
  loop.guard([&] { outside.appStore.poll(); });
  loop.guard([&] { outside.phone.poll(); });
  loop.runTweens();
  loop.runSprites(elapsed);
  loop.runTimers();
  loop.listeners.each([&](FrameListener& l) {
    if (l.frame < loop.frame) loop.guard([&] { l.call(elapsed); });
  });
  scenes.step();
  loop.freeRemoved();
  pictures.internals().beforeDrawing();
  if (outside.screen.needsFrame()) {
    loop.guard([&] { loop.painter->frame(*loop.root); });
    pictures.internals().afterDrawing();
  }
  return !loop.ended;
}

void App::Inner::runTweens() {
  bool over = false;
  for (std::size_t i = 0, count = tweens.size(); i < count; ++i) {
    Tween& t = *tweens[i];
    if (!t.active()) {
      over = true;
      continue;
    }
    if (t.frame == frame || frameTime + SLACK < t.start) continue;
    if (!t.begun) begin(t);
    const Ms gone = frameTime - t.start + SLACK;
    const bool done = gone >= t.time;
    if (!t.changes.empty()) {
      const float part = done ? 1 : t.ease(float(gone / t.time));
      for (const auto& c : t.changes)
        if (c.value) *c.value = done ? c.to : c.from + c.by * part;
      static_cast<Node*>(t.owner)->changed();
    }
    if (!t.step && !done) continue;
    TaskState::Running running(t);
    if (t.step) guard([&] { t.step(t.ease(done ? 1 : float(gone / t.time))); });
    if (done && t.active()) {
      over = true;
      t.end();
      if (t.done) guard([&] { t.done(); });
    }
  }
  if (over) std::erase_if(tweens, [](const auto& t) { return !t->active(); });
}

// Called when the delay of a tween is over. Reads the start values. If another tween is already changing
// the same field, only the tween that was created later goes on with that field.
void App::Inner::begin(Tween& t) {
  t.begun = true;
  for (auto& c : t.changes) {
    c.from = *c.value;
    if (t.relative) c.to += c.from;
    c.by = c.to - c.from;
  }
  if (t.changes.empty()) return;
  for (TaskState* work = t.after; work; work = work->after) yield(t, *work);
  for (TaskState* work = t.before; work; work = work->before) yield(t, *work);
}

void App::Inner::yield(Tween& t, TaskState& work) {
  if (work.kind != TaskState::tween) return;
  auto& other = static_cast<Tween&>(work);
  if (!other.begun) return;
  Tween& loser = other.order > t.order ? t : other;
  const Tween& winner = &loser == &t ? other : t;
  for (auto& mine : loser.changes)
    for (const auto& its : winner.changes)
      if (mine.value == its.value) mine.value = nullptr;
}

void App::Inner::push(Ms at, std::uint64_t order, std::shared_ptr<Timer> timer) {
  timers.push_back({at, order, std::move(timer)});
  std::push_heap(timers.begin(), timers.end());
}

void App::Inner::runTimers() {
  while (!timers.empty() && timers.front().at <= frameTime + SLACK) {
    std::pop_heap(timers.begin(), timers.end());
    auto [at, order, timer] = std::move(timers.back());
    timers.pop_back();
    if (!timer->active()) continue;
    if (timer->frame == frame) {  // started in this frame, so it has to wait for the next one
      fresh.push_back({at, order, std::move(timer)});
      continue;
    }
    TaskState::Running running(*timer);
    const int firing = timer->firing++;
    if (timer->times && firing >= timer->times) {
      timer->end();
    } else {
      const Ms next = timer->start + timer->period * timer->firing;
      // A period of 0 means once a frame.
      push(next > at + SLACK ? next : frameTime + 2 * SLACK, order, timer);
    }
    guard([&] {
      if (timer->once)
        timer->once();
      else
        timer->each(firing);
    });
  }
  for (auto& due : fresh) push(due.at, due.order, std::move(due.timer));
  fresh.clear();
  // Cancelled timers leave the heap when they are due. Remove them now and then, because
  // those with a long delay would pile up.
  if (timers.size() > 64 && ++sweeps % 64 == 0)
    if (std::erase_if(timers, [](const Due& due) { return !due.timer->active(); }))
      std::make_heap(timers.begin(), timers.end());
}

void App::Inner::runSprites(Ms elapsed) {
  if (!startedSprites.empty()) {
    // The sort below would crash on the null pointers that deleted sprites leave.
    std::erase(sprites, nullptr);
    sprites.insert(sprites.end(), startedSprites.begin(), startedSprites.end());
    startedSprites.clear();
    std::sort(sprites.begin(), sprites.end(),
              [](const Sprite* a, const Sprite* b) { return a->order < b->order; });
  }
  for (std::size_t i = 0; i < sprites.size(); ++i)
    if (sprites[i]) sprites[i]->advance(elapsed);
  std::erase(sprites, nullptr);
}

void App::Inner::freeRemoved() {
  while (!removed.empty()) {  // destructors may remove more
    std::vector<Node*> now;
    now.swap(removed);
    for (Node* node : now) delete node;
  }
}

}
