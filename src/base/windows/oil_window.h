#pragma once
#include "base/windows/building_window.h"

namespace base {

// What the rig earns, what lies in its barrels, and the button that sells it.
class OilWindow : public BuildingWindow {
 public:
  OilWindow(engine::Parent, kit::Context&, int building);

 private:
  void draw();
  engine::Group* store;
};

}
