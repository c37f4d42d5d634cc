// The windows about generals and their gadgets, and the store's part in them.
#pragma once
#include "kit/payments.h"
#include "kit/windows.h"

namespace shop {
class Checkout;
}

namespace progress {

class GeneralScreens : public engine::Owner {
 public:
  GeneralScreens(engine::App&, kit::Context&, kit::Payments&, shop::Checkout&);

 private:
  engine::Ref<engine::Node> levelup;  // one promotion at a time
};

// Asked for from within this room alone.
struct OpenGadgets {  // the stock, to fill an empty slot (0 to 2)
  int general = 0, slot = 0;
};
struct OpenGadgetShop {};

}
