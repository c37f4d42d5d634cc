// The lessons of the home base: when each is due, and what it points at.
#pragma once
#include <cstdint>
#include <span>

#include "engine/owner.h"
#include "player/player.h"
#include "store/goods.h"

namespace home {

enum class Due : std::uint8_t {
  inTurn,  // due because of the player's progress
  next     // due after an event, such as a battle or a finished research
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
  bool isOnce = false;               // true: players who have passed the lesson don't get it again
  bool isShortWhenRepeated = false;  // once passed, only a short hint appears, which doesn't block the screen
  Test isUseful = nullptr;           // whether the player can do now what the lesson asks; null: always
  int mission = 0;                   // Due::inTurn also requires that the player has reached this mission
  Test isInTurn = nullptr, isNext = nullptr;  // the tests for Due::inTurn and Due::next; null: never due
};
std::span<const BaseLesson> baseLessons();
const BaseLesson& baseLesson(int step);  // empty if the lesson doesn't belong to the base

struct LessonIsDue {
  int step = 0;
  bool isRepeated = false;  // show it even if the player has passed it
};
// Whether the lesson is due and the player can do now what it asks.
bool isDue(const player::Player&, int step, Due);
// Sends LessonIsDue if isDue().
void teachIfDue(engine::Bus&, const player::Player&, int step, Due);
bool canFollow(const player::Player&, int step);  // the player can do now what the lesson asks
// Whether the player can pay this price and still has enough for the next steps: coins for the tank factory
// and the first research, steel for the next mission's army. Players who lack coins or steel get offers for
// real money, so a lesson mustn't make them spend too much.
bool canSpare(const player::Player&, store::Price);

}
