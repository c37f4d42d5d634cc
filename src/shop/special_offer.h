// A special offer: a bundle of goods that is sold until a certain time. Its type decides its look.
#pragma once
#include "kit/countdown.h"
#include "kit/windows.h"
#include "player/offers.h"
#include "shop/shop_widgets.h"
#include "store/dictionary.h"

namespace shop {

class SpecialOfferWindow : public SellingWindow {
 public:
  SpecialOfferWindow(Parent, kit::Context&, Checkout&, player::Offer, bool isEmbedded);
  bool isOver() const { return offer.time_end <= player.now(); }

 private:
  void addGoods(float top, float height, int columns);
  void addBuyButton(const Pane&);
  void buy();
  // Adds the time left and the purchase button. `text`: name of a text above the button, in which "#" stands
  // for `days`.
  void addTimeAndPrice(const char* text = nullptr, int days = 0);
  void fillFactory(), fillMissions(), fillEvent(), fillPremiumEnds(), fillGeneral();
  void addSkill(Pane, const store::dict::General& leaving, const store::dict::General& next,
                std::size_t skill);

  const player::Offer offer;
  kit::Button* buyButton = nullptr;
};

}
