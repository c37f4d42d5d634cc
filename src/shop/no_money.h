// The window for a player who can't pay. It shows the missing amount, and usually sells packs of the missing
// resource.
#pragma once
#include "kit/open_windows.h"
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
  void openShop(store::Currency);
  void buy(const Product&);
};

}
