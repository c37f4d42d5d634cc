// The lessons of the home base. One that is due goes out as TutorialStep, and the base shows it: when tutorial() returns,
// that has happened or not.
#pragma once
#include <cstdint>
#include <span>

#include "engine/owner.h"
#include "player/player.h"
#include "store/goods.h"

namespace kit {

enum class Due : std::uint8_t {
  inTurn,  // he has got that far; asked on each arrival, in the order of the table
  next     // what he has just done leads to it
};

struct BaseLesson {
  using Test = bool (*)(const player::Player&);
  // What lies in the base and is lit. Old is what can be upgraded.
  enum class Lit : std::uint8_t {
    none,
    battleButton,
    buildButton,
    extendButton,
    onlineButton,
    tasksButton,
    task,
    laboratory,
    oldLaboratory,
    oldHeadquarters,
    tankFactory,
    artilleryFactory,
    station
  };
  int step = 0;             // its number in core/lessons.h
  Lit lit = Lit::none;      // what it speaks of
  bool isOnce = false;      // else it comes back whenever it is due
  Test isUseful = nullptr;  // what it asks for can be paid and done now; none: always
  // When it is due, if it is useful; none: never.
  int mission = 0;  // the first one before which it is in turn
  Test isInTurn = nullptr, isNext = nullptr;
};
std::span<const BaseLesson> baseLessons();
const BaseLesson& baseLesson(int step);  // an empty one for those of other places

void tutorial(engine::Bus&, const player::Player&, int step, Due);
bool canFollow(const player::Player&, int step);  // it is useful now
// He can pay it and still has what the next battle and the first buildings need. A lesson leads to nothing else: its
// way would end at an offer for real money.
bool canSpare(const player::Player&, store::Price);

// The set of lessons that the player has seen (setting `tutorial_steps`).
bool isLessonPassed(const player::Player&, int step);
void passLesson(player::Player&, int step);
inline bool isTutorialOff(const player::Player& player) { return player.getSetting("no_tutorial") == 1; }

}
