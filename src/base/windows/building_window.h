// The base class of windows about a building. It draws the name and level at the top and the upgrade at the
// bottom, with a free area between them.
#pragma once
#include "engine/widgets.h"
#include "home/deals.h"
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
  static constexpr engine::Vec ROOM{870, 424};  // size of the free area; (0, 0) is its upper left corner
  engine::Group& room() { return *inner; }
  engine::ScrollView& list();  // creates a list in the free area, at the first call
  // Writes fixed titles above the columns of the list. Call addColumns() before list().
  void addColumns(const std::vector<std::string>& titles, float left, float pitch);
  engine::Group& drawHorns(engine::Group&);
  void onNewLevel(std::function<void()> redraw);  // when an upgrade of the building ends
  // Locks a new button for a moment, because a tap may be meant for what was there before.
  static void ignoreEarlyTaps(kit::Button&, engine::Ms time = 500);
  // Shows a lesson about the upgrade button if the player can upgrade now and has enough money left afterwards
  // (home::canSpare). Returns false if no lesson is shown.
  bool guideToUpgrade(int lesson, std::string words = {});

  player::Player& player;
  const int building;
  const player::Building& row() const { return *player.homeBase.buildings.find(building); }

 private:
  void follow();
  void addLevel();  // the badge at the top
  void upgradePressed();
  void beginUpgrade();
  void addUpgrade();
  bool isForSale() const;
  void addLevelsOffer(kit::Pane);
  const Gain gain;
  std::tuple<int, bool, bool> shown;  // level; whether the upgrade is available; whether the player can pay
  engine::Group *inner, *edge;
  kit::Button* upgradeButton = nullptr;
  engine::ScrollView* scroll = nullptr;
  float top = 0;  // y of the list's upper edge
};

}
