#pragma once
#include "engine/widgets.h"
#include "home/orders.h"
#include "kit/window.h"
#include "kit/windows.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/goods.h"

namespace base {

// The frame that all windows of buildings share: name and level above, the upgrade along the bottom,
// the building's own business between them.
class BuildingWindow : public kit::Popup {
 public:
  using Gain = std::string (*)(const kit::Context&, int building);  // what its next level brings
  BuildingWindow(engine::Parent, kit::Context&, int building, Gain);

 protected:
  static constexpr engine::Vec ROOM{870, 424};  // for the business, from its upper left corner
  engine::Group& room() { return *inner; }
  engine::ScrollView& list();  // fills the room from the first call on
  // Over the list, before its first call: the titles stay while it scrolls.
  void addColumns(const std::vector<std::string>& titles, float left, float pitch);
  engine::Group& drawHorns(engine::Group&);  // how many he has
  void shortOf(store::Price);                // the player can't pay
  // A button that costs something has just come: a finger may have been on its way to what was there before.
  static void waitsForNewTaps(kit::Button&);
  // A light on the button; false: he couldn't use it now.
  bool guideToUpgrade(int lesson, std::string words = {});

  player::Player& player;
  const int building;
  const player::Building& row() const { return *player.homeBase.buildings.find(building); }

 private:
  void follow();     // what changes while it is open
  void drawLevel();  // and the upgrade to the next one
  void upgrade();
  void beginUpgrade();
  void addUpgrade();
  bool isForSale() const;
  void addLevelsOffer(engine::Group& band);
  const Gain gain;
  std::tuple<int, bool, bool> shown;  // level; the next one is available; he can pay for it
  engine::Group *inner, *edge;
  kit::Button* upgradeButton = nullptr;
  engine::ScrollView* scroll = nullptr;
  float top = 0;  // of the list
};

// All windows of the base's buildings find their place in the registry.
void addWindows(kit::Context&);

}
