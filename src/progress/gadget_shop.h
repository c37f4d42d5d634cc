// The window that sells gadgets for real money.
#pragma once
#include "kit/payments.h"
#include "kit/window.h"
#include "player/player.h"
#include "progress/gadget_card.h"
#include "store/dictionary.h"

namespace progress {

// Call this once, when the game starts. From then on, kit::Payments can sell gadgets.
void sellGadgets(kit::Payments&, player::Player&);

// All gadgets have the same price. They are in four groups: for vehicles, infantry, artillery, and all units.
class GadgetShop : public kit::Popup {
 public:
  GadgetShop(Parent, kit::Context&, kit::Payments&);

 private:
  void buy(const store::dict::GadgetOffer&);
  kit::Payments& payments;
};

}
