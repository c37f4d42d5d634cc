#pragma once
#include "kit/countdown.h"
#include "kit/windows.h"
#include "player/offers.h"
#include "shop/shop_widgets.h"
#include "store/dictionary.h"

namespace shop {

// The offer of the day: a bundle of goods that is sold until a certain hour. Its type decides how it looks.
class SpecialOfferWindow : public SellingWindow {
 public:
  SpecialOfferWindow(Parent, kit::Context&, Checkout&, player::Offer, bool isEmbedded);
  bool isOver() const { return offer.time_end <= player.now(); }

 private:
  void addGoods(float top, float height, int columns);
  void addCountdown(Vec at);
  kit::Button& addBuy(Vec at, std::string label = {});
  void buy();
  void addStrip();  // time left, and the button
  void fillFactory(), fillMissions(), fillEvent(), fillPremiumEnds(), fillGeneral();
  void addSkill(const store::dict::General& leaving, const store::dict::General& next, std::size_t skill,
                float y);

  const player::Offer offer;
  kit::Button* purchase = nullptr;
};

}
