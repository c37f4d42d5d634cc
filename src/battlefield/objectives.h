#pragma once
#include <array>
#include <functional>

#include "core/kinds.h"
#include "engine/widgets.h"
#include "kit/context.h"

namespace battlefield {

struct ObjectiveText {
  std::string title, text;
};
// What a mission's stars are called, and what they ask for.
std::array<ObjectiveText, core::STARS> objectiveTexts(const kit::Context&, int mission, bool isPacked);

// The objectives of a mission side by side, with the stars that the player has already. Shows one
// after the other by itself until somebody touches it. Its origin is the middle of its left edge.
class Objectives : public engine::Group {
 public:
  // room: what the screen leaves for it. In a battle no star of a former one looks as if it were reached now.
  Objectives(engine::Parent, kit::Context&, int mission, bool isPacked, float room = 800,
             bool isInBattle = false);
  std::function<void()> pressed;

 private:
  void add(int number, const ObjectiveText&, bool hasStar, bool isTicked);
  engine::ScrollView* strip;
  float pitch;
  double lastTouch = -1e9;
  int shown = 1, direction = 1;
};

}
