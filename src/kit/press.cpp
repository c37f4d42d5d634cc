#include "kit/press.h"

#include <cmath>

#include "kit/sounds.h"
#include "kit/tutor.h"
#include "kit/windows.h"

namespace kit {

using namespace engine;

namespace {

// The picture whose hue Press::push changes: the object itself, or the first child of a group.
Drawable* hueTarget(Node& object) {
  auto* group = dynamic_cast<Group*>(&object);
  return dynamic_cast<Drawable*>(group && group->count() ? &group->child(0) : &object);
}

Direction directionOf(Vec way) {
  const Vec size{std::abs(way.x), std::abs(way.y)};
  const bool isRight = way.x > 0, isDown = way.y > 0;
  if (std::max(size.x, size.y) < 1.5f * std::min(size.x, size.y))
    return isDown ? (isRight ? Direction::bottomRight : Direction::bottomLeft)
                  : (isRight ? Direction::topRight : Direction::topLeft);
  if (size.x > size.y) return isRight ? Direction::right : Direction::left;
  return isDown ? Direction::bottom : Direction::top;
}

}

void backKeyPresses(Context& context, Node& object, std::function<void()> action) {
  constexpr Ms PLAY_TIME = 300;
  context.tutor.addExit(object);
  object.app().input.onKey(object, [&, action, last = -PLAY_TIME](std::string_view key, bool isDown) mutable {
    if (key != "back" || !object.app().input.reaches(object)) return false;
    const Ms now = object.app().now();
    if (isDown && now - last >= PLAY_TIME) {
      last = now;
      playPress(context, object, Press::push, action);
    }
    return true;
  });
}

void playPress(Context& context, Node& object, Press kind, std::function<void()> action) {
  Ms length = 0;
  switch (kind) {
    case Press::sink: {
      length = 200;
      const float rest = object.y;
      object.to({.y = rest + 5}, {100, 0, ease::inOutCubic});
      object.to({.y = rest}, {100, 100, ease::inOutCubic});
      context.sounds.click();
      break;
    }
    case Press::push: {
      length = 300;
      const Vec rest{object.xScale, object.yScale};
      object.to({.xScale = rest.x * 0.9f, .yScale = rest.y * 0.9f}, {150, 0, ease::outQuart});
      object.to({.xScale = rest.x, .yScale = rest.y}, {150, 150, ease::outQuart});
      if (Drawable* picture = hueTarget(object)) {
        const float hue = picture->look.hue;
        picture->to({.hue = hue + 9}, {150, 0, ease::outQuart});
        picture->to({.hue = hue}, {150, 150, ease::outQuart});
      }
      context.sounds.click();
      break;
    }
    case Press::press: {
      length = 100;
      const Vec rest{object.xScale, object.yScale};
      object.stop();
      object.to({.xScale = rest.x - 0.1f, .yScale = rest.y - 0.1f}, {50});
      object.to({.xScale = rest.x, .yScale = rest.y}, {50, 50});
      context.sounds.play("button-1");
      break;
    }
    case Press::slide: {
      length = 300;
      const float rest = object.x;
      object.to({.x = rest + 10}, {150, 0, ease::outQuart});
      object.to({.x = rest}, {150, 150, ease::outQuart});
      context.sounds.click();
      break;
    }
  }
  if (action) object.after(length, std::move(action));
}

namespace {
void darken(Node& node, float by) {
  if (auto* drawn = dynamic_cast<Drawable*>(&node)) drawn->look.brightness += by;
  if (auto* group = dynamic_cast<Group*>(&node))
    for (int i = 0; i < group->count(); ++i) darken(group->child(i), by);
}

// Units. A finger that moves farther across a large control, such as an offer in a shop, wants to scroll.
constexpr float SWIPE = 60;

struct PressState {
  Ref<Node> animated;
  bool isDown = false, isBusy = false;
  Task release;

  void down() {
    if (isDown || !animated) return;
    isDown = true;
    darken(*animated, -0.07f);
  }
  void up() {
    release.cancel();
    if (!std::exchange(isDown, false) || !animated) return;
    darken(*animated, 0.07f);
  }
};
}

Task onPress(Context& context, Node& object, std::function<void()> action, Press kind, Node* animated) {
  auto state = std::make_shared<PressState>();
  state->animated = animated ? *animated : object;
  object.onTap([](const Tap&) { return true; });
  return object.onTouch([&context, &object, state, kind, action = std::move(action)](const Touch& touch) {
    switch (touch.phase) {
      case Touch::began:
        if (state->isBusy) break;
        state->down();
        // Ends the darkening after a moment, because the object gets no event when the finger slides off.
        state->release = object.after(600, [state] { state->up(); });
        break;
      case Touch::moved:
        break;
      case Touch::cancelled:
        state->up();
        break;
      case Touch::ended: {
        const Vec start = object.parent() ? object.toLocal(touch.start) : Vec{};
        state->up();
        const bool isSwipe = std::hypot(touch.travel.x, touch.travel.y) > SWIPE;
        if (isSwipe || state->isBusy || !state->animated || !object.hit(start)) break;
        state->isBusy = true;
        // Ignores the press if a window has opened during the animation.
        playPress(context, *state->animated, kind,
                  [&context, state, action, before = context.windows.timesOpened()] {
                    state->isBusy = false;
                    if (context.windows.timesOpened() == before) action();
                  });
      }
    }
    return true;
  });
}

Task onSwipe(Node& object, std::function<void(const Swipe&)> swiped, float least) {
  return object.onTouch([swiped = std::move(swiped), least](const Touch& touch) {
    const Vec way = touch.travel;
    if (touch.phase == Touch::ended && std::abs(way.x) + std::abs(way.y) > least)
      swiped({directionOf(way), way});
    return false;
  });
}

Task makeMovable(Node& object, std::function<void()> moved, std::function<void()> dropped) {
  object.onTap([](const Tap&) { return true; });
  return object.onTouch([&object, moved = std::move(moved),
                         dropped = std::move(dropped)](const Touch& touch) {
    if (touch.phase == Touch::began) {
      object.app().input.focus(touch.id, object);
    } else if (touch.phase == Touch::moved) {
      const Vec way = object.parent()->toLocal(touch.at) - object.parent()->toLocal(touch.at - touch.step);
      object.place(Vec{object.x, object.y} + way);
      if (moved) moved();
    } else if (dropped) {
      dropped();
    } else {
      object.app().log("POS: x = " + std::to_string(std::lround(object.x)) +
                       ", y = " + std::to_string(std::lround(object.y)));
    }
    return true;
  });
}

void ignoreRepeatedTaps(App& app, Ms atLeast) {
  constexpr Ms REPEAT_TIME = 350;
  app.input.ignoreRepeats(REPEAT_TIME, atLeast);
}

void blockTouches(Node& node) {
  node.onTouch([](const Touch&) { return true; });
  node.onTap([](const Tap&) { return true; });
}

}
