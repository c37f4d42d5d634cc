// Everything that is sold for money, medals or gold, and what the shop gives away.
#pragma once
#include "shop/bonuses.h"
#include "shop/provider.h"

namespace shop {

class Shop : public engine::Owner {
 public:
  Shop(engine::App&, kit::Context&, kit::Payments&);
  Provider provider;  // for windows of other rooms that sell something
  Bonuses bonuses;

 private:
  template <class Request, class Window>
  void add();
  void addWindows();
  kit::Context& context;
};

}
