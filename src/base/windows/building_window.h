// The common base of all windows of buildings: name and level at the top, the upgrade at the bottom, and a
// free area between them.
#pragma once
#include "engine/widgets.h"
#include "home/orders.h"
#include "kit/pane.h"
#include "kit/window.h"
#include "kit/windows.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/goods.h"

namespace base {

class BuildingWindow : public kit::Popup {
 public:
  using Gain = std::string (*)(const kit::Context&, int building);  // describes what the next level brings
  BuildingWindow(engine::Parent, kit::Context&, int building, Gain);

 protected:
  static constexpr engine::Vec ROOM{870, 424};  // the free area; its origin is the upper left corner
  engine::Group& room() { return *inner; }
  engine::ScrollView& list();  // fills the free area from the first call on
  // Titles above the list that don't scroll. Call it before list().
  void addColumns(const std::vector<std::string>& titles, float left, float pitch);
  engine::Group& drawHorns(engine::Group&);  // shows the player's horns
  void shortOf(store::Price);                // tells the player what is missing
  // Locks a button that has just appeared for a moment, because a tap may still be meant for what was there
  // before.
  static void waitsForNewTaps(kit::Button&);
  // Lights the upgrade button. False: the upgrade isn't available, or the player can't spare its price.
  bool guideToUpgrade(int lesson, std::string words = {});

  player::Player& player;
  const int building;
  const player::Building& row() const { return *player.homeBase.buildings.find(building); }

 private:
  void follow();     // updates the upgrade while the window is open
  void drawLevel();  // the badge at the top, and the upgrade
  void upgrade();
  void beginUpgrade();
  void addUpgrade();
  bool isForSale() const;
  void addLevelsOffer(kit::Pane);
  const Gain gain;
  std::tuple<int, bool, bool> shown;  // level; is the next one available? can the player pay for it?
  engine::Group *inner, *edge;
  kit::Button* upgradeButton = nullptr;
  engine::ScrollView* scroll = nullptr;
  float top = 0;  // of the list
};

// Registers all windows of this room.
void addWindows(kit::Context&);

}
