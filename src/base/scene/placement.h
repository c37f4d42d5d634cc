// Buildings that the player builds, moves or tears down, and the purchase of more land.
#pragma once
#include "base/open_base.h"
#include "base/scene/collector.h"
#include "base/scene/destroy_area.h"
#include "kit/overlays.h"
#include "player/home_base.h"
#include "player/player.h"

namespace base {

class Placement : public engine::Owner {
 public:
  Placement(Site&, Hud&, Traffic&, Collector&);

 private:
  void extend();  // the player wants more land
  void grow();    // shows all the land that the player has
  void begin(int kind);
  void askForLand(const store::dict::Building&);  // says that there is no room, and may offer more land
  void wait(BuildingView&);  // lets a new building wait until the player drags it or cancels
  void look();               // shows whether the new building could stand where it waits
  void moving(const BuildingMoving&);
  void advise(const char* text);  // shows this text at the lower edge for a while
  void lifted(BuildingView&);
  void lighten();
  void takeBack(BuildingView&);
  void callOff();  // removes the new building when the player cancels
  void dropped(BuildingView&);
  bool isNew(const BuildingView&) const;  // whether the building has no place yet
  void askToPay(BuildingView&, home::BaseCell);
  void settle(BuildingView&, home::BaseCell);  // puts the building down; the cell is its top corner
  void returnTo(BuildingView&);  // puts the building back where it stood; removes it if it is new
  bool buy(BuildingView&, const player::BuildingPlace&);
  void tearDown(BuildingView&);
  void placeBought(int kind);
  void hideArea();

  Site& site;
  Hud& hud;
  Traffic& traffic;
  Collector& collector;
  kit::Context& context;
  player::Player& player;
  BuildingDestroyArea* area;
  kit::BlackoutScreen* dark = nullptr;  // darkens the screen until the player drags or cancels a new building
  engine::Ref<BuildingView> waiting;    // the new building that the player has to drag to its place
  engine::Ref<kit::Hint> hint;          // see advise()
  engine::Task backKey;                 // lets the back key cancel the new building
  int size;                             // number of pieces of land that are shown
};

}
