// The window that sells three kinds of boxes for medals. A box contains gadgets, which a prize wheel shows.
#pragma once
#include "kit/card_box.h"
#include "kit/pane.h"
#include "kit/prize_wheel.h"
#include "player/player.h"
#include "player/prizes.h"
#include "shop/shop_widgets.h"

namespace progress {

using player::GadgetBox;

// The wheel of a bought box turns three times, and once more for premium players.
class GadgetBoxes : public shop::SellingWindow {
 public:
  GadgetBoxes(engine::Parent, kit::Context&, shop::Checkout&);

 private:
  void addBox(GadgetBox, kit::Pane);
  void buy(GadgetBox);
  void open(GadgetBox);
  void openWheel();
  void turn();
  void showPrize();
  void nextTurn();
  void showControls();
  void buyPremium(const shop::Product&);
  engine::Group *boxes, *controls = nullptr;
  kit::PrizeWheel* wheel = nullptr;
  std::array<kit::CardBox*, 3> cardBoxes{};
  std::vector<player::Wheel> turns;  // turns that are left
  bool isBought = false, isPremium, hadPremiumTurn = false;
};

}
