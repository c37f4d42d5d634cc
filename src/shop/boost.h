// Asks whether the player wants to spend a horn to end a wait. Sells horns first if the player has none.
#pragma once
#include "kit/windows.h"
#include "shop/shop_widgets.h"

namespace shop {

class BoostWindow : public SellingWindow {
 public:
  BoostWindow(Parent, kit::Context&, Checkout&, std::function<void()> confirmed);

 private:
  void fill();
  void addUses(bool isReady);
  void addConfirmation();
  void addHorns();
  const std::function<void()> confirmed;
  Group* content;
};

}
