// Shows how much money, steel, soldiers or medals the player has.
#pragma once
#include "kit/button.h"
#include "kit/currency.h"
#include "store/goods.h"

namespace kit {

// The group's origin is the centre of the bar. The bar measures 235 × 108 units.
class CurrencyBar : public Group {
 public:
  struct Style {
    store::Currency currency = store::Currency::balance;
    std::int64_t value = 0, limit = 0;  // `limit`: only for money and steel
    bool isClickable = true;            // shows a plus sign, and calls the listener when pressed
  };
  CurrencyBar(Parent, Context&, Style, std::function<void()> listener = {});

  void setValue(std::int64_t);  // plays the sound of coins when money has increased
  void setLimit(std::int64_t);  // shows how much the player can store; only for money and steel
  void shake();
  void showMark(bool);  // shows or removes an exclamation mark
  std::int64_t value() const { return amount; }

 private:
  void layOut();
  Context& context;
  Style style;
  std::int64_t amount, cap;
  Group* body;
  Label *number, *limitLabel = nullptr;
  engine::Picture* mark = nullptr;
  engine::Task endOfShake;
};

}
