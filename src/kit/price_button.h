// A button with a price in coins, steel, soldiers, medals or horns. While the player can't pay, the button is
// grey, and a press opens the window that tells what is missing. Sign, words and price fit any size of the
// button.
#pragma once
#include <optional>

#include "kit/button.h"
#include "store/goods.h"

namespace kit {

struct PriceStyle {
  Vec size{240, 79};
  std::string words = {}, sign = {};  // before the price; the sign is the name of a picture
  ButtonColour colour = ButtonColour::green;
  bool isOpen = true;  // false: grey, and ignores taps
  // False: the button only shows the price, and each press acts. For prices that the player receives, and where
  // another rule ("busy", "limit reached") comes before the price: `pressed` then checks the money itself.
  bool takes = true;
  Ms lock = 600;  // time after a press in which taps are ignored
};

class PriceButton : public Button {
 public:
  // Without a price the words may fill two lines.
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
