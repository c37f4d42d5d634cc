// Tells that the base has fallen behind the campaign, and offers the next upgrade or research. If the player
// lacks medals for the upgrade, the window offers a mission where they can earn some. The game doesn't open this
// window by itself: only the developers' menu shows it.
#pragma once
#include "home/readiness.h"
#include "kit/pane.h"
#include "kit/window.h"

namespace base {

class ReadinessWindow : public kit::Popup {
 public:
  ReadinessWindow(engine::Parent, kit::Context&, const store::dict::HForce&);

 private:
  void addCards(kit::Pane);
  void addCard(kit::Pane, int step, bool isMet);
  void addStep(kit::Pane);
  void take();
  void addMission(kit::Pane words, engine::Group& card);
  const home::Readiness now;
};

}
