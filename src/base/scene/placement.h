// Buildings that the player builds, moves or tears down, and the purchase of more land.
#pragma once
#include "base/open_base.h"
#include "base/scene/collector.h"
#include "base/scene/destroy_area.h"
#include "kit/overlays.h"
#include "player/home_base.h"
#include "player/player.h"

namespace base {

// The player has chosen a building to build, in the menu, the shop or a prize.
struct NewBuilding {
  int dictBuildingId = 0;
};

class Placement : public engine::Owner {
 public:
  Placement(Site&, Hud&, Traffic&, Collector&);
  void extend(const kit::LocationExtending&);

 private:
  void enlarge(const store::Price&);
  void grow();  // shows all the land that the player has
  void begin(int kind);
  void askForLand(const store::dict::Building&);  // when the building fits nowhere
  void wait(BuildingView&);                       // lets a new building wait until the player drags it
  void look();                                    // shows whether it could stand where it waits
  void moving(const BuildingMoving&);
  void lifted(BuildingView&);
  void lighten();
  void takeBack(BuildingView&);
  void callOff();  // takes back a new building that still waits
  void dropped(BuildingView&);
  bool isNew(const BuildingView&) const;  // it has no place yet
  // Before a new building is put down for medals.
  void askToPay(BuildingView&, home::BaseCell);
  void settle(BuildingView&, home::BaseCell);  // puts it down there
  void returnTo(BuildingView&);                // to its stored place; a new one is taken back
  bool buy(BuildingView&, const player::BuildingPlace&);
  void tearDown(BuildingView&);
  void deliver(int kind);  // a building that the shop has sold
  void placeBought(int kind);
  void hideArea();

  Site& site;
  Hud& hud;
  Traffic& traffic;
  Collector& collector;
  kit::Context& context;
  player::Player& player;
  BuildingDestroyArea* area;
  kit::BlackoutScreen* dark = nullptr;  // while a new building waits for its first drag
  engine::Ref<BuildingView> waiting;    // that building
  engine::Ref<kit::Hint> hint;          // why it can't stand there
  engine::Task backKey;                 // takes the new building back
  int size;                             // of the land shown
};

}
