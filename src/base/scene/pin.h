// A jumping marker over a building. A tap collects the building's goods.
#pragma once
#include "kit/icon.h"
#include "kit/text.h"

namespace base {

class Pin : public engine::Group {  // its origin is the tip
 public:
  enum Kind { money, metal, sol, tech, research, gadget };
  struct Style {
    Kind kind = money;
    int id = 0;  // the building's id; 0 for the railway station
    int value = 0;
    int info = 0;  // for the kinds research and gadget: dictionary id of what the pin shows
    // Lets taps on the building collect this pin, too. The pin calls `setPin` with itself when it appears, and
    // with nullptr when it is gone.
    std::function<void(Pin*)> setPin = {};
  };
  // The listener is called once, when the pin is collected.
  Pin(engine::Parent, kit::Context&, Style, std::function<void(int value)> listener);

  const int id;
  int value() const { return amount; }
  bool isLeaving() const { return isGone; }  // it has been collected or hidden, and shrinks
  void setValue(int);
  void collect();  // does the same as a tap; only the first call counts
  void hide();     // removes the pin without collecting it

 private:
  void show();
  void jump();
  void drawIcon();
  void disappear();
  kit::Context& context;
  const Style style;
  const std::function<void(int)> listener;
  int amount;
  bool isCollected = false, isGone = false;
  engine::Group* body;
  engine::Picture* shadow;
  engine::Group* icon = nullptr;
  kit::Label* label;
};

}
