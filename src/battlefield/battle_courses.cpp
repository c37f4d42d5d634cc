#include "battlefield/battle_courses.h"

#include "core/edition.h"
#include "core/lessons.h"
#include "player/lessons.h"
#include "player/player.h"
#include "player/records.h"

namespace battlefield {

namespace lesson = core::lesson;

using enum Occasion;
using Lesson = BattleLesson;

namespace {
constexpr engine::Ms MARCH = 3000;         // the player watches the units before the next words
constexpr engine::Ms GERMAN_MARCH = 5000;  // the same, in the first German mission
constexpr engine::Ms SHOWN = 700;          // before the officer speaks about a gun that was just sighted

std::vector<Lesson> firstBattle(int welcome, int wellDone, engine::Ms delay) {
  return {{.when = begins,
           .help = welcome,
           .to = Lesson::firstSquad,
           .progress = 1,
           .savedAs = lesson::FIRST_SQUAD},
          {.when = squadChosen, .to = Lesson::goal, .progress = 3},
          {.when = ordered,
           .help = wellDone,
           .to = Lesson::secondSquad,
           .progress = 4,
           .pausesBattle = true,
           .delay = delay},
          {.when = squadChosen, .to = Lesson::goal, .progress = 6},
          {.when = ordered},
          {.when = gunSeen,
           .help = lesson::ENEMY_GUN,
           .to = Lesson::gun,
           .progress = 7,
           .pausesBattle = true,
           .delay = SHOWN},
          {.when = ordered}};
}

// Lessons: select the first squad and send it to the goal.
std::vector<Lesson> theGoal(int welcome = 0) {
  return {{.when = begins, .help = welcome, .to = Lesson::firstSquad},
          {.when = squadChosen, .to = Lesson::goal},
          {.when = ordered}};
}
// Lessons: send three squads to the goal, because the first squad alone would be lost.
std::vector<Lesson> allToTheGoal(int welcome = 0) {
  std::vector<Lesson> lessons = theGoal(welcome);
  for (int follower = 0; follower < 2; ++follower) {
    lessons.back().to = Lesson::strongSquad;
    lessons.back().pausesBattle = true;  // pauses the battle, so that the squads set out together
    lessons.insert(lessons.end(), {{.when = squadChosen, .to = Lesson::goal}, {.when = ordered}});
  }
  return lessons;
}
// Lessons: let the planes bomb the enemy's guns, then send two squads to the goal.
std::vector<Lesson> airStrike() {
  return {{.when = begins, .help = lesson::AIR_STRIKE, .to = Lesson::firstSquad},
          {.when = squadChosen, .to = Lesson::action},
          {.when = actionPressed, .to = Lesson::guns},
          {.when = ordered},
          {.when = bombed, .to = Lesson::strongSquad},
          {.when = squadChosen, .to = Lesson::goal},
          {.when = ordered, .to = Lesson::strongSquad},
          {.when = squadChosen, .to = Lesson::goal},
          {.when = ordered}};
}

struct Course {
  int edition, mission;
  bool needsPlanes = false;  // the course is for planes in the first squad; a ready army has none there
  bool (*isDue)(const player::Player&);
  std::vector<Lesson> lessons;
  std::optional<store::NumberKey> startedAs = {};  // this setting becomes 1 when the course begins
};

template <int HELP>
bool isNew(const player::Player& player) {
  return !player.lessons.isPassed(HELP);
}
bool isUnfought(const player::Player& player) {
  return player.getSetting("last_tutorial_step2") < core::FIRST_BATTLE_FOUGHT;
}
bool isUnwon(const player::Player& player) {
  return !player.records.reachedObjectives(3).contains(core::Objective::victory);
}
bool isFirstStartOf2(const player::Player& player) { return !player.getSetting("mission2_first_start"); }
bool isFirstStartOf4(const player::Player& player) { return !player.getSetting("mission4_first_start"); }

// If several courses for a mission are due, the first one is taught.
const std::vector<Course>& courses() {
  static const std::vector<Course> all = {
      {.edition = core::SOVIETS,
       .mission = 1,
       .isDue = isUnfought,
       .lessons = firstBattle(lesson::FIRST_SQUAD, lesson::SECOND_SQUAD, MARCH)},
      {.edition = core::GERMANS,
       .mission = 1,
       .isDue = isUnfought,
       .lessons = firstBattle(lesson::FIRST_SQUAD, lesson::SECOND_SQUAD, GERMAN_MARCH)},
      {.edition = core::AMERICANS,
       .mission = 1,
       .isDue = isUnfought,
       .lessons = firstBattle(lesson::AMERICAN_FIRST_SQUAD, lesson::AMERICAN_SECOND_SQUAD, MARCH)},
      {.edition = core::SOVIETS,
       .mission = 2,
       .isDue = isNew<lesson::ARROWS>,
       .lessons = allToTheGoal(lesson::ARROWS)},
      {.edition = core::AMERICANS,
       .mission = 2,
       .isDue = isNew<lesson::ARROWS>,
       .lessons = allToTheGoal(lesson::ARROWS)},
      {.edition = core::GERMANS,
       .mission = 2,
       .isDue = isFirstStartOf2,
       .lessons = allToTheGoal(),
       .startedAs = store::NumberKey("mission2_first_start")},
      {.edition = core::SOVIETS,
       .mission = 3,
       .needsPlanes = true,
       .isDue = isNew<lesson::AIR_STRIKE>,
       .lessons = airStrike()},
      {.edition = core::SOVIETS, .mission = 3, .isDue = isUnwon, .lessons = allToTheGoal()},
      {.edition = core::GERMANS,
       .mission = 3,
       .isDue = isNew<lesson::ARROWS>,
       .lessons = allToTheGoal(lesson::ARROWS)},
      {.edition = core::AMERICANS, .mission = 3, .isDue = isUnwon, .lessons = allToTheGoal()},
      {.edition = core::SOVIETS,
       .mission = 4,
       .isDue = isFirstStartOf4,
       .lessons = theGoal(),
       .startedAs = store::NumberKey("mission4_first_start")}};
  return all;
}
}

std::vector<Lesson> dueLessons(player::Player& player, int mission, bool isReadyArmy) {
  for (const Course& course : courses())
    if (course.edition == player.edition.party && course.mission == mission &&
        !(course.needsPlanes && isReadyArmy) && course.isDue(player)) {
      if (course.startedAs) player.setSetting(*course.startedAs, 1);
      return course.lessons;
    }
  return {};
}

}
