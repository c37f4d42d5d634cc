// Signs that an order leaves on the map for a moment, and the pins over the docks where ships can land.
#pragma once
#include <vector>

#include "battle/battle.h"
#include "battlefield/camera.h"
#include "battlefield/sprite_layer.h"
#include "battlefield/tap_answer.h"

namespace battlefield {

// A tap leaves a sign where the finger was, and each unit's goal gets a dot.
class OrderMarks {
 public:
  OrderMarks(const battle::Battle&, SpriteImages&);
  void put(Vec at, TapAnswer::Mark);  // replaces an older sign at the same place
  void putGoal(Vec at);
  void step(double ms);
  void draw(SpriteLayer&) const;

  bool docksShown = false;
  std::optional<core::Cell> dockUnder(Vec point) const;

 private:
  struct Mark {
    TapAnswer::Mark kind;
    Vec at;
    float left, age = 0;
    bool isGoal = false;
  };
  const battle::Battle& battle;
  const SpriteImage &signs, &dot, &pin, &pinShadow, &anchor;
  std::vector<Mark> marks;
  double time = 0, docksShownMs = 0;
};

}
