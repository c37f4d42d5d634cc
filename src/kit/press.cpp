#include "kit/press.h"

#include "kit/sounds.h"

namespace kit {

using namespace engine;

void playPress(Context& context, Node& object, Press kind, std::function<void()> action) {
  Ms length = 0;
  switch (kind) {
    case Press::embed: {
      length = 200;
      const float rest = object.y;
      object.to({.y = rest + 5}, {100, 0, ease::inOutCubic}, [&object, rest] {
        object.to({.y = rest}, {100, 0, ease::inOutCubic});
      });
      context.sounds.click();
      break;
    }
    case Press::push: {
      length = 300;
      const Vec rest{object.xScale, object.yScale};
      object.to({.xScale = rest.x * 0.9f, .yScale = rest.y * 0.9f}, {150, 0, ease::outQuart},
                [&object, rest] {
                  object.to({.xScale = rest.x, .yScale = rest.y}, {150, 0, ease::outQuart});
                });
      context.sounds.click();
      break;
    }
    case Press::press: {
      length = 100;
      const Vec rest{object.xScale, object.yScale};
      object.stop();
      object.to({.xScale = rest.x - 0.1f, .yScale = rest.y - 0.1f}, {50},
                [&object, rest] { object.to({.xScale = rest.x, .yScale = rest.y}, {50}); });
      context.sounds.play("button-1");
      break;
    }
  }
  if (action) object.after(length, std::move(action));
}

namespace {
// What a finger rests on is a little darker, so that the player sees what he will press.
void darken(Node& node, float by) {
  if (auto* drawn = dynamic_cast<Drawn*>(&node)) drawn->look.brightness += by;
  if (auto* group = dynamic_cast<Group*>(&node))
    for (int i = 0; i < group->count(); i++) darken(group->child(i), by);
}

struct Held {
  Ref<Node> moves;
  bool isDown = false, isBusy = false;
  Task release;

  void down() {
    if (isDown || !moves) return;
    isDown = true;
    darken(*moves, -0.07f);
  }
  void up() {
    release.cancel();
    if (!std::exchange(isDown, false) || !moves) return;
    darken(*moves, 0.07f);
  }
};
}

Task onPress(Context& context, Node& object, std::function<void()> action, Press kind, Node* moves) {
  auto held = std::make_shared<Held>();
  held->moves = moves ? *moves : object;
  object.onTap([](const Tap&) { return true; });
  return object.onTouch([&context, &object, held, kind, action = std::move(action)](const Touch& touch) {
    switch (touch.phase) {
      case Touch::began:
        if (held->isBusy) break;
        held->down();
        // A finger that slides off the control is not heard of again.
        held->release = object.after(600, [held] { held->up(); });
        break;
      case Touch::moved:
        break;
      case Touch::cancelled:
        held->up();
        break;
      case Touch::ended: {
        const Vec start = object.parent() ? object.toLocal(touch.start) : Vec{};
        held->up();
        if (held->isBusy || !held->moves || !object.hit(start)) break;
        held->isBusy = true;
        playPress(context, *held->moves, kind, [held, action] {
          held->isBusy = false;
          action();
        });
      }
    }
    return true;
  });
}

void block(Node& node) {
  node.onTouch([](const Touch&) { return true; });
  node.onTap([](const Tap&) { return true; });
}

}
