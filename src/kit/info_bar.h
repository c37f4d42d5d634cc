// InfoBar shows how much money, steel, soldiers or medals the player has. BlackoutScreen darkens the screen,
// for example behind a lesson.
#pragma once
#include "kit/button.h"
#include "kit/currency.h"
#include "store/goods.h"

namespace kit {

// The group's origin is the centre of the bar. The bar measures 235 × 108 units.
class InfoBar : public Group {
 public:
  struct Style {
    store::Currency kind = store::Currency::balance;
    std::int64_t value = 0, limit = 0;  // `limit`: only for money and steel
    bool isClickable = true;            // shows a plus sign, and calls the listener when pressed
  };
  InfoBar(Parent, Context&, Style, std::function<void()> listener = {});

  void setValue(std::int64_t);  // plays the sound of coins when money has increased
  void setValue();              // repeats the animation; the amount stays the same
  void setLimit(std::int64_t);  // shows how much the player can store; only for money and steel
  void shake();
  void showExcl(bool);  // shows or removes an exclamation mark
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
  bool isPreventTouch = false;  // nodes behind the BlackoutScreen get no touches
};
// Darkens the screen and shows a text near the lower edge. Place the BlackoutScreen at the centre of the
// screen and call show().
class BlackoutScreen : public Group {
 public:
  BlackoutScreen(Parent, Context&, BlackoutStyle = {});
  void show();
  void hide();  // fades out, then removes this node
  // `y` is a distance from the upper edge of the screen. If `y` is in the lower half, puts the text near the
  // upper edge, else near the lower edge.
  void keepClearOf(float y);

 private:
  Group* comment;
};

}
