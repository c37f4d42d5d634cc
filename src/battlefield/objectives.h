// A strip with a mission's five objectives and the medals that the player has for them.
#pragma once
#include <functional>

#include "core/kinds.h"
#include "engine/widgets.h"
#include "kit/context.h"

namespace battlefield {

struct ObjectiveText {
  std::string title, text;
};
ObjectiveText objectiveText(const kit::Context&, int mission, bool isPacked, core::Objective);

// Scrolls automatically from one objective to the next, but pauses for ten seconds after a touch. The group's
// origin is the middle of its left edge.
class Objectives : public engine::Group {
 public:
  // `room`: the greatest width of the strip. `isInBattle`: the strip shows no ticks. A tick means that an
  // earlier battle reached the objective, but would look like a success in the current battle.
  Objectives(engine::Parent, kit::Context&, int mission, bool isPacked, float room = 800,
             bool isInBattle = false);
  std::function<void()> pressed;

 private:
  void add(int number, const ObjectiveText&, bool hasMedal, bool isTicked);
  engine::ScrollView* strip;
  float pitch;
  double lastTouch = -1e9;
  int shown = 1, direction = 1;
};

}
