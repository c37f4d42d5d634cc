#pragma once
#include "kit/box_cards.h"
#include "kit/prize_wheel.h"
#include "player/player.h"
#include "progress/general_roster.h"
#include "shop/shop_widgets.h"

namespace progress {

enum Grade { standard = 1, silver, golden };

// What stands on the wheel for one turn. It always stops at PRIZE.
struct Wheel {
  std::vector<int> gadgets;  // dictionary ids; a gadget may stand there twice
  int prize() const { return gadgets[kit::PrizeWheel::PRIZE]; }
};
Wheel drawWheel(player::Player&, Grade);
// The prizes belong to the player before the wheel turns, so nothing is lost if he leaves.
// Nothing: he can't pay, or there is no gadget of this grade.
std::vector<Wheel> buyBox(player::Player&, Grade);
[[nodiscard]] bool addPrize(player::Player&, const Wheel&);

// Three boxes of gadgets for medals. The bought one opens onto a wheel that turns three times, and once more
// for premium players.
class GadgetBoxes : public shop::SellingWindow {
 public:
  GadgetBoxes(engine::Parent, kit::Context&, shop::Checkout&);

 private:
  void addBox(Grade);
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
  std::vector<Wheel> turns;  // still to come
  bool isBought = false, isPremium, hadPremiumTurn = false;
};

}
