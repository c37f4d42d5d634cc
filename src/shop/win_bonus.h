// Shows the steel that the player has got for an online victory. Players without premium time can buy some
// here, and get the same amount again.
#pragma once
#include "kit/open_windows.h"
#include "player/player.h"
#include "shop/shop_widgets.h"

namespace shop {

class WinBonusWindow : public SellingWindow {
 public:
  WinBonusWindow(Parent, kit::Context&, Checkout&, const kit::open::OnlineWinBonus&);

 private:
  void rebuild();
  void addBlock(Pane, bool isPremium);
  void addOffer();
  const int steel;
  Group* view = nullptr;
};

}
