// Registers the windows about generals and gadgets, and sells gadgets in the app store.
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
  engine::Ref<engine::Node> promotion;  // its open window
};

struct OpenGadgets {  // opens the stock to fill an empty slot (0 to 2)
  int general = 0, slot = 0;
};
struct OpenGadgetShop {};
struct OpenGadgetBoxes {};  // bought with medals; a prize wheel decides what is inside

}
