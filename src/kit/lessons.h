// When a lesson is due. Rules without pictures: callers all over the base name a lesson and the occasion
// (case 1 to 3); where the player has got that far, TutorialStep goes out, and the base shows the lesson.
// When tutorial() returns, the lesson has been shown or not.
#pragma once
#include "engine/owner.h"
#include "player/player.h"
#include "store/goods.h"

namespace kit {

void tutorial(engine::Bus&, const player::Player&, int step, int occasion);
bool canFollow(const player::Player&, int step);  // what the lesson asks for can be paid and done now
// He can pay it and still has what the next battle and the first buildings need. A lesson leads to nothing else: its
// way would end at an offer for real money.
bool canSpare(const player::Player&, store::Price);

// The set of lessons that the player has seen (setting `tutorial_steps`).
bool isLessonPassed(const player::Player&, int step);
void passLesson(player::Player&, int step);
inline bool isTutorialOff(const player::Player& player) { return player.getSetting("no_tutorial") == 1; }

}
