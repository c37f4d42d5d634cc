// A button with a price in coins, steel, soldiers, medals or horns. While the player can't pay, the button is
// grey, and a press opens a window that offers the missing amount.
#pragma once
#include <optional>

#include "kit/button.h"
#include "store/goods.h"

namespace kit {

struct PriceStyle {
  Vec size{240, 79};
  std::string words = {}, sign = {};  // shown before the price; `sign` is the name of a picture
  ButtonColour colour = ButtonColour::green;
  bool isOpen = true;  // false: grey, and ignores taps
  // False: a press calls `pressed` even if the player can't pay. For prices that the player receives, and for
  // actions that must check something else before the price.
  bool takes = true;
  Ms lock = 600;  // time after a press in which taps are ignored
};

class PriceButton : public Button {
 public:
  // Without a price, the words may fill two lines.
  PriceButton(Parent, Context&, PriceStyle, std::optional<store::Price>, std::function<void()> pressed);
  void set(std::optional<store::Price>);

 private:
  void colourPlate();
  Context& context;
  const PriceStyle style;
  store::Price price;
  Group& content;
};

}
