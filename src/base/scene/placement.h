#pragma once
#include "base/open_base.h"
#include "base/scene/collector.h"
#include "base/scene/destroy_area.h"
#include "kit/overlays.h"
#include "player/home_base.h"
#include "player/player.h"

namespace base {

// Somebody has chosen a building to build: the menu, the shop, a prize.
struct NewBuilding {
  int dictBuildingId = 0;
};

// The player's changes of his base: buildings that come, move and go, and more land.
class Placement : public engine::Owner {
 public:
  Placement(Site&, Hud&, Traffic&, Collector&);
  void extend(const kit::LocationExtending&);

 private:
  void enlarge(const store::Price&);
  void grow();  // the land shown, to what the player has
  void begin(int kind);
  void askForLand(const store::dict::Building&);  // it fits nowhere
  void wait(BuildingView&);                       // a new one, for a finger that drags it
  void look();                                    // whether it could stand where it waits
  void moving(const BuildingMoving&);
  void lifted(BuildingView&);
  void lighten();
  void takeBack(BuildingView&);
  void callOff();  // a new building that still waits
  void dropped(BuildingView&);
  bool isNew(const BuildingView&) const;  // it has no place yet
  // Before it settles there and costs medals.
  void askToPay(BuildingView&, home::BaseCell);
  void settle(BuildingView&, home::BaseCell);  // stands there from now on
  void returnTo(BuildingView&);                // to its stored place; a new one is taken back
  bool buy(BuildingView&, const player::BuildingPlace&);
  void tearDown(BuildingView&);
  void deliver(int kind);  // what the shop has sold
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
  engine::Task backKey;                 // calls it off
  int size;                             // of the land shown
};

}
