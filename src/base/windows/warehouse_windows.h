#pragma once
#include "base/windows/building_window.h"
#include "kit/pane.h"
#include "player/home_base.h"
#include "player/player.h"

namespace base {

// One warehouse: how much it holds, now and after its next level.
class WarehouseWindow : public BuildingWindow {
 public:
  WarehouseWindow(engine::Parent, kit::Context&, int building);
};

// All four places for warehouses: what stands there, and what would make more room.
class WarehousesWindow : public kit::Popup {
 public:
  WarehousesWindow(engine::Parent, kit::Context&, bool isOverview);  // else: a purchase has found them full

 private:
  void place(kit::Pane, int number, const player::Building*);
  player::Player& player;
};

// The player owns more units than there is room for. Stays until enough of them are sold.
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
