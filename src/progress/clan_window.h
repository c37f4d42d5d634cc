#pragma once
#include "kit/window.h"
#include "progress/clan_growth.h"

namespace progress {

// After a victory for his clan: the prize that the player has got, and the points that he gives to its lines.
class ClanWindow : public kit::Popup {
 public:
  ClanWindow(kit::Parent, kit::Context&, const api::ClanGrowth&, const store::Goods& prize);

 private:
  void draw();
  void give(int line);
  kit::Context& context;
  const api::ClanGrowth clan;
  int left;                // points to give
  std::vector<int> given;  // lines from 1, in the order of the taps
  kit::Group* content;
};

}
