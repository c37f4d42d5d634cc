// A button that takes coins, steel, soldiers, medals or horns. It is grey while the player is short of them; a press
// then tells him what is missing. What stands on it finds its place by itself.
#pragma once
#include <optional>

#include "kit/button.h"
#include "store/goods.h"

namespace kit {

struct PriceStyle {
  Vec size{240, 79};
  std::string words = {}, sign = {};  // before the price; the sign is a picture
  ButtonColour colour = ButtonColour::green;
  bool isOpen = true;  // else it is grey and silent, however much he has
  bool takes = true;   // else the price is only told: he gets it, or something else is to be done first
};

class PriceButton : public Button {
 public:
  // Without a price the words may take two lines.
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
