// The panel of the units shop: a special offer, packs of units in two rows, and a gift for a friend.
#pragma once
#include "player/offers.h"
#include "shop/checkout.h"

namespace shop {

// Its width depends on the offers, so put it into a scroll view. Its origin is its upper left corner.
class UnitsShop : public engine::Group {
 public:
  UnitsShop(engine::Parent, kit::Context&, Checkout&, std::optional<player::Offer> specialOffer);
  float visibleWidth = 0;  // its width without the transparent edges of its pictures

 private:
  engine::Group& addPack(const store::dict::Product&);
  void addItem(engine::Group&, int number, const store::dict::Product&);
  float embed(engine::Node* window, float left);
  kit::Context& context;
  Checkout& checkout;
};

}
