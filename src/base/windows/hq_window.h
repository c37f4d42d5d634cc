#pragma once
#include "base/windows/building_window.h"
#include "player/player.h"

namespace base {

// What all headquarters together allow, now and after the next level; who the player is and how he fares.
class HQWindow : public BuildingWindow {
 public:
  HQWindow(engine::Parent, kit::Context&, int building);

 private:
  void drawLimits();
  void drawPlayer();
  engine::Group* profile = nullptr;
};

// The headquarters stand in the way of what the player has just tried: where he stands and what helps.
class HQLimitsWindow : public kit::Popup {
 public:
  HQLimitsWindow(engine::Parent, kit::Context&, int kind);  // of the building that is held up; 0: the land

 private:
  void draw();
  void upgrade(int headquarters);
  std::string untilFree(int limit) const;
  player::Player& player;
  const int kind;
  engine::Group* content;
};

}
