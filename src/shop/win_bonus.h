#pragma once
#include "kit/windows.h"
#include "player/player.h"
#include "shop/shop_widgets.h"

namespace shop {

// Steel for an online victory, shown when the player comes home: as much as a train of his would bring. With
// premium it is twice as much, also when he buys premium right here.
class WinBonusWindow : public SellingWindow {
 public:
  WinBonusWindow(Parent, kit::Context&, Checkout&);
  static int amount(const player::Player&);

 private:
  void draw();
  void addBlock(Vec at, bool isPremium);
  void addOffer();
  const int steel;
  Group* view = nullptr;
};

}
