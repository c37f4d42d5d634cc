// The window with the gadgets that no general carries. If it was opened for an empty slot of a general, a tap
// on a gadget puts the gadget into that slot.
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
  void updateArrows();
  void leaveFor(std::function<void()> next);
  engine::ScrollView* list;
  engine::Picture *leftArrow, *rightArrow;  // arrows that show that the row continues
};

}
