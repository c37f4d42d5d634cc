// The window of the railway station. For each track it shows the cargo and arrival of the next train, with a
// slider that divides the cargo between steel and soldiers.
#pragma once
#include "base/windows/building_window.h"
#include "home/economy.h"
#include "kit/countdown.h"

namespace base {

class RailwayWindow : public BuildingWindow {
 public:
  RailwayWindow(engine::Parent, kit::Context&, int building);

 private:
  void rebuild();
  void drawTrack(kit::Pane, int track);
  void addLoad(kit::Pane, int track, int total, bool isLocked);
  void drawLocked(kit::Pane);
  home::Economy economy;
  engine::Group* tracks;
};

}
