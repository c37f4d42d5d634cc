// Windows that explain, sell or give premium time.
#pragma once
#include "kit/open_windows.h"
#include "player/player.h"
#include "shop/shop_widgets.h"
#include "store/goods.h"

namespace shop {

// The periods of premium time that are sold on this device, the longest first.
std::vector<const Product*> premiumOffers(engine::App&, const player::Player&);
// Chooses one of premiumOffers() at random, for windows with prizes that premium doubles. Leaves out the
// period of one week if the player has ever bought something for real money. Null: there is no offer.
const Product* choosePremiumOffer(engine::App&, player::Player&);
// Like premiumOffers(), but the week costs less. On iOS it costs the same.
std::vector<const Product*> cheaperPremiumOffers(engine::App&, const player::Player&);
// For the cheaper week of cheaperPremiumOffers(), returns the week at its usual price. Otherwise null.
const Product* usualPremiumOffer(engine::App&, const player::Player&, const Product&);

// The four advantages of premium, side by side; returns a group for each, from left to right.
std::vector<Group*> addAdvantages(Group&, kit::Context&);

class PremiumBonusesWindow : public SellingWindow {
 public:
  PremiumBonusesWindow(Parent, kit::Context&, Checkout&, const kit::open::PremiumBonuses&);

 private:
  void addOffer(const Pane&, const Product&);
  const kit::open::PremiumBonuses request;
};

class PremiumWindow : public SellingWindow {
 public:
  PremiumWindow(Parent, kit::Context&, Checkout&);
};

class FreePremiumWindow : public SellingWindow {
 public:
  FreePremiumWindow(Parent, kit::Context&, Checkout&);
};

class MorePrizesWindow : public SellingWindow {
 public:
  MorePrizesWindow(Parent, kit::Context&, Checkout&, const kit::open::MorePrizes&);

 private:
  void addCard(Pane, const store::Goods&, bool isDoubled);
  bool isBuying = false;  // the player is buying premium, so closing the window is no refusal
};

}
