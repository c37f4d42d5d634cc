#pragma once
#include <string>

#include "kit/overlays.h"
#include "kit/tutorial.h"
#include "player/player.h"

namespace campaign {

// Shows lessons and points at controls.
// Both lie above every scene, so this takes them along when its scene goes.
class Guide {
 public:
  Guide(engine::Owner& owner, kit::Context& context) : owner(owner), context(context) {}
  ~Guide() { stop(); }

  void show(int lesson, engine::Ms delay, std::function<void()> closed = {}, int kind = 1);
  // lit: the control there.
  void point(engine::Vec place, float size = 0.15f, std::string comment = {}, engine::Ms delay = 0,
             engine::Rect lit = {});
  void point(const engine::Node& control, float size = 0.15f, std::string comment = {},
             engine::Ms delay = 0) {
    point(control.toScreen(), size, std::move(comment), delay, control.boundsOnScreen());
  }
  void stop();
  bool isOn() const { return context.player.getSetting("no_tutorial") == 0; }

 private:
  engine::Owner& owner;
  kit::Context& context;
  engine::Ref<kit::Tutorial> lesson;
  engine::Ref<kit::Spotlight> light;
  engine::Task waiting;
};

}
