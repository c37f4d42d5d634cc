#pragma once
#include "kit/button.h"

namespace kit {

// Takes a reward that was earned: a gift lies on it, for premium players a double one. Disabled it is grey,
// and its gift lies still. Its origin is the middle of the plate (138 × 52); the gift reaches 95 above it.
class RewardButton : public Button {
 public:
  RewardButton(Parent, Context&, bool isPremium, bool isEnabled, std::function<void()> take);
};

}
