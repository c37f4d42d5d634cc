// The window of an oil rig: its output, its barrels and the button that sells the oil.
#pragma once
#include "base/windows/building_window.h"

namespace base {

class OilWindow : public BuildingWindow {
 public:
  OilWindow(engine::Parent, kit::Context&, int building);

 private:
  void rebuild();
  engine::Group* store;
};

}
