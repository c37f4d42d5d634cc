// Tells the player how much is missing for a purchase. Offers packs that are large enough, and the shop.
#pragma once
#include "kit/windows.h"
#include "shop/shop_widgets.h"
#include "store/goods.h"

namespace shop {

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
