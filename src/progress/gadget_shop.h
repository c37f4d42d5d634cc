#pragma once
#include "kit/payments.h"
#include "kit/window.h"
#include "player/player.h"
#include "progress/gadget_card.h"
#include "store/dictionary.h"

namespace progress {

// Tells the store what the player gets for his money. Once, at the start.
void sellGadgets(kit::Payments&, player::Player&);

// Gadgets for real money, all at one price, in four groups.
class GadgetShop : public kit::Popup {
 public:
  GadgetShop(Parent, kit::Context&, kit::Payments&);

 private:
  void buy(const store::dict::GadgetOffer&);
  kit::Payments& payments;
  bool isBuying = false;
};

}
