#pragma once
#include "kit/windows.h"
#include "player/player.h"
#include "shop/shop_widgets.h"
#include "store/goods.h"

namespace shop {

// Periods of premium for sale on this device, the longest first.
std::vector<const Product*> premiumOffers(engine::App&, const player::Player&);
// One of them, beside prizes that it doubles. Who has bought before isn't offered a trial. Null: none is for sale.
const Product* drawPremiumOffer(engine::App&, player::Player&);
// The same where the game offers one of them by itself: there a week costs less.
std::vector<const Product*> singlePremiumOffers(engine::App&, const player::Player&);
// The same time at its usual price, if this product is such a cheaper one.
const Product* dearerPremium(engine::App&, const player::Player&, const Product&);

// On a price in medals or gold: their picture.
void addCurrency(kit::Button&, kit::Context&, const Product&);

// The four advantages, side by side; each has its place in a group, from left to right.
std::vector<Group*> addAdvantages(Group&, kit::Context&);

class PremiumBonusesWindow : public SellingWindow {
 public:
  PremiumBonusesWindow(Parent, kit::Context&, Checkout&, std::function<void()> bought);

 private:
  void addOffer(const Product&, float x);
  const std::function<void()> bought;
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
  void addCard(const store::Goods&, bool isDoubled);
  bool isWanted = false;  // premium: he is buying it, or fetches the money. The prize waits for that
};

}
