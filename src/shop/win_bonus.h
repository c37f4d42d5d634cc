// Gives steel for an online victory, as much as a train brings. Premium doubles it, even if the player buys
// premium time in this window.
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
