// Windows for one warehouse, for all warehouses, and for units without room in a warehouse.
#pragma once
#include "base/windows/building_window.h"
#include "kit/pane.h"
#include "player/home_base.h"
#include "player/player.h"

namespace base {

class WarehouseWindow : public BuildingWindow {
 public:
  WarehouseWindow(engine::Parent, kit::Context&, int building);
};

// Shows the four places for warehouses, with buttons that build or upgrade them.
class WarehousesWindow : public kit::Popup {
 public:
  // `isOverview`: false if the window opens because there is no room for new units.
  WarehousesWindow(engine::Parent, kit::Context&, bool isOverview);

 private:
  void place(kit::Pane, int number, const player::Building*);
  player::Player& player;
};

// Opens when the player owns more units than the warehouses hold. Offers to sell units or to get more room.
class ExcessWindow : public kit::Popup {
 public:
  ExcessWindow(engine::Parent, kit::Context&);

 private:
  void rebuild();
  player::Player& player;
  engine::ScrollView* list;
  kit::Label* used;
};

}
