// The windows of one warehouse, of all warehouses, and of an army that has outgrown them.
#pragma once
#include "base/windows/building_window.h"
#include "kit/pane.h"
#include "player/home_base.h"
#include "player/player.h"

namespace base {

// One warehouse: its capacity at this level.
class WarehouseWindow : public BuildingWindow {
 public:
  WarehouseWindow(engine::Parent, kit::Context&, int building);
};

// All four places for warehouses, with the button that builds or upgrades each.
class WarehousesWindow : public kit::Popup {
 public:
  // `isOverview`: false if the window opens because there is no room for new units.
  WarehousesWindow(engine::Parent, kit::Context&, bool isOverview);

 private:
  void place(kit::Pane, int number, const player::Building*);
  player::Player& player;
};

// The player owns more units than there is room for. The window stays open until enough of them are sold.
class ExcessWindow : public kit::Popup {
 public:
  ExcessWindow(engine::Parent, kit::Context&);

 private:
  void draw();
  player::Player& player;
  engine::ScrollView* list;
  kit::TextShadow* used;
};

}
