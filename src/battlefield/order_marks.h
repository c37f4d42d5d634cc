#pragma once
#include <vector>

#include "battle/battle.h"
#include "battlefield/camera.h"
#include "battlefield/picking.h"
#include "battlefield/sprite_batch.h"

namespace battlefield {

// What an order leaves on the map for a moment: a sign where the finger was, and a dot where each unit will
// stand. And the pins over the landing places of ships, while somebody may choose one.
class OrderMarks {
 public:
  OrderMarks(const battle::Battle&, SpriteImages&);
  void put(Vec at, TapAnswer::Mark);  // in place of another one there
  void putUnit(Vec at);
  void step(double ms);
  void draw(SpriteBatch&) const;

  bool docksShown = false;
  std::optional<core::Cell> dockUnder(Vec point) const;

 private:
  struct Mark {
    TapAnswer::Mark kind;
    Vec at;
    float left, age = 0;
    bool ofUnit = false;
  };
  const battle::Battle& battle;
  const SpriteImage &signs, &dot, &pin, &pinShadow, &anchor;
  std::vector<Mark> marks;
  double time = 0;
};

}
