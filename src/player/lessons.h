#pragma once
#include "player/affair.h"

namespace player {

// Which lessons the player has been given.
class Lessons : Affair {
 public:
  explicit Lessons(Player& player) : Affair(player) {}
  bool getTutorialStepState(int step) const;  // true: that lesson has been given
  bool updateTutorialStepState(int step, bool state);
};

}
