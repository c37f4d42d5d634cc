// The shop: sells goods for real money, medals or gold, and gives free bonuses.
#pragma once
#include "player/offers.h"
#include "shop/adverts.h"
#include "shop/banners.h"
#include "shop/bonuses.h"
#include "shop/checkout.h"
#include "shop/promo.h"

namespace shop {

class Shop : public engine::Owner {
 public:
  Shop(engine::App&, kit::Context&, kit::Payments&, engine::Phone&);
  Checkout checkout;  // windows outside this folder use it, too
  Bonuses bonuses;
  Promoter promoter;
  Adverts adverts;
  Banners banners;

 private:
  template <class Request, class Window>
  void add();
  void addWindows();
  void addCodes();
  void showTicket(engine::Group& view, const player::Promo&);
  void pointAtSettings(engine::Group& view);
  kit::Context& context;
};

}
