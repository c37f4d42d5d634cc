// The window with the gadgets that no general carries. A tap puts one into a general's empty slot.
#pragma once
#include "engine/widgets.h"
#include "kit/window.h"
#include "progress/gadget_card.h"

namespace progress {

class GadgetStock : public kit::Popup {
 public:
  GadgetStock(Parent, kit::Context&, int general, int slot);

 private:
  void addCards(int general, int slot);
  void askToTakeAll();  // asks whether to take back the gadgets of all generals
  void showMore();
  void leaveFor(std::function<void()> next);
  engine::ScrollView* list;
  engine::Picture *before, *after;  // arrows that show that the row continues
};

}
