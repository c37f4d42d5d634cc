// The marker that jumps over a building where something waits to be collected.
#pragma once
#include "kit/icon.h"
#include "kit/text.h"

namespace base {

class Pin : public engine::Group {  // its origin is the tip
 public:
  enum Kind { money, metal, sol, tech, research, gadget };
  struct Style {
    Kind kind = money;
    int id = 0;     // row of its building; 0: steel and recruits of the railway station
    int value = 0;  // how much
    int info = 0;   // research, gadget: dictionary id
    // The building of the pin: taps on it collect the pin, too. Called with the pin when it is made, with
    // none when it goes. A building serves one pin at a time: the first one.
    std::function<void(Pin*)> lock = {};
  };
  // The listener hears once, when collected.
  Pin(engine::Parent, kit::Context&, Style, std::function<void(int value)> listener);

  const int id;
  int value() const { return amount; }
  void setValue(int);
  void collect();  // what a tap does; only the first one counts
  void hide();     // goes away without being collected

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
  kit::TextShadow* label;
};

}
