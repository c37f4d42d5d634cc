#pragma once
#include "kit/windows.h"
#include "shop/shop_widgets.h"
#include "store/goods.h"

namespace shop {

// The player wanted to pay more than he has. Tells how much is missing and offers a pack that helps, or leads
// to the shop.
class NoMoneyWindow : public SellingWindow {
 public:
  NoMoneyWindow(Parent, kit::Context&, Checkout&, const kit::open::NoMoney&);

 private:
  void addResources(const kit::open::NoMoney&);
  void addBuilding();
  void addPacks(const std::vector<const Product*>&);
  void toShop(store::Currency);
  void buy(const Product&);
};

}
