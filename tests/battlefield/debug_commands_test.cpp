/*
 * Sends spawn requests over the app's bus and counts the units on both sides, to prove that debug
 * commands work while their object is alive and end with its scope.
 */
#include <gtest/gtest.h>

#include "battle/units.h"
#include "battlefield/debug_commands.h"
#include "tests/battle/field.h"
#include "tests/kit/game.h"

TEST(DebugCommands, AddsUnitsOnlyWhileItExists) {
  kit::Game game;
  auto setup = field::setup({"ss....", "......", "......", "......", "......", "......"}, {});
  setup.army = {{field::TANK, 1, {1, 1}}};
  battle::Battle battle(setup);
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  const auto enemies = [&] { return battle.units().count(battle::Side::enemy); };
  const battlefield::SpawnUnit wish{field::TANK, battle::Side::enemy, core::Cell{4, 4}};
  {
    battlefield::DebugCommands debugCommands(game.stage, view, {});
    game.app.bus.send(wish);
    // The unknown kind must add nobody: the counts below stay at one enemy and one own unit.
    game.app.bus.send(battlefield::SpawnUnit{.kind = 99999});
  }
  EXPECT_EQ(enemies(), 1);
  EXPECT_EQ(battle.units().of(battle::Side::own).size(), 1u);
  game.app.bus.send(wish);
  EXPECT_EQ(enemies(), 1);
  EXPECT_EQ(field::unitOf(battle, field::TANK, battle::Side::enemy)->hp, 10000);
}
