/*
 * Tests at which point of a player's progress the lessons of the home base fall due. A row of the
 * table describes a player by the few values that matter, and `due` turns it into a real
 * player::Player, asks isDue and baseLesson, and folds their answers into one word for the test to
 * compare. The rows share only the dictionary; a new player is made for each of them.
 */
#include <gtest/gtest.h>

#include "core/lessons.h"
#include "home/lessons.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/lessons.h"
#include "player/quests.h"
#include "store/dictionary.h"

namespace home {
namespace {

// The defaults describe a player who already has much in place, so a row names only what differs.
// Changing a default changes the meaning of the rows that don't set that field. Designated
// initializers must follow the order of declaration here: `{.labStatus = 2, .researches = {}}`
// compiles, the reverse doesn't.
struct Player {
  int mission = 5, balance = 100, steel = 1000, badges = 5, size = 2, netplay = 1, scenes = 9;
  // `tanks`, `guns` and `lab` are numbers of buildings, and 0 leaves that kind out. Status and
  // level go to each building of the kind, so `.tanks = 2, .tankStatus = 2` would give both
  // factories status 2.
  int tanks = 1, tankStatus = 0, guns = 1, lab = 1, labLevel = 1, labStatus = 0, hqLevel = 1, hqStatus = 0,
      stationLevel = 1;
  std::vector<int> researches = {1}, passed = {};
  int gunUnits = 0, rigs = 1, firstTank = 0;
  bool isResearched = false, hasQuest3 = false, areGunsOrdered = false;
  int bigQuest = 0;  // the running one
};

// "yes": the lesson is due, even if the player has seen it before. "once": only if they haven't. "no": not due.
std::string due(const Player& p, int step, Due when) {
  const core::Edition& edition = core::edition(1);
  // Being static, it is built at the first call and reused for the other rows, so the database
  // isn't loaded again for each.
  static const store::Dictionary dictionary("data/main.db", edition, "en");
  // The clock stands still at a fixed moment, so the result can't depend on when the test runs.
  player::Player d({.edition = edition, .now = [] { return player::Time(1'700'000'000); }}, dictionary);
  d.setSetting("current_mission", p.mission), d.setSetting("balance", p.balance),
      d.setSetting("steel", p.steel);
  d.setSetting("badges", p.badges), d.setSetting("base_location_size", p.size);
  d.setSetting("netplay_wnd_counter", p.netplay), d.setSetting("base_scene_counter", p.scenes);
  d.homeBase.buildings.clear();
  d.homeBase.buildings.add({.dict_building_id = 1, .level = p.hqLevel, .status = p.hqStatus});
  d.homeBase.buildings.add({.dict_building_id = 7, .level = p.stationLevel});
  for (int i = 0; i < p.tanks; ++i) d.homeBase.buildings.add({.dict_building_id = 5, .status = p.tankStatus});
  for (int i = 0; i < p.rigs; ++i) d.homeBase.buildings.add({.dict_building_id = 6});
  for (int i = 0; i < p.guns; ++i) d.homeBase.buildings.add({.dict_building_id = 2});
  for (int i = 0; i < p.lab; ++i)
    d.homeBase.buildings.add({.dict_building_id = 4, .level = p.labLevel, .status = p.labStatus});
  // One flag sets the state of the whole list: `{1, 2}` with `isResearched` gives two finished
  // entries, without it two queued ones.
  for (int research : p.researches)
    d.army.researches.add({.dict_research_id = research,
                           .status = p.isResearched ? player::Research::done : player::Research::queued});
  for (int lesson : p.passed) d.lessons.pass(lesson);
  if (p.gunUnits) {
    // Ends up as the last artillery unit in the dictionary, which spares the test a fixed unit id.
    // It would stay 0 if there were none.
    int gun = 0;
    for (const auto& unit : d.dict.units)
      if (unit.family() == core::Family::artillery) gun = unit.id;
    // An order is a single row in `units`, whatever number `gunUnits` holds, while finished guns
    // go through `addUnits` with that number. The casts to void give both branches of the
    // conditional the same type.
    p.areGunsOrdered ? void(d.army.units.add({.dict_unit_id = gun})) : void(d.army.addUnits(gun, p.gunUnits));
  }
  d.setSetting("first_tank", p.firstTank);
  d.setSetting("current_global_mission", p.bigQuest);
  if (p.hasQuest3) d.quests.quests_local.add({.quest_id = 3, .completed = 1});

  // isDue is asked first, so baseLesson is looked up only for a step that is due. Steps 6 and 99,
  // expected to have no lesson, end in "no" before that.
  return !isDue(d, step, when) ? "no" : baseLesson(step).isOnce ? "once" : "yes";
}

TEST(Lessons, AreDueInTheOrderOfProgress) {
  using enum Due;
  // Many rows stand in groups around one condition. For step 11, `.size = 1` with the default 5
  // badges gives "yes", the default size 2 gives "no", and size 1 with a single badge gives "no"
  // as well. Step 42 is refused with 7 scenes and accepted with the default 9.
  const struct {
    const char* why;
    Player player;
    int step;
    Due when;
    const char* result;
  } cases[] = {
      {"no laboratory", {.lab = 0}, 4, inTurn, "yes"},
      {"there is a laboratory", {}, 4, inTurn, "no"},
      {"first research", {.researches = {}}, 5, inTurn, "yes"},
      {"already queued", {}, 5, inTurn, "no"},
      {"the laboratory is busy with other research", {.researches = {3}}, 5, inTurn, "no"},
      {"the laboratory is closed during its upgrade", {.labStatus = 2, .researches = {}}, 5, inTurn, "no"},
      {"a tank factory stands before the first battle", {.mission = 1, .researches = {}}, 5, next, "yes"},
      {"no tank factory", {.tanks = 0}, 9, next, "yes"},
      {"too few coins", {.balance = 19, .tanks = 0}, 9, inTurn, "no"},
      {"too early", {.mission = 3, .tanks = 0}, 9, inTurn, "no"},
      {"after a train", {.mission = 1, .balance = 20, .steel = 0, .tanks = 0}, 9, next, "yes"},
      {"guns are there", {.researches = {1, 2}, .gunUnits = 1}, 10, inTurn, "once"},
      {"guns are ordered, but not ready",
       {.researches = {1, 2}, .gunUnits = 1, .areGunsOrdered = true},
       10,
       inTurn,
       "no"},
      {"guns are not missing", {.researches = {1, 2}, .gunUnits = 1}, 28, inTurn, "no"},
      {"guns are missing", {.researches = {1, 2}, .isResearched = true}, 28, inTurn, "once"},
      {"small base", {.size = 1}, 11, inTurn, "yes"},
      {"base has grown", {}, 11, inTurn, "no"},
      {"no medals for land", {.badges = 1, .size = 1}, 11, next, "no"},
      {"room for an oil rig", {}, 12, next, "yes"},
      {"a second oil rig was built before the lesson", {.rigs = 2}, 12, next, "no"},
      {"no steel for an oil rig", {.steel = 0}, 12, next, "no"},
      {"no tank was ordered yet", {.isResearched = true}, 24, inTurn, "once"},
      {"the factory is closed during its upgrade", {.tankStatus = 2, .isResearched = true}, 24, inTurn, "no"},
      {"a tank was ordered and lost",
       {.firstTank = core::lesson::TANK_ORDERED, .isResearched = true},
       24,
       inTurn,
       "no"},
      {"no steel for a tank", {.steel = 0, .isResearched = true}, 24, inTurn, "no"},
      {"steel only for the army", {.steel = 40, .isResearched = true}, 24, inTurn, "no"},
      {"headquarters still new", {}, 13, inTurn, "once"},
      {"upgrade has begun", {.hqStatus = 2}, 13, inTurn, "no"},
      {"laboratory lags behind", {.hqLevel = 2}, 22, inTurn, "yes"},
      {"laboratory is catching up", {.labStatus = 2, .hqLevel = 2}, 22, inTurn, "no"},
      {"no money", {.balance = 49, .hqLevel = 2}, 22, inTurn, "no"},
      {"second tank factory", {.tanks = 2}, 24, next, "no"},
      {"second research", {.hqLevel = 2, .isResearched = true}, 27, inTurn, "yes"},
      {"no coins for the laboratory that it needs",
       {.balance = 40, .hqLevel = 2, .isResearched = true},
       27,
       inTurn,
       "no"},
      {"online battle never seen", {.netplay = 0}, 29, inTurn, "yes"},
      {"online battle seen", {.netplay = 0, .scenes = 7, .passed = {29}}, 29, inTurn, "no"},
      {"first missions", {.mission = 3}, 37, inTurn, "yes"},
      {"not enough steel for an army", {.mission = 3, .steel = 0}, 37, inTurn, "no"},
      {"faster trains", {.mission = 3, .steel = 0, .passed = {29}}, 38, inTurn, "once"},
      {"not the third visit", {.scenes = 7, .passed = {13}, .hasQuest3 = true}, 42, inTurn, "no"},
      {"third visit", {.passed = {13}, .hasQuest3 = true}, 42, inTurn, "yes"},
      {"a big task is running", {.passed = {13}, .hasQuest3 = true, .bigQuest = 1}, 42, inTurn, "no"},
      {"headquarters upgraded unasked", {.hqLevel = 2, .hasQuest3 = true}, 42, inTurn, "yes"},
      {"this step has no lesson", {}, 6, inTurn, "no"},
      {"this lesson doesn't follow another one directly", {}, 29, next, "no"},
      {"an unknown step", {}, 99, inTurn, "no"},
  };
  for (const auto& c : cases) EXPECT_EQ(due(c.player, c.step, c.when), c.result) << c.step << ": " << c.why;
}

}
}
