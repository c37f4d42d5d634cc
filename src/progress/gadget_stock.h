#pragma once
#include "engine/widgets.h"
#include "kit/window.h"
#include "progress/gadget_card.h"

namespace progress {

// The gadgets that no general carries, to fill a slot with one of them.
class GadgetStock : public kit::Popup {
 public:
  GadgetStock(Parent, kit::Context&, int general, int slot);

 private:
  void addCards(int general, int slot);
  void askToTakeAll();  // from all generals
  void showMore();
  void leaveFor(std::function<void()> next);
  engine::ScrollView* list;
  engine::Picture *before, *after;  // arrows: more cards lie there
};

}
