// When a lesson is due. Rules without pictures: callers all over the base name a lesson and the occasion
// (case 1 to 3); where the player has got that far, TutorialStep goes out, and the base shows the lesson.
// When tutorial() returns, the lesson has been shown or not.
#pragma once
#include "engine/owner.h"
#include "player/player.h"

namespace kit {

struct LessonRule {
  int step, occasion;
  bool (*isDue)(const player::Player&);
  bool forcibly;  // comes back every time; else it is shown once
};

const LessonRule* lessonRule(int step, int occasion);  // none: nothing is taught there
void tutorial(engine::Bus&, const player::Player&, int step, int occasion);

// The set of lessons that the player has seen (setting `tutorial_steps`).
bool isLessonPassed(const player::Player&, int step);
void passLesson(player::Player&, int step);
inline bool isTutorialOff(const player::Player& player) { return player.getSetting("no_tutorial") == 1; }

}
