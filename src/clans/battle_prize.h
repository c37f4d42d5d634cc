#pragma once
#include "kit/prize_wheel.h"
#include "player/player.h"
#include "shop/shop_widgets.h"
#include "store/goods.h"

namespace clans {

// Ten prizes for a battle against another player; the one at PRIZE is his.
// Numbers grow with the headquarters.
store::GoodsList drawBattlePrizes(const player::Player&, std::uint64_t seed);

// The wheel after an online battle: it turns once, after the first victory of the day twice. Premium players
// get everything double; who buys premium time here gets the shown prize once more, and as many turns again.
// Closed before it has turned, the same wheel comes back at the base.
class BattlePrizeWindow : public shop::SellingWindow {
 public:
  BattlePrizeWindow(engine::Parent, kit::Context&, shop::Checkout&);

 private:
  int turnsAtOnce() const { return player.getSetting("today_wins") == 1 ? 2 : 1; }
  void fill();
  void turn();
  void showPrize();
  void addCard(float x, bool isPremium);
  void addButton(std::string_view text, float y);
  void addOffer();
  store::GoodsList prizes;
  int turnsLeft;
  kit::PrizeWheel* wheel;
  engine::Group* controls;
};

void addBattlePrize(kit::Context&, shop::Checkout&);

}
