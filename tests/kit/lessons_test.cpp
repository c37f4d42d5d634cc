/*
 * Tests which tutorial steps are announced for a given progress of the player. For each row, `due`
 * prepares the player of a new test game, listens on the game's bus and calls `tutorial`. The
 * answer isn't a return value: it is read from the TutorialStep event, or from its absence.
 * Preparation has to be finished before the call, as `tutorial` judges the player as he is then.
 */
#include <gtest/gtest.h>

#include "game.h"
#include "kit/events.h"
#include "kit/lessons.h"
#include "player/army.h"
#include "player/estate.h"
#include "player/quests.h"
#include "store/dictionary.h"

namespace kit {
namespace {

// A row overrides only the values it is about; the rest comes from here. With the defaults the
// player has one building of each kind used below and a single research, which is queued, not
// done.
struct Player {
  int mission = 5, balance = 100, steel = 1000, badges = 5, size = 2, netplay = 1, scenes = 9;
  int tanks = 1, guns = 1, lab = 1, labLevel = 1, hqLevel = 1, hqStatus = 0, stationLevel = 1;
  std::vector<int> researches = {1}, passed = {};
  int gunUnits = 0;
  bool isResearched = false, hasQuest3 = false;
};

// "yes": comes every time, "once": unless it was shown before, "no": isn't due.
std::string due(const Player& p, int step, int occasion) {
  Game game;
  auto& d = game.player;
  d.setSetting("current_mission", p.mission), d.setSetting("balance", p.balance),
      d.setSetting("steel", p.steel);
  d.setSetting("badges", p.badges), d.setSetting("base_location_size", p.size);
  d.setSetting("netplay_wnd_counter", p.netplay), d.setSetting("base_scene_counter", p.scenes);
  // Removes what the new game may have placed, so that only the buildings of the row count.
  d.estate.buildings.clear();
  d.estate.buildings.add({.dict_building_id = 1, .level = p.hqLevel, .status = p.hqStatus});
  d.estate.buildings.add({.dict_building_id = 7, .level = p.stationLevel});
  for (int i = 0; i < p.tanks; ++i) d.estate.buildings.add({.dict_building_id = 5});
  for (int i = 0; i < p.guns; ++i) d.estate.buildings.add({.dict_building_id = 2});
  for (int i = 0; i < p.lab; ++i) d.estate.buildings.add({.dict_building_id = 4, .level = p.labLevel});
  for (int research : p.researches)
    d.army.researches.add({.dict_research_id = research,
                           .status = p.isResearched ? player::Research::done : player::Research::queued});
  // Lessons passed here affect the result in two ways. Step 38 is due once 29 has been passed, but
  // with both 29 and 38 passed it is no longer due.
  for (int lesson : p.passed) passLesson(d, lesson);
  if (p.gunUnits) {
    // The loop keeps the last artillery unit it meets, so the test depends on the family of a unit
    // and not on its id.
    int gun = 0;
    for (const auto& unit : d.dict.units)
      if (unit.family() == core::Family::artillery) gun = unit.id;
    d.army.addUnitsNumber(gun, p.gunUnits);
  }
  if (p.hasQuest3) d.quests.quests_local.add({.quest_id = 3, .completed = 1});

  // This answer stands unless an event replaces it, so silence means that the step isn't due.
  std::string result = "no";
  // Declared after `result`, which the handler changes by reference, so the listener is gone
  // before that string is. Listening starts only now, which keeps events from the preparation out
  // of the result.
  engine::Owner ear(game.app);
  ear.listen<TutorialStep>([&](const TutorialStep& e) {
    EXPECT_EQ(e.step, step);
    result = e.forcibly ? "yes" : "once";
  });
  // The result is returned without running the game in between, so the event has to arrive during
  // this call. If it were sent later, each row would read "no".
  tutorial(game.app.bus, d, step, occasion);
  return result;
}

TEST(Lessons, ComeWhenThePlayerHasGotThatFar) {
  // Some rows test a limit from both sides: step 22 on occasion 1 is due with 50 coins and not
  // with 49. Others show that the state of the base decides: step 11 is due at size 1, but not at
  // the default size 2.
  const struct {
    const char* why;
    Player player;
    int step, occasion;
    const char* result;
  } cases[] = {
      {"no laboratory", {.lab = 0}, 4, 2, "yes"},
      {"has one", {}, 4, 2, "no"},
      {"first research", {.researches = {}}, 5, 1, "yes"},
      {"already queued", {}, 5, 1, "no"},
      {"no tank factory", {.tanks = 0}, 9, 1, "yes"},
      {"too few coins", {.balance = 19, .tanks = 0}, 9, 2, "no"},
      {"too early", {.mission = 3, .tanks = 0}, 9, 2, "no"},
      {"after a train", {.mission = 1, .balance = 20, .steel = 0, .tanks = 0}, 9, 3, "yes"},
      {"guns are there", {.researches = {1, 2}, .gunUnits = 1}, 10, 1, "once"},
      {"and then not this one", {.researches = {1, 2}, .gunUnits = 1}, 28, 2, "no"},
      {"guns are missing", {.researches = {1, 2}, .isResearched = true}, 28, 2, "once"},
      {"small base", {.size = 1}, 11, 1, "yes"},
      {"base has grown", {}, 11, 1, "no"},
      {"no medals for land", {.badges = 1, .size = 1}, 11, 2, "no"},
      {"no steel for an oil rig", {.steel = 0}, 12, 1, "no"},
      {"the first tank, once", {.isResearched = true}, 24, 2, "once"},
      {"no steel for a tank", {.steel = 0, .isResearched = true}, 24, 2, "no"},
      {"headquarters still new", {}, 13, 1, "once"},
      {"upgrade has begun", {.hqStatus = 2}, 13, 1, "no"},
      {"laboratory new", {.balance = 50}, 22, 1, "yes"},
      {"no money", {.balance = 49}, 22, 1, "no"},
      {"laboratory lags behind", {.hqLevel = 2}, 22, 2, "yes"},
      {"second tank factory", {.tanks = 2}, 24, 1, "no"},
      {"second research", {.hqLevel = 2}, 27, 1, "yes"},
      {"online battle never seen", {.netplay = 0}, 29, 1, "yes"},
      {"first missions", {.mission = 3}, 37, 2, "yes"},
      {"not enough steel for an army", {.mission = 3, .steel = 0}, 37, 2, "no"},
      {"faster trains", {.mission = 3, .steel = 0, .passed = {29}}, 38, 1, "yes"},
      {"shown before", {.mission = 3, .steel = 0, .passed = {29, 38}}, 38, 1, "no"},
      {"not the third visit", {.scenes = 7, .passed = {13}, .hasQuest3 = true}, 42, 2, "no"},
      {"third visit", {.passed = {13}, .hasQuest3 = true}, 42, 2, "yes"},
      {"nothing is taught there", {}, 6, 1, "no"},
      {"nor there", {}, 29, 2, "no"},
      {"unknown", {}, 99, 1, "no"},
  };
  // A failed row doesn't stop the others, and its message gives the step and the reason, since the
  // compared words alone wouldn't tell the rows apart.
  for (const auto& c : cases)
    EXPECT_EQ(due(c.player, c.step, c.occasion), c.result) << c.step << ": " << c.why;
}

}
}
