#pragma once
#include "base/scene/hud.h"
#include "kit/tutorial.h"
#include "player/player.h"

namespace base {

// Shows the lessons of the base, each once, and points at what they speak of.
class Teacher : public engine::Owner {
 public:
  Teacher(Site&, Hud&);
  void greet(bool isFromBattle);  // the first words to a new player, else what is due at this moment
  bool hasTaught() const { return isShown; }

 private:
  void show(int step, bool forcibly);
  void point(int step);                           // a lesson was closed
  void pointAt(const engine::Node&, float size);  // all of it takes taps
  void pointAt(Vec onScreen, float size, const char* words = "press_button");
  void pointAt(const BuildingView*, bool isAgain = false);
  const BuildingView* worthUpgrading(int kind) const;

  Site& site;
  Hud& hud;
  kit::Context& context;
  player::Player& player;
  kit::Tutorial* overlay;
  bool isShown = false;  // a lesson, during this visit
};

}
