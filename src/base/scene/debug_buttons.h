#pragma once
#include "base/scene/site.h"
#include "player/player.h"

namespace base {

// For whoever tries out the base: buttons that bring at once what a player waits for.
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
