// The button that claims an earned reward. Above it is a picture of one gift, or of two gifts if `isPremium`. A
// disabled button is grey. The group's origin is the middle of the button's plate (138 × 52 units).
#pragma once
#include "kit/button.h"

namespace kit {

class RewardButton : public Button {
 public:
  RewardButton(Parent, Context&, bool isPremium, bool isEnabled, std::function<void()> take);
};

}
