// The button that claims an earned reward. A gift lies on it, a double one for premium players. A disabled
// button is grey. The group's origin is the middle of the plate (138 × 52).
#pragma once
#include "kit/button.h"

namespace kit {

class RewardButton : public Button {
 public:
  RewardButton(Parent, Context&, bool isPremium, bool isEnabled, std::function<void()> take);
};

}
