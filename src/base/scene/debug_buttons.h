// Buttons for developers. They bring at once what a player would wait for: units, oil, a train, research.
#pragma once
#include "base/scene/site.h"
#include "player/player.h"

namespace base {

class DebugButtons : public engine::Group {
 public:
  DebugButtons(engine::Parent, Site&);

 private:
  void finishUnit(int factory);
  void fillBarrel();
  void finishResearch();
  void withHorn(const std::function<bool()>& action);
  Site& site;
  player::Player& player;
};

}
