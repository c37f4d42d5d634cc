// InfoBar shows how much money, steel, soldiers or medals the player has. BlackoutScreen darkens the screen
// behind lessons and messages.
#pragma once
#include "kit/button.h"
#include "kit/currency.h"
#include "store/goods.h"

namespace kit {

// The group's origin is the centre of the plate (235 × 108).
class InfoBar : public Group {
 public:
  struct Style {
    store::Currency kind = store::Currency::balance;
    std::int64_t value = 0, limit = 0;  // `limit`: only for money and steel
    bool isClickable = true;            // shows a plus sign, and calls the listener when pressed
  };
  InfoBar(Parent, Context&, Style, std::function<void()> listener = {});

  void setValue(std::int64_t);  // plays the sound of coins when money has increased
  void setValue();              // shows the current amount again, with an animation
  void setLimit(std::int64_t);  // does nothing on bars without a limit
  void shake();                 // call it when the player can't hold more
  void showExcl(bool);          // an exclamation mark: a bonus waits in the shop
  std::int64_t value() const { return amount; }

 private:
  void layOut();
  Context& context;
  Style style;
  std::int64_t amount, cap;
  Group* body;
  TextShadow *number, *limitLabel = nullptr;
  engine::Picture* excl = nullptr;
  engine::Task rest;
};

struct BlackoutStyle {
  std::string comment = {};
  bool isTransparent = false;   // doesn't darken the screen
  bool isPreventTouch = false;  // keeps all touches from what lies behind
};
// Darkens the screen and shows a text near the lower edge. Place it at the screen's centre and call show().
class BlackoutScreen : public Group {
 public:
  BlackoutScreen(Parent, Context&, BlackoutStyle = {});
  void show();
  void hide();                // fades out, then removes this node
  void keepClearOf(float y);  // moves the text to the top if this y is in the lower half of the screen

 private:
  Group* comment;
};

}
