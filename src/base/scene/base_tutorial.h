#pragma once
#include "base/scene/hud.h"
#include "kit/tutor.h"
#include "player/player.h"

namespace base {

// Shows the lessons of the base, each once, and points at what they speak of.
class BaseTutorial : public engine::Owner {
 public:
  BaseTutorial(Site&, Hud&);
  void greet(bool isFromBattle);  // the first words to a new player, else what is due at this moment
  bool hasTaught() const { return isShown; }

 private:
  void show(int step, bool forcibly);
  kit::Target named(int step);
  bool isPin(engine::Vec onScreen) const;
  bool hasJustTaken() const;
  void closed(int step, kit::LessonEnd);
  void point(int step);  // at what a lesson spoke of
  void light(int step, kit::Target, float size, const char* words = "press_button");
  void light(int step, const BuildingView*, bool isAgain = false);
  const BuildingView* worthUpgrading(int kind) const;

  Site& site;
  Hud& hud;
  kit::Context& context;
  player::Player& player;
  engine::Task waiting;
  bool isShown = false;         // a lesson, during this visit
  engine::Ms tookAt = -60'000;  // when he took goods while the officer spoke, or his light shone
};

}
