// The window that sells gadgets for real money.
#pragma once
#include "kit/payments.h"
#include "kit/window.h"
#include "player/player.h"
#include "progress/gadget_card.h"
#include "store/dictionary.h"

namespace progress {

// Registers gadgets as a product of the device's store. Call it once, at the start.
void sellGadgets(kit::Payments&, player::Player&);

// All gadgets have the same price, and are sorted into four groups.
class GadgetShop : public kit::Popup {
 public:
  GadgetShop(Parent, kit::Context&, kit::Payments&);

 private:
  void buy(const store::dict::GadgetOffer&);
  kit::Payments& payments;
  bool isBuying = false;
};

}
