#pragma once
#include "kit/window.h"

namespace progress {

// A timed event: what can be won, how far the player is, and the way to its quests.
class EventWindow : public kit::Popup {
 public:
  EventWindow(kit::Parent, kit::Context&, int event);

 private:
  void drawPrizes(kit::Context&, std::vector<int> quests);
};

}
