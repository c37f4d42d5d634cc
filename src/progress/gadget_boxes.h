// The window that sells three kinds of boxes for medals. A box contains gadgets, which a prize wheel shows.
#pragma once
#include "kit/box_cards.h"
#include "kit/pane.h"
#include "kit/prize_wheel.h"
#include "player/player.h"
#include "progress/general_roster.h"
#include "shop/shop_widgets.h"

namespace progress {

enum Grade { standard = 1, silver, golden };

// The ten cards for one turn of the wheel. The player wins the card at PRIZE.
struct Wheel {
  std::vector<int> gadgets;  // dictionary ids; a gadget can be there several times
  int prize() const { return gadgets[kit::PrizeWheel::PRIZE]; }
};
Wheel drawWheel(player::Player&, Grade);
// Buys a box, and credits its three prizes at once, before the wheel turns. Returns an empty list if the
// player can't pay, or if there is no gadget of this grade.
std::vector<Wheel> buyBox(player::Player&, Grade);
[[nodiscard]] bool addPrize(player::Player&, const Wheel&);

// The wheel of a bought box turns three times, and once more for premium players.
class GadgetBoxes : public shop::SellingWindow {
 public:
  GadgetBoxes(engine::Parent, kit::Context&, shop::Checkout&);

 private:
  void addBox(Grade, kit::Pane box);
  void buy(Grade, store::Price);
  void open(Grade);
  void openWheel();
  void fillWheel();
  void turn();
  void showPrize();
  void showControls();
  void buyPremium(const shop::Product&);
  engine::Group *boxes, *controls = nullptr;
  kit::PrizeWheel* wheel = nullptr;
  std::array<kit::BoxCards*, 3> chests{};
  std::vector<Wheel> turns;  // turns that are left
  bool isBought = false, isPremium, hadPremiumTurn = false;
};

}
