// The window after an online victory of a player who is in a clan. It shows the prize, and the player gives
// points to the clan's power, wisdom or wealth (clan_growth.h).
#pragma once
#include "clans/clan_growth.h"
#include "kit/pane.h"
#include "kit/window.h"

namespace clans {

class GrowthWindow : public kit::Popup {
 public:
  // No prize: the player got it at an earlier visit, and only the points are left.
  GrowthWindow(kit::Parent, kit::Context&, const api::ClanGrowth&, const std::optional<store::Goods>& prize);
  void hide(bool = false) override;

 private:
  void draw();
  void drawLine(kit::Pane, int line);
  void give(int line);
  const api::ClanGrowth clan;
  int left;                // points to give
  std::vector<int> given;  // lines from 1, in the order of the taps
  kit::Group* content;
};

void addGrowth(kit::Context&);  // makes kit::open::ClanSpoils open this window

}
