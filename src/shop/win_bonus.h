// Gives steel for an online victory when the player comes home: as much as one train brings. Premium doubles
// it, also when the player buys the premium in this window.
#pragma once
#include "kit/windows.h"
#include "player/player.h"
#include "shop/shop_widgets.h"

namespace shop {

class WinBonusWindow : public SellingWindow {
 public:
  WinBonusWindow(Parent, kit::Context&, Checkout&);
  static int amount(const player::Player&);

 private:
  void draw();
  void addBlock(Pane, bool isPremium);
  void addOffer();
  const int steel;
  Group* view = nullptr;
};

}
