// A button that shows a price. It can also check that the player has the money, see PriceStyle::checksMoney.
#pragma once
#include <optional>

#include "kit/button.h"
#include "kit/open_windows.h"
#include "store/goods.h"

namespace kit {

struct PriceStyle {
  Vec size{240, 79};
  std::string words = {}, sign = {};  // shown before the price; `sign` is the name of a picture
  ButtonColour colour = ButtonColour::green;
  bool isOpen = true;  // false: grey, and ignores taps
  // True: while the player can't pay, the button is grey, and a press opens the window NoMoney instead of
  // calling `pressed`. The button itself never takes money.
  bool checksMoney = true;
  Ms tapPause = 600;  // time after a press in which taps are ignored
};

// If the player lacks money for this price, opens the window that sells it, and returns true.
bool offerMissingMoney(Context&, const store::Price&, open::NoMoney::Offer = open::NoMoney::packs);

class PriceButton : public Button {
 public:
  // Without a price, PriceStyle::words can fill several lines.
  PriceButton(Parent, Context&, PriceStyle, std::optional<store::Price>, std::function<void()> pressed);
  void setPrice(std::optional<store::Price>);

 private:
  void colourPlate();
  Context& context;
  const PriceStyle style;
  store::Price price;
  Group& content;
};

}
