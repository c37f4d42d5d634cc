// Hit testing: finds the objects that get touches, taps and the wheel. Also passes on keys and typed text.
#include "engine/input.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/app_internals.h"
#include "engine/listeners.h"
#include "engine/painter.h"

namespace engine {

constexpr float TAP_REACH = 20;   // units; greatest distance between the touch and the release of a tap
constexpr float SAME_PLACE = 50;  // units; greatest distance between two taps that count as repeated

namespace {
struct KeyHearer : TaskState {
  void release() override { hear = nullptr; }
  std::function<bool(std::string_view, bool)> hear;
};
struct TextHearer : TaskState {
  void release() override { hear = nullptr; }
  std::function<void(std::string_view, std::string_view)> hear;
};
}

struct Input::Inner {
  App& app;
  Listeners<KeyHearer> keys;
  std::shared_ptr<TextHearer> writer;

  struct Seen {  // an object that has got touch events from a finger
    Ref<Node> node;
    Vec last;
    bool holds;  // has got "began", but not yet "ended" or "cancelled"
  };
  struct Finger {
    int id;
    Vec start, at;
    std::vector<Seen> seen;
    Ref<Node> holder;
    // An object holds the touch. If the object is removed, the rest of the touch is ignored.
    bool held = false;
  };
  std::vector<std::unique_ptr<Finger>> fingers;
  Ms lastTouch = -1e9, lastBegan = -1e9;
  Vec lastPlace;  // where a finger came down last
  Ms ignoresFor = 0, ignoresUntil = -1e9, ignoresAtMost = -1e9;

  // Whether this is a repeated tap that was meant for an object which has gone.
  bool comesLate(Vec at) {
    const Vec way = at - lastPlace;
    // A tap during a long frame was meant for what the player saw before it.
    constexpr Ms LONG = 250;
    const Ms before = app.internals().frameBefore, seen = app.now() - before > LONG ? before : app.now();
    if (seen >= ignoresUntil || std::hypot(way.x, way.y) > SAME_PLACE) return false;
    constexpr Ms HAMMERING = 240;  // a player who taps again this soon hasn't seen the new object yet
    ignoresUntil =
        std::max({ignoresUntil, std::min(app.now() + ignoresFor, ignoresAtMost), app.now() + HAMMERING});
    return true;
  }

  Finger* find(int id) {
    for (auto& f : fingers)
      if (f->id == id) return f.get();
    return nullptr;
  }

  // All listening objects under the point, from front to back, children before their group.
  template <class L>
  void collect(Node& node, Vec at, L listens, std::vector<Ref<Node>>& found) {
    const Vec local = Matrix::of(node).applyInverse(at);
    const bool seen = node.visible && node.alpha > 0;
    if (auto* group = dynamic_cast<Group*>(&node); group && seen && group->isOpenAt(local)) {
      const bool closed = &node == app.internals().root.get() && app.scenes.changing();
      for (int i = group->count(); i-- > 0;)
        if (Node& child = group->child(i); !closed || &child == app.internals().stage)
          collect(child, local, listens, found);
    }
    if ((seen || node.touchWhenHidden) && node.listeners && listens(*node.listeners) && node.hit(local))
      found.push_back(Ref<Node>(node));
  }

  Node* hearerAt(Vec point) {
    std::vector<Ref<Node>> there;
    collect(*app.internals().root, point, [](auto& h) { return h.touch.any() || h.tap.any(); }, there);
    return there.empty() ? nullptr : there.front().get();
  }

  void gather(Node& node, std::vector<Rect>& found) {
    if (!node.visible || node.alpha <= 0) return;
    if (node.listeners && (node.listeners->touch.any() || node.listeners->tap.any()))
      if (const Rect all = node.boundsOnScreen(); hearerAt(all.centre()) == &node) found.push_back(all);
    if (auto* group = dynamic_cast<Group*>(&node))
      for (int i = 0; i < group->count(); ++i) gather(group->child(i), found);
  }

  bool give(Finger& finger, Node& node, Touch::Phase phase) {
    auto seen = std::find_if(finger.seen.begin(), finger.seen.end(),
                             [&](const Seen& s) { return s.node.get() == &node; });
    if (seen == finger.seen.end()) seen = finger.seen.insert(seen, {Ref<Node>(node), finger.at, false});
    const Touch touch{
        finger.id, phase, finger.at, finger.start, finger.at - seen->last, finger.at - finger.start};
    seen->last = finger.at;
    seen->holds = phase == Touch::began || (phase == Touch::moved && seen->holds);
    bool taken = false;
    if (node.listeners)
      node.listeners->touch.each(
          [&](Listener<Touch>& h) { app.internals().guard([&] { taken = h.hear(touch) || taken; }); });
    return taken;
  }

  void route(Finger& finger, Touch::Phase phase) {
    if (!finger.held && phase == Touch::moved) takeOver(finger);
    if (finger.held) {
      if (Node* holder = finger.holder.get()) give(finger, *holder, phase);
      return;
    }
    std::vector<Ref<Node>> found;
    collect(*app.internals().root, finger.at, [](auto& h) { return h.touch.any(); }, found);
    for (auto& node : found) {
      if (!node) continue;
      if (phase == Touch::began)
        for (Node* n = node.get(); n; n = n->parent()) n->held();
      if (give(finger, *node, phase) || finger.held) break;
    }
    if (phase == Touch::began && !finger.held) takeOver(finger);
  }

  // Lets a scroll view take over a drag that began on an object inside it, or a touch that has stopped the view.
  void takeOver(Finger& finger) {
    const Touch touch{finger.id, Touch::moved, finger.at, finger.start, {}, finger.at - finger.start};
    for (auto& seen : finger.seen)
      for (Node* node = seen.holds ? seen.node.get() : nullptr; node; node = node->parent())
        if (node->drags(touch)) return app.input.focus(finger.id, *node);
  }

  void touch(const InputEvent& event) {
    Finger* finger = find(event.id);
    if (event.phase == Touch::began) {
      if (finger) end(*finger, Touch::cancelled);  // the end of the last touch was lost
      if (comesLate(event.at)) return;
      lastPlace = event.at;
      lastBegan = app.now();
      ignoresUntil = -1e9;  // not `lastBegan`: comesLate() may compare it with an earlier time
      fingers.push_back(std::make_unique<Finger>(Finger{event.id, event.at, event.at}));
      return route(*fingers.back(), Touch::began);
    }
    if (!finger) return;
    finger->at = event.at;
    if (event.phase == Touch::moved) return route(*finger, Touch::moved);
    end(*finger, event.phase);
  }

  // The wheel scrolls the object under the mouse, or the nearest parent that can scroll.
  void roll(const InputEvent& event) {
    std::vector<Ref<Node>> found;
    collect(*app.internals().root, event.at, [](auto& h) { return h.touch.any(); }, found);
    for (Node* node = found.empty() ? nullptr : found.front().get(); node; node = node->parent())
      if (node->rolls(event.steps)) return;
  }

  void end(Finger& finger, Touch::Phase phase) {
    if (phase == Touch::ended) {
      route(finger, phase);
      const Vec way = finger.at - finger.start;
      if (std::hypot(way.x, way.y) <= TAP_REACH) tap(finger);
    } else {
      if (Node* holder = finger.holder.get()) give(finger, *holder, Touch::cancelled);
      for (std::size_t i = 0; i < finger.seen.size(); ++i)
        if (Node* node = finger.seen[i].node.get(); node && finger.seen[i].holds)
          give(finger, *node, Touch::cancelled);
    }
    std::erase_if(fingers, [&](const auto& f) { return f.get() == &finger; });
  }

  void tap(Finger& finger) {
    std::vector<Ref<Node>> found;
    collect(*app.internals().root, finger.at, [](auto& h) { return h.tap.any(); }, found);
    const Tap tap{finger.at};
    for (auto& node : found) {
      if (!node || (finger.held && node.get() != finger.holder.get())) continue;
      bool taken = false;
      node->listeners->tap.each(
          [&](Listener<Tap>& h) { app.internals().guard([&] { taken = h.hear(tap) || taken; }); });
      if (taken) break;
    }
  }
};

Input::Input(App& app) : inner(std::make_unique<Inner>(Inner{app})) {}
Input::~Input() {
  inner->keys.endAll();
  if (inner->writer) inner->writer->end();
}

void Input::focus(int touch, Node& node) {
  Inner::Finger* finger = inner->find(touch);
  if (!finger || node.removed() || finger->holder.get() == &node) return;
  finger->holder = node;
  finger->held = true;
  for (std::size_t i = 0; i < finger->seen.size(); ++i) {
    Node* other = finger->seen[i].node.get();
    if (other && other != &node && finger->seen[i].holds) inner->give(*finger, *other, Touch::cancelled);
  }
}

void Input::release(int touch) {
  if (auto* finger = inner->find(touch)) {
    finger->held = false;
    finger->holder = {};
  }
}

bool Input::isDown(int touch) const { return inner->find(touch); }
int Input::fingers() const { return int(inner->fingers.size()); }

Node* Input::holder(int touch) const {
  const auto* finger = inner->find(touch);
  return finger ? finger->holder.get() : nullptr;
}

Task Input::onKey(Owner& owner, std::function<bool(std::string_view, bool)> hear) {
  auto listener = std::make_shared<KeyHearer>();
  listener->hear = std::move(hear);
  listener->attach(owner);
  inner->keys.add(listener);
  return Task(listener);
}

Task Input::onText(Owner& owner, std::function<void(std::string_view, std::string_view)> hear) {
  auto listener = std::make_shared<TextHearer>();
  listener->hear = std::move(hear);
  listener->attach(owner);
  if (auto before = inner->writer; before && before->active()) {
    TaskState::Running running(*before);
    before->hear("", "back");  // tells the previous listener that typing has ended
    before->end();
  }
  inner->writer = listener;
  return Task(listener);
}

std::vector<Rect> Input::touchable() const {
  std::vector<Rect> found;
  inner->gather(*inner->app.internals().root, found);
  return found;
}

bool Input::reaches(const Node& node) const { return reaches(node, node.boundsOnScreen().centre()); }

bool Input::reaches(const Node& node, Vec at) const {
  const Node* listener = inner->hearerAt(at);
  while (listener && listener != &node) listener = listener->parent();
  return listener;
}

Ms Input::lastTouch() const { return inner->fingers.empty() ? inner->lastTouch : inner->app.now(); }

void Input::ignoreRepeats(Ms pause, Ms first) {
  // SEEN: by then the player has noticed that the tapped object is gone
  constexpr Ms RECENT = 1000, SEEN = 1500;
  const Ms now = inner->app.now();
  if (now - inner->lastBegan > RECENT) return;
  inner->ignoresFor = pause;
  inner->ignoresUntil = std::max(inner->ignoresUntil, now + std::max(pause, first));
  inner->ignoresAtMost = now + SEEN;
}

void Input::take(const InputEvent& event) {
  inner->lastTouch = inner->app.now();  // a key counts, too: it shows that the player is there
  if (event.kind == InputEvent::touch) return inner->touch(event);
  if (event.kind == InputEvent::wheel) return inner->roll(event);
  const bool down = event.phase == Touch::began;
  if (auto writer = inner->writer; writer && writer->active()) {
    TaskState::Running running(*writer);
    const bool typed = event.kind == InputEvent::text;
    // The back key ends the typing. Only if a window covers the text field, the key is meant for that window.
    const auto* field = dynamic_cast<const Node*>(writer->owner);
    const bool isCovered = event.name == "back" && field && !reaches(*field);
    if (typed || down)
      inner->app.internals().guard([&] { writer->hear(typed ? event.name : "", typed ? "" : event.name); });
    if (typed || !isCovered) return;
  }
  if (event.kind != InputEvent::key) return;
  inner->keys.newestFirst([&](KeyHearer& h) {
    bool taken = false;
    inner->app.internals().guard([&] { taken = h.hear(event.name, down); });
    return taken;
  });
}

void Input::cancelAll() {
  while (!inner->fingers.empty()) inner->end(*inner->fingers.back(), Touch::cancelled);
}

}
