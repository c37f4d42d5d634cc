/*
 * Runs scripted mission events in small battles on maps drawn with characters, and checks where
 * the units end up. Most tests fill a setup with a map, placed units, a mission goal and script
 * events, step the battle for some simulated time, and then count units or look at their state.
 * Other tests cover allied units after the player's army is lost, calls for reinforcements, and
 * equal results from equal seeds. Cells count from 1, with x first. Where a test needs sudden
 * losses, it sets hit points to 0 through BattleInternals instead of waiting for a fight.
 */
#include <gtest/gtest.h>

#include "battle/air_support.h"
#include "battle/blast.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/path_cache.h"
#include "battle/path_queue.h"
#include "battle/projectiles.h"
#include "battle/world.h"
#include "tests/battle/field.h"

using namespace battle;
using core::Cell;

namespace {
// field.h explains the characters.
const std::vector<std::string> LAND = {"111.................",  //
                                       "111.................",  //
                                       "111........2222.....",  //
                                       "...........2222.....",  //
                                       "...........22222....",  //
                                       ".............2H.....",  //
                                       "....................",  //
                                       "..............TT....",  //
                                       ".....333............",  //
                                       ".....333............",  //
                                       ".........lll........",  //
                                       "wwwwwwwwwwwwwwwwwwww",  //
                                       "4444444445..........",  //
                                       "...................."};

// Counts units of both sides, so a test must keep the player's units of the same kind out of the
// zone. Soldiers inside a building are left out, even if its cell belongs to the zone.
int standing(const Battle& battle, int kind, int zone) {
  int count = 0;
  for (const Unit& unit : battle.units())
    count += unit.type->id == kind && battle.map().zoneOf(unit.cell) == zone && !unit.building;
  return count;
}
}

// clang-format off
TEST(Script, CarriesOutEveryKindOfEvent) {
  using field::FIELD_GUN, field::FLAK, field::LAUNCHER, field::MINER, field::RECRUIT, field::SHIP, field::TANK, field::TRACTOR;
  using Units = std::vector<MissionEvent::Entry>;
  // One row of the table: `units` come with the event, while `level` holds the units that stand on
  // the map from the start. `done` must become true within the time limit and still be true at the
  // end.
  struct Case {
    const char* name;
    int type, from, to;
    Units units;
    std::vector<field::Placed> level;
    std::function<bool(const Battle&)> done;
  };
  // Counts all enemies, including those of the level that the event doesn't touch. So the expected
  // number is what remains after the others have vanished.
  auto enemies = [](int count) { return [=](const Battle& battle) { return battle.units().count(Side::enemy) == count; }; };
  auto garrison = [](const Battle& battle) { return battle.map().buildings()[0].garrison.size() == 2; };
  auto craters = [](const Battle& battle) { return battle.blasts().craters().size() > 1; };
  auto arrived = [](int kind, int count) { return [=](const Battle& battle) { return standing(battle, kind, 3) == count; }; };
  auto entrenched = [](const Battle& battle) {
    int men = 0;
    for (const Unit& unit : battle.units()) men += unit.inTrench;
    return men == 2;
  };
  // Men still aboard the ship don't count, and the others must stand in row 11, the row of LAND
  // with the characters "lll".
  auto ashore = [](const Battle& battle) {
    int men = 0;
    for (const Unit& unit : battle.units()) men += unit.type->id == RECRUIT && !unit.carriedBy && unit.cell.y == 11;
    return men == 3;
  };
  // Example for the first tractor row: the gun and the tank make two enemies, and the tractor
  // makes three. When the tractor has left with the gun, only the tank remains, which is the
  // expected count of 1.
  const std::vector<Case> cases{
      {"spawn and go", 1, 1, 3, {{TANK, 2, {}}}, {}, arrived(TANK, 2)},
      {"spawn, go and vanish", 2, 1, 3, {{TANK, 2, {}}}, {{TANK, 2, {16, 1}}}, enemies(1)},
      {"those standing there go", 3, 1, 3, {}, {{RECRUIT, 2, {2, 2}}}, arrived(RECRUIT, 1)},
      {"and vanish", 4, 1, 3, {}, {{TANK, 2, {2, 2}}}, enemies(0)},
      {"air raid", 5, 1, 3, {{field::BOMBER, 2, {}}}, {}, craters},
      {"parachutes", 5, 1, 3, {{field::TRANSPORT, 1, {}}}, {}, enemies(5)},
      {"a tractor comes for a gun", 6, 1, 3, {{TRACTOR, 1, {}}}, {{FLAK, 2, {7, 10}}, {TANK, 2, {16, 1}}}, enemies(1)},
      {"a tractor comes beside the gun", 6, 5, 4, {{TRACTOR, 1, {}}}, {{FLAK, 2, {9, 13}}, {TANK, 2, {16, 1}}}, enemies(1)},
      {"a tractor standing there fetches it", 7, 1, 3, {}, {{TRACTOR, 2, {2, 2}}, {FLAK, 2, {7, 10}}},
       [](const Battle& battle) { return standing(battle, FLAK, 1) == 1 && !field::unitOf(battle, FLAK, Side::enemy)->pulledBy; }},
      {"into a house", 8, 1, 2, {{RECRUIT, 2, {}}}, {}, garrison},
      {"those standing there into a house", 9, 1, 2, {}, {{RECRUIT, 2, {1, 1}}, {RECRUIT, 2, {2, 2}}}, garrison},
      {"rockets", 10, 1, 3, {{LAUNCHER, 2, {}}}, {{LAUNCHER, 2, {2, 2}}}, craters},
      {"dig in", 11, 1, 1, {}, {{TANK, 2, {2, 2}}}, [](const Battle& battle) { return field::unitOf(battle, TANK, Side::enemy)->dug; }},
      {"mines", 12, 1, 3, {{MINER, 3, {}}}, {{MINER, 2, {2, 2}}}, [](const Battle& battle) { return battle.mines().all().size() == 2; }},
      {"into a trench", 13, 1, 9, {{RECRUIT, 2, {}}}, {}, entrenched},
      {"a landing", 14, 4, 5, {{SHIP, 1, {RECRUIT, RECRUIT, RECRUIT}}}, {}, ashore}};
  for (const auto& [name, type, from, to, units, level, done] : cases) {
    auto setup = field::setup(LAND, level);
    setup.script = {{.id = 1, .kind = core::EventKind(type), .zoneFrom = from, .zoneTo = to, .units = units}};
    setup.mission.primary = {core::GoalKind::fewLosses, 0, 99};
    setup.army = {{TANK, 1, {20, 14}}};
    setup.rules.unitsSeekTargets = false;
    Battle battle(setup);
    // Some conditions already hold before the event begins. In "spawn, go and vanish" the level
    // has one enemy tank, so enemies(1) would end the loop below at once if the event didn't get
    // these seconds to bring its two tanks.
    field::run(battle, 3);
    while (battle.time() < 300000 && !done(battle)) battle.step();
    // The result must last, not just appear for a moment: units that only pass through the zone
    // fail the check after these 20 seconds.
    field::run(battle, 20);
    EXPECT_TRUE(done(battle)) << name << ": " << battle.units().count(Side::enemy) << " units";
  }
}

// Zone 3 has two cells on the mainland, at x = 15 and 16 in row 3, and four on an island at x = 19
// and 20, with water around it. All eight tanks must leave zone 1, although no path leads to the
// island. The player's tank stands in row 4, outside zone 1, so it doesn't disturb the count.
TEST(Script, SendsUnitsOnlyWhereAPathLeads) {
  auto setup = field::setup({"111..............wwww", "111..............w33w", "111...........33.w33w", ".................wwww"});
  setup.mission.primary = {core::GoalKind::fewLosses, 0, 99};
  setup.army = {{field::TANK, 1, {1, 4}}};
  setup.script = {{.id = 1, .kind = core::EventKind::come, .zoneFrom = 1, .zoneTo = 3, .units = {{field::TANK, 8, {}}}}};
  setup.rules.unitsSeekTargets = false;
  auto old = std::make_shared<PathCacheFile>();  // for an older map, where tanks could reach {19, 2}
  // The key is the event's id with the kind of unit, and each of the eight tanks gets one path.
  // All these paths end on the island.
  old->events[{1, field::TANK}].assign(8, {{1, 1}, {19, 2}});
  // The first round has no stored paths, the second has the outdated ones. Both must give the same
  // result.
  for (const auto& paths : {std::shared_ptr<PathCacheFile>(), old}) {
    setup.paths = paths;
    Battle battle(setup);
    field::run(battle, 60);
    EXPECT_EQ(battle.units().count(Side::enemy), 8);
    EXPECT_EQ(standing(battle, field::TANK, 1), 0);
  }
}

// Units are numbered in the order of the level file. Soldiers in a house are counted where the file has the
// house. Mines aren't counted.
TEST(Script, NumbersUnitsLikeTheLevelFile) {
  auto setup = field::setup(LAND, {{63, 2, {9, 9}}, {field::FLAK, 2, {7, 10}}}, {field::RECRUIT, 2});
  setup.script = {{.id = 1, .kind = core::EventKind::comeForGun, .zoneFrom = 1, .zoneTo = 3, .units = {{field::TRACTOR, 1, {}}}}};
  // The battle isn't stepped at all, so the path of the event must be available right after
  // construction. If it were missing, at() would throw and the test would fail.
  const Battle battle(setup);
  EXPECT_EQ(battle.eventPaths().events.at({1, field::TRACTOR}).at(0).goalObject, 2);
}

// If the allied units waited for the enemy, these battles would never end.
TEST(Script, SendsAlliesToTheEnemyWhenTheArmyIsLost) {
  // One ally is a soldier on land and the other a ship in row 13, so both ways of moving are
  // tried. Only the end of the battle is checked, not the winner, because the ally may lose.
  for (const field::Placed& ally : std::vector<field::Placed>{{field::RECRUIT, 1, {1, 1}}, {field::SHIP, 1, {5, 13}}}) {
    auto setup = field::setup(LAND, {ally, {field::TANK, 2, {20, 1}}});
    setup.mission.primary = {core::GoalKind::destroyAll};
    setup.army = {{field::TANK, 1, {20, 14}}};
    Battle battle(setup);
    field::run(battle, 30);
    EXPECT_EQ(field::unitOf(battle, ally.kind)->cell, ally.cell) << "allied units must stay in place while the player has an army";
    // This empties the player's army but spares the ally and the enemy, which the computer leads.
    for (Unit& unit : BattleInternals::of(battle).units)
      if (!unit.isLedByComputer()) unit.hp = 0;
    field::run(battle, 120);
    EXPECT_TRUE(battle.over()) << ally.kind;
  }
}

TEST(Script, LeavesThePlayersUnitsWhereTheyStand) {
  for (const auto kind : {core::EventKind::moveAndLeave, core::EventKind::digIn}) {
    auto setup = field::setup(LAND, {{field::RECRUIT, 1, {1, 1}}, {field::RECRUIT, 2, {20, 1}}});
    setup.mission.primary = {core::GoalKind::destroyAll};
    setup.army = {{field::TANK, 1, {2, 2}}};
    setup.script = {{.id = 1, .kind = kind, .zoneFrom = 1, .zoneTo = 3, .side = Side::own}};
    setup.rules.unitsSeekTargets = false;
    Battle battle(setup);
    field::run(battle, 60);
    // With digIn, the allied soldier and the player's tank both remain, which makes 2. With
    // moveAndLeave, the soldier walks off and vanishes, so only the tank is left, though it stands
    // in zone 1 too.
    EXPECT_EQ(battle.units().count(Side::own), kind == core::EventKind::digIn ? 2 : 1);
    const Unit* tank = field::unitOf(battle, field::TANK, Side::own);
    EXPECT_TRUE(tank && !tank->dug && tank->cell == Cell(2, 2)) << int(kind);
  }
}

TEST(Script, AllowsReinforcementsWhenFewGroupsAreLeft) {
  auto setup = field::setup({"sssssssss", "sssssssss", "sssssssss", "sssssssss", "........."});
  setup.army = {{field::TANK, 1, {1, 5}}};
  // The three entries become groups 10, 11 and 12 in this order. The checks and the order for air
  // support below rely on these numbers.
  setup.reinforcements = {field::TANK, field::SHIP, field::BOMBER};
  Battle battle(setup);
  // Counts only units on spawn cells, so reinforcements that appear elsewhere fail the test.
  const auto count = [&](int group) {
    int units = 0;
    for (const Unit& unit : battle.units()) units += unit.group == group && battle.map().is(unit.cell, SPAWN);
    return units;
  };
  for (int call = 0; call < 2; ++call) {  // the second call has no effect
    battle.give({Side::own, Controller::local, order::Reinforce{}});
    EXPECT_EQ(count(10), 5);
    EXPECT_EQ(count(11), 6) << "a ship must bring five soldiers";
    ASSERT_EQ(battle.air().wings().size(), 1u);
    EXPECT_EQ(battle.air().wings()[0].count, 3);
    EXPECT_FALSE(battle.mayReinforce());
  }
  // Removes the tanks, the ship and its soldiers, but not the planes: they wait as a wing and
  // aren't among the units.
  for (Unit& unit : BattleInternals::of(battle).units)
    if (unit.group >= 10) unit.hp = 0;
  field::run(battle, 1);
  EXPECT_FALSE(battle.mayReinforce()) << "planes are still waiting";
  // Sending group 12 off uses up the last waiting reinforcement, and only then may the player call
  // again.
  battle.give({Side::own, Controller::local, order::AirSupport{12, {5, 5}}});
  field::run(battle, 1);
  EXPECT_TRUE(battle.mayReinforce());
}

// Each kind of event happens once a minute, for ten minutes. The battles run in turn, one frame each. If they
// shared data by mistake, `first` and `second` would differ.
TEST(Battle, RunsTheSameWithTheSameSeedAndOrders) {
  using namespace field;
  auto setup = field::setup(LAND, {{FLAK, 2, {7, 10}}, {LAUNCHER, 2, {2, 2}}, {MINER, 2, {3, 1}}});
  setup.rules.winCondition = BattleRules::WinCondition::campaign;
  setup.mission.primary = {core::GoalKind::fewSupportLosses, 0, 99};
  // Makes 140 events, one every 4 seconds within each minute: kind 1 starts at 4 seconds and kind
  // 14 at 56. The last one starts at 9 × 60 + 56 = 596 seconds, just inside the 600 that are run.
  for (int kind = 1; kind <= 14; ++kind)
    for (int again = 0; again < 10; ++again)
      setup.script.push_back({.id = int(setup.script.size()) + 1, .kind = core::EventKind(kind), .triggerTime = kind * 4.0 + again * 60, .zoneFrom = kind == 14 ? 4 : 1,
                              .zoneTo = kind == 13 ? 9 : kind == 14 ? 5 : kind == 8 ? 2 : 3,
                              .units = {{kind == 5 ? BOMBER : kind == 6 ? TRACTOR : kind == 14 ? SHIP : again % 2 ? TANK : RECRUIT, 2, {RECRUIT}}},
                              .side = again % 3 ? Side::enemy : Side::own});
  for (int place = 0; place < 12; ++place) setup.army.push_back({place % 2 ? SLOW_TANK : FIELD_GUN, 1, {8 + place, 14}});
  auto otherSetup = setup;
  otherSetup.seed = 2;
  Battle first(setup), second(setup), other(otherSetup);
  for (int moment = 1; moment <= 600; ++moment) {
    if (moment % 20 == 0)
      for (Battle* battle : {&first, &second, &other}) {
        // The list holds the units of both sides, although the order is given for Side::own. The
        // ids come from the same battle that gets the order. The goal moves from x = 4 after 20
        // seconds to x = 19 after 600.
        std::vector<UnitId> all;
        for (const Unit& unit : battle->units()) all.push_back(unit.id);
        battle->give({Side::own, Controller::local, order::Move{all, {4 + moment / 40, 8}}});
      }
    for (int frame = 0; frame < 60; ++frame)
      for (Battle* battle : {&first, &second, &other}) battle->step();
    // Comparing after each second, and stopping at the first difference, shows when the battles
    // parted.
    ASSERT_EQ(first.hash(), second.hash()) << "after " << moment << " seconds";
  }
  EXPECT_FALSE(first.over());
  // A hash that ignored the course of the battle would pass every comparison above. The battle
  // with another seed rules this out.
  EXPECT_NE(first.hash(), other.hash());
}
