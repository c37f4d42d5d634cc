// The window of a timed event: its prizes, the player's progress, and a button that leads to its quests.
#pragma once
#include "kit/pane.h"
#include "kit/window.h"

namespace progress {

class EventWindow : public kit::Popup {
 public:
  EventWindow(kit::Parent, kit::Context&, int event);

 private:
  void drawPrizes(kit::Pane, std::vector<int> quests);
};

}
