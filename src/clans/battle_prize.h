// The prize wheel after an online victory or draw. The player has one turn, or two after the first victory of
// the day. The player can use remaining turns later at the base. Players with premium time get each prize
// twice. Other players can buy premium time here. They then get the shown prize once more, and one or two
// more turns.
#pragma once
#include "kit/prize_wheel.h"
#include "player/player.h"
#include "player/prizes.h"
#include "shop/shop_widgets.h"

namespace clans {

class BattlePrizeWindow : public shop::SellingWindow {
 public:
  BattlePrizeWindow(engine::Parent, kit::Context&, shop::Checkout&);

 private:
  void fill();
  void turn();
  void showPrize();
  void addCard(float x, bool isPremium);
  void addButton(std::string_view text, engine::Vec at);
  void addAdvantages(engine::Vec at);  // adds a button that explains premium
  void addOffer();
  store::GoodsList goodsWithPremium() const;
  void premiumBought();
  bool hasTurns() const { return player.getSetting("prize_turns") > 0; }
  player::Wheel prizes;
  kit::PrizeWheel* wheel;
  engine::Group* controls;
};

void addBattlePrize(kit::Context&, shop::Checkout&);

}
