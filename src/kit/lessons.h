// The lessons of the home base: when each is due, and what it points at.
#pragma once
#include <cstdint>
#include <span>

#include "engine/owner.h"
#include "player/player.h"
#include "store/goods.h"

namespace kit {

enum class Due : std::uint8_t {
  inTurn,  // depends on the player's progress; checked at each visit, in the order of the table
  next     // follows something that the player has just done
};

struct BaseLesson {
  using Test = bool (*)(const player::Player&);
  // What the lesson highlights in the base. `old...`: a building of level 1 if possible, else a better one.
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
  int step = 0;  // one of the numbers in core/lessons.h
  Lit lit = Lit::none;
  bool isOnce = false;      // false: it returns whenever it is due
  Test isUseful = nullptr;  // whether the player can do now what the lesson asks; null: always
  // The tests for Due::inTurn and Due::next. A lesson is due if it is useful and its test passes; null: never.
  // For Due::inTurn the player must also have reached `mission`.
  int mission = 0;
  Test isInTurn = nullptr, isNext = nullptr;
};
std::span<const BaseLesson> baseLessons();
const BaseLesson& baseLesson(int step);  // empty if the lesson doesn't belong to the base

void tutorial(engine::Bus&, const player::Player&, int step, Due);
bool canFollow(const player::Player&, int step);  // the player can do now what the lesson asks
// Whether the player can pay this and then still has enough for the next steps: the tank factory, the first
// research and an army for the next mission. Otherwise a lesson would lead to an offer for real money.
bool canSpare(const player::Player&, store::Price);

// The setting `tutorial_steps` stores which lessons the player has seen.
bool isLessonPassed(const player::Player&, int step);
void passLesson(player::Player&, int step);
inline bool isTutorialOff(const player::Player& player) { return player.getSetting("no_tutorial") == 1; }

}
