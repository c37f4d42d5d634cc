// The window of the units shop. It contains the panel UnitsShop, which scrolls sideways.
#pragma once
#include "player/offers.h"
#include "shop/shop_widgets.h"
#include "shop/units_shop.h"

namespace shop {

class UnitsShopWindow : public kit::Popup {
 public:
  UnitsShopWindow(Parent, kit::Context&, Checkout&, std::optional<player::Offer>);
};

}
