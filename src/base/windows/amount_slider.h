// A slider that chooses an amount. Its origin is the middle of the bar.
#pragma once
#include "kit/text.h"

namespace base {

class AmountSlider : public engine::Group {
 public:
  struct Style {
    int from = 0, to = 100;  // amounts at both ends
    int value = 0;
    float length = 235;
    bool isLocked = false;  // shows the amount, can't be moved
  };
  AmountSlider(engine::Parent, kit::Context&, Style, std::function<void(int)> changed = {});

  int value() const { return amount; }
  void setLocked(bool locked) { style.isLocked = locked; }
  std::function<void(int)> released;  // called when the player lets go of the slider

 private:
  void put(float x);
  void lay();
  Style style;
  std::function<void(int)> changed;
  int amount;
  float grip = 0;
  engine::Drawable *knob, *fill;
};

}
