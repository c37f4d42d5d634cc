// Shows the lessons of the home base. An officer speaks the text. After most texts, a spotlight shows the
// button or building that the lesson is about.
#pragma once
#include "base/scene/hud.h"
#include "kit/tutor.h"
#include "player/player.h"

namespace base {

class BaseLessons : public engine::Owner {
 public:
  BaseLessons(Site&, Hud&);
  void greet(bool isFromBattle);  // shows the first lesson that is due, if any
  bool hasTaught() const { return isShown; }

 private:
  void show(int step, bool isRepeated);
  kit::Target named(int step);
  bool isPin(engine::Vec onScreen) const;
  bool hasJustTaken() const;
  void closed(int step, kit::LessonEnd);
  void point(int step);  // after the text: begins the spotlight or the next lesson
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
