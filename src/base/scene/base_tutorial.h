// Shows the lessons of the home base, each once, and then lights the control that the lesson was about.
#pragma once
#include "base/scene/hud.h"
#include "kit/tutor.h"
#include "player/player.h"

namespace base {

class BaseTutorial : public engine::Owner {
 public:
  BaseTutorial(Site&, Hud&);
  void greet(bool isFromBattle);  // the welcome for a new player, else the lesson that is due
  bool hasTaught() const { return isShown; }

 private:
  void show(int step, bool forcibly);
  kit::Target named(int step);
  bool isPin(engine::Vec onScreen) const;
  bool hasJustTaken() const;
  void closed(int step, kit::LessonEnd);
  void point(int step);  // lights the control that the lesson was about
  void light(int step, kit::Target, float size, const char* words = "press_button");
  void light(int step, const BuildingView*, bool isAgain = false);
  const BuildingView* worthUpgrading(int kind) const;

  Site& site;
  Hud& hud;
  kit::Context& context;
  player::Player& player;
  engine::Task waiting;
  bool isShown = false;         // a lesson was shown during this visit
  engine::Ms tookAt = -60'000;  // when the player last collected goods during a lesson
};

}
