#pragma once
#include "base/windows/building_window.h"
#include "home/economy.h"
#include "kit/countdown.h"

namespace base {

// Both tracks: what the next train brings, when it comes,
// and how its load is shared between steel and soldiers.
class RailwayWindow : public BuildingWindow {
 public:
  RailwayWindow(engine::Parent, kit::Context&, int building);

 private:
  void draw();
  void drawTrack(engine::Group&, int track);
  void drawLocked(engine::Group&);
  home::Economy economy;
  engine::Group* tracks;
};

}
