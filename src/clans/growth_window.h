// The window after an online victory of a player who is in a clan. It shows the prize, and the player gives
// points to the clan's power, wisdom or wealth (clan_growth.h).
#pragma once
#include "clans/clan_growth.h"
#include "kit/open_windows.h"
#include "kit/pane.h"
#include "kit/window.h"

namespace clans {

class GrowthWindow : public kit::Popup {
 public:
  GrowthWindow(kit::Parent, kit::Context&, const api::ClanGrowth&, const store::Goods& prize);
  void hide() override;

 private:
  void rebuild();
  void drawLine(kit::Pane, int line);
  void give(int line);
  int pointsOf(int line) const;  // with those that the player has given
  const api::ClanGrowth clan;
  int left;                      // points to give
  std::vector<int> chosenLines;  // one for each point that the player has given: 1, 2 or 3
  kit::Group* content;
};

void addGrowth(kit::Context&);  // makes kit::open::ClanSpoils open this window

}
