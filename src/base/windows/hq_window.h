// The window of a headquarters, and the window about the limits that depend on all headquarters of the player.
#pragma once
#include "base/windows/building_window.h"
#include "player/player.h"

namespace base {

// Shows the limits now and after the next level, and the player's profile.
class HQWindow : public BuildingWindow {
 public:
  HQWindow(engine::Parent, kit::Context&, int building);

 private:
  void drawLimits(kit::Pane);
  void drawPlayer();
  void drawStatus(kit::Pane);
  void drawStatistics(kit::Pane);
  engine::Group* profile;
};

// Opens when a limit stops the player. Compares the limits with the base, and offers to build or upgrade a
// headquarters.
class HQLimitsWindow : public kit::Popup {
 public:
  // `kind`: dictionary id of the building that can't be built or upgraded; 0: the player wanted more land.
  // `hqLevel`: the headquarters' level that the building needs besides these limits. Only a new one needs it.
  HQLimitsWindow(engine::Parent, kit::Context&, int kind, int hqLevel = 0);

 private:
  void rebuild();
  void drawRow(kit::Pane, int i, int present);  // limit number `i`
  void addOffers(kit::Pane);
  void upgrade(int headquarters);
  std::string untilFree(int limit) const;
  player::Player& player;
  const int kind, hqLevel;
  engine::Group* content;
};

}
