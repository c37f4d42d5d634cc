// The window of the units shop. It contains the panel UnitsShop, which scrolls sideways.
#pragma once
#include "player/offers.h"
#include "shop/shop_widgets.h"
#include "shop/units_shop.h"

namespace shop {

class TechShopWindow : public kit::Popup {
 public:
  TechShopWindow(Parent, kit::Context&, Checkout&, std::optional<player::Offer>);
};

}
