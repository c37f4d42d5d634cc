#pragma once
#include "player/offers.h"
#include "shop/parts.h"
#include "shop/units_shop.h"

namespace shop {

// The units shop: its panel is wider than the window and scrolls sideways.
class TechShopWindow : public kit::Popup {
 public:
  TechShopWindow(Parent, kit::Context&, Provider&, std::optional<player::Offer>);
};

}
