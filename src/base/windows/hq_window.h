// The window of a headquarters. It shows the limits now and after the next level, and the player's profile.
#pragma once
#include "base/windows/building_window.h"
#include "player/player.h"

namespace base {

class HQWindow : public BuildingWindow {
 public:
  HQWindow(engine::Parent, kit::Context&, int building);

 private:
  void drawLimits(kit::Pane);
  void drawPlayer();
  void drawStatus(kit::Pane);
  void drawStatistics(kit::Pane);
  engine::Group* profile;
};

}
