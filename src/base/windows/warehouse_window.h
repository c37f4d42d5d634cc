// The window of one warehouse.
#pragma once
#include "base/windows/building_window.h"

namespace base {

class WarehouseWindow : public BuildingWindow {
 public:
  WarehouseWindow(engine::Parent, kit::Context&, int building);

 private:
  void rebuild();
  engine::Group* content;
};

}
