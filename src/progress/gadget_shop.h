#pragma once
#include "kit/payments.h"
#include "kit/window.h"
#include "progress/gadget_card.h"

namespace progress {

// Tells the store what the player gets for his money. Once, at the start.
void sellGadgets(kit::Payments&, data::Data&);

// Gadgets for real money, all at one price, in four groups.
class GadgetShop : public kit::Popup {
 public:
  GadgetShop(Parent, kit::Context&, kit::Payments&);

 private:
  void buy(const data::dict::GadgetOffer&);
  kit::Context& context;
  kit::Payments& payments;
  bool isBuying = false;
};

}
