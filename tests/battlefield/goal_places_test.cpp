/*
 * Checks which places on the map the player is pointed to, which of them count as threatened, and
 * when a battle counts as quiet. The tests are tables: each case builds its own battle from a
 * setup, lets it run for a few steps so that units can see and move, and then asks one or two
 * functions about it. The name of the case is printed when an expectation fails. Enemies in the
 * second table are spawned after the battle was built, because they need a duty or an order from
 * the bot.
 */
#include "battlefield/goal_places.h"

#include <gtest/gtest.h>

#include "battle/world.h"
#include "tests/battle/field.h"

using core::GoalKind;

TEST(GoalPlaces, PointToWhatIsLeftOfTheObjective) {
  auto rows = field::openField(60, 30);
  // Rows and columns count from 0, cells from 1. So zone 1 has two parts: the single cell {5, 5},
  // and the block from {44, 21} to {55, 26} that the next line adds.
  rows[4][4] = '1';
  for (int y = 20; y < 26; ++y) rows[std::size_t(y)].replace(43, 12, 12, '1');
  rows[10][14] = 'H';
  // The first of these two enemies stands inside the block of the zone, the second one two columns
  // outside it.
  const std::vector<field::Placed> two = {{9, 2, {55, 25}}, {9, 2, {57, 25}}};
  std::vector<field::Placed> many = two;
  // Five more enemies at {40, 5} to {48, 5}. Seen from the army at {10, 10}, the one at {40, 5} is
  // the nearest of all seven, so it is expected as the first place when many hide.
  for (int i = 0; i < 5; ++i) many.push_back({9, 2, {40 + 2 * i, 5}});
  const struct {
    const char* what;
    battle::Goal goal;
    std::vector<field::Placed> enemies;
    std::size_t places;
    bool isSearched;
    core::Cell army{10, 10}, first{};  // `first`: cell of the first place; {}: any
    field::Garrison garrison = {};
  } CASES[] = {
      {"the last two stand together", {.kind = GoalKind::destroyAll}, two, 1, true},
      {"the last two stand apart", {.kind = GoalKind::destroyAll}, {many.front(), many.back()}, 2, true},
      {"many hide", {.kind = GoalKind::destroyAll}, many, 1, true, {10, 10}, {40, 5}},
      {"some of many are seen", {.kind = GoalKind::destroyAll}, many, 0, false, {36, 5}},
      {"one of two places resists",
       {.kind = GoalKind::clearZone, .zone = 1},
       two,
       1,
       true,
       {10, 10},
       {49, 23}},
      {"the last enemies hide in the zone where the army stands",
       {.kind = GoalKind::clearZone, .zone = 1},
       two,
       1,
       true,
       {44, 21},
       {55, 25}},
      {"the last two sit in a house", {.kind = GoalKind::destroyAll}, {}, 1, true, {10, 10}, {}, {9, 2}},
      {"the place to reach has no defenders",
       {.kind = GoalKind::reachEmptyZone, .zone = 1},
       {},
       2,
       false,
       {10, 10}},
      {"both have to be held", {.kind = GoalKind::holdZone, .zone = 1}, {}, 2, false},
  };
  for (const auto& test : CASES) {
    battle::BattleSetup setup = field::setup(rows, test.enemies, test.garrison);
    setup.mission.primary = test.goal;
    setup.army.push_back({9, 1, test.army});
    battle::Battle battle(std::move(setup));
    // The units need some steps to notice each other. Otherwise the case in which some of many
    // enemies are seen would look like the one in which all of them hide.
    for (int i = 0; i < 30; ++i) battle.step();
    const auto places = battlefield::goalPlaces(battle);
    EXPECT_EQ(places.size(), test.places) << test.what;
    // The check for an empty list keeps front() valid. A wrong number of places has already been
    // reported above, and the remaining cases still run.
    if (test.first != core::Cell{} && !places.empty()) {
      EXPECT_EQ(core::cellAt(places.front().at), test.first) << test.what;
    }
    EXPECT_EQ(battlefield::isSearching(battle), test.isSearched) << test.what;
  }
}

TEST(GoalPlaces, AreInDangerWhenMoreEnemiesComeThanGuardsCanStop) {
  using battle::Side;
  auto rows = field::openField(60, 30);
  // The place to hold is the single cell {10, 10}. An enemy at {18, 10} is therefore 8 cells away,
  // and one at {50, 10} is 40 cells away.
  rows[9][9] = '1';
  const struct {
    const char* what;
    core::Cell enemy, goal, own;
    int enemies;
    std::size_t places;
    bool isAssault = false;  // the enemies belong to an attack of the mission's script
    int guard = field::RECRUIT;
  } CASES[] = {{"stands near", {18, 10}, {}, {40, 20}, 1, 0},
               {"passes by", {18, 10}, {26, 10}, {40, 20}, 1, 0},
               {"comes", {25, 10}, {10, 10}, {40, 20}, 1, 1},
               {"comes from afar", {50, 10}, {10, 10}, {40, 20}, 1, 0},
               {"gathers", {32, 10}, {18, 10}, {40, 20}, 1, 1},
               {"has gathered", {18, 10}, {}, {40, 20}, 1, 1, true},
               {"gather before a guard", {18, 10}, {}, {12, 10}, 2, 0, true, field::TANK},
               {"gather before too few", {18, 10}, {}, {12, 10}, 5, 1, true, field::TANK},
               {"meets a guard", {16, 10}, {10, 10}, {12, 10}, 1, 0, false, field::TANK},
               {"meets too few", {16, 10}, {10, 10}, {12, 10}, 4, 1, false, field::TANK},
               {"is there", {11, 11}, {}, {12, 10}, 1, 1}};
  for (const auto& test : CASES) {
    battle::BattleSetup setup = field::setup(rows);
    setup.mission.primary = {.kind = GoalKind::holdZone, .zone = 1};
    setup.army.push_back({test.guard, 1, test.own});
    battle::Battle battle(std::move(setup));
    std::vector<battle::UnitId> enemies;
    for (int i = 0; i < test.enemies; ++i) {
      // The guard is always of the other kind: tanks attack a recruit, and recruits attack a tank.
      // That is why one or two attackers are no danger to the tank, while four or five are. They
      // are lined up downwards, starting at the cell of the case.
      auto& unit = battle::BattleInternals::of(battle).units.spawn(
          {.kind = test.guard == field::TANK ? field::RECRUIT : field::TANK,
           .side = Side::enemy,
           .cell = test.enemy + core::Cell{0, i}});
      // A duty marks the unit as a part of a scripted attack. It then counts as a threat even
      // while it stands still 8 cells away, where a unit without a duty doesn't.
      if (test.isAssault) unit.duty = std::make_unique<battle::Duty>();
      enemies.push_back(unit.id);
    }
    // An empty goal means that the enemies stay where they are. The order comes from the bot,
    // since the enemies aren't the player's units.
    if (test.goal != core::Cell{})
      battle.give({Side::enemy, battle::Controller::bot, battle::order::Move{enemies, test.goal}});
    for (int i = 0; i < 10; ++i) battle.step();
    EXPECT_EQ(battlefield::placesInDanger(battle).size(), test.places) << test.what;
  }
}

TEST(GoalPlaces, AreQuietWhileNoUnitFightsOrMoves) {
  const struct {
    const char* what;
    GoalKind goal;
    core::Cell enemy, way;
    bool isQuiet;
    float firedMs = 0;
  } CASES[] = {{"the player's soldiers stand still", GoalKind::destroyAll, {50, 10}, {}, true},
               {"they march", GoalKind::destroyAll, {50, 10}, {20, 20}, false},
               {"an enemy is in sight", GoalKind::destroyAll, {10, 13}, {}, false},
               {"a wall lies between them", GoalKind::destroyAll, {13, 10}, {}, true},
               {"a gun shells them from afar", GoalKind::destroyAll, {50, 10}, {}, false, 3000},
               {"a clock runs", GoalKind::holdZone, {50, 10}, {}, false}};
  auto rows = field::openField(60, 30);
  // A wall of three cells, {11, 9} to {11, 11}, directly beside the soldier at {10, 10}. It hides
  // the enemy at {13, 10}, but not the one at {10, 13}, although both are three cells away.
  for (std::size_t y = 8; y < 11; ++y) rows[y][10] = '#';
  for (const auto& test : CASES) {
    battle::BattleSetup setup = field::setup(rows, {{field::TRACTOR, 2, test.enemy}});
    setup.mission.primary = {.kind = test.goal};
    setup.army.push_back({field::RECRUIT, 1, {10, 10}});
    battle::Battle battle(std::move(setup));
    const battle::UnitId man = field::unitOf(battle, field::RECRUIT)->id;
    if (test.way != core::Cell{}) battle.give({.what = battle::order::Move{{man}, test.way}});
    auto& units = battle::BattleInternals::of(battle).units;
    // Set in every case, but 0 in all except the one with the gun, whose 3000 ms must outlast the
    // steps below.
    units.find(field::unitOf(battle, field::TRACTOR, battle::Side::enemy)->id)->gunSeenMs = test.firedMs;
    for (int i = 0; i < 30; ++i) battle.step();
    EXPECT_EQ(battlefield::isQuiet(battle), test.isQuiet) << test.what;
  }
}

// The main objective ends the battle. So the player has to reach the secondary objective first.
TEST(GoalPlaces, KeepTheSecondaryObjectiveOpenWhileItsEnemiesLive) {
  const struct {
    const char* what;
    battle::Goal secondary;
    bool isOpen;
  } CASES[] = {{"its kind lives", {.kind = GoalKind::destroyKind, .unitKind = 9}, true},
               {"its kind has fallen", {.kind = GoalKind::destroyKind, .unitKind = 2}, false},
               {"is about losses", {.kind = GoalKind::fewLosses, .number = 5}, false}};
  for (const auto& test : CASES) {
    // One enemy of kind 9 is the whole opposition. So the objective against kind 9 is open, and
    // the one against kind 2 has nobody left to destroy.
    battle::BattleSetup setup = field::setup(field::openField(20, 20), {{9, 2, {15, 15}}});
    setup.mission.secondary = test.secondary;
    setup.army.push_back({9, 1, {4, 4}});
    EXPECT_EQ(!battlefield::secondaryPlaces(battle::Battle(std::move(setup))).empty(), test.isOpen)
        << test.what;
  }
}
