/*
 * Runs battles without a window and counts the shots to see who fires under which rules. The first
 * test lets two sides face each other without orders under each set of rules. The second drives a
 * Staging, in which units wait for orders, through targets, rounds, saving and loading.
 */
#include <gtest/gtest.h>

#include "battle/staging.h"
#include "devtools/test_battle.h"
#include "tests/battle/field.h"

using battle::Side, battle::Unit;

namespace {

// The player's soldiers, and enemy tanks in their sight.
battle::BattleSetup skirmish(battle::BattleRules rules) {
  auto setup = field::setup(field::openField(30, 30, 's'));
  setup.rules = std::move(rules);
  for (int i = 0; i < 5; ++i) {
    setup.army.push_back({.kind = field::RECRUIT, .cell = {10, 8 + 2 * i}});
    setup.army.push_back({.kind = field::TANK, .cell = {15, 8 + 2 * i}, .side = Side::enemy});
  }
  return setup;
}

// Steps the battle until the time is up or the battle is over. Events are read after every step.
// With a staging, fireRounds has to come before the step, so that ordered rounds are fired in it.
int shots(battle::Battle& battle, double seconds, battle::Staging* staging = nullptr) {
  int count = 0;
  for (const double end = battle.time() + seconds * 1000; battle.time() < end && !battle.over();) {
    if (staging) staging->fireRounds();
    battle.step();
    for (const auto& event : battle.events()) count += std::holds_alternative<battle::event::Shot>(event);
  }
  return count;
}

}

TEST(BattleRules, DecideWhetherUnitsFireWithoutOrders) {
  struct Case {
    std::string name;
    battle::BattleRules rules;
    bool fire;  // without orders
  };
  std::vector<Case> cases = {{"campaign", battle::campaignRules(), true},
                             {"online", battle::onlineRules(), true},
                             {"arena", battle::arenaRules(), true},
                             {"staging", battle::stagingRules(), false}};
  // The test battles bring their own rules, and their unitsSeekTargets says whether shots are
  // expected.
  for (const auto& test : devtools::testBattles())
    cases.push_back({test.name, test.rules, test.rules.unitsSeekTargets});
  for (const Case& test : cases) {
    battle::Battle battle(skirmish(test.rules));
    // Makes sure that all the soldiers were placed, as a count of no shots would mean little on an
    // empty field.
    ASSERT_EQ(battle.units().count(Side::own), 5) << test.name;
    EXPECT_EQ(shots(battle, 60) > 0, test.fire) << test.name;
  }
}

TEST(Staging, KeepsUnitsWaitingForOrders) {
  auto setup = field::setup(field::openField(60, 60));
  setup.rules = battle::stagingRules();
  battle::Battle battle(setup);
  battle::Staging staging(battle);
  const auto at = [](int x, int y) { return core::centre({x, y}); };
  const auto tank = staging.add(field::TANK, Side::own, at(5, 5), 16);
  const auto prey = staging.add(field::SLOW_TANK, Side::enemy, at(50, 50), 3);
  // Enough for the target to survive all the rounds below.
  staging.setHitPoints(prey, 1e5f);
  staging.add(field::BOMBER, Side::enemy, at(30, 30));
  // An unknown kind and a place outside the field of 60 by 60 cells both add nothing.
  EXPECT_FALSE(staging.add(99999, Side::own, at(5, 5)));
  EXPECT_FALSE(staging.add(field::TANK, Side::own, at(500, 5)));
  EXPECT_EQ(shots(battle, 5, &staging), 0);

  // While time stands still, a path is found, but the unit doesn't move.
  using battle::Controller;
  battle.give({Side::own, Controller::local, battle::order::Move{{prey}, {40, 50}}});
  battle.searchPath();
  ASSERT_TRUE(battle.units().alive(prey)->path);
  EXPECT_EQ(battle.units().alive(prey)->cell, (core::Cell{50, 50}));
  staging.clearOrders();
  EXPECT_FALSE(battle.units().alive(prey)->path);

  // The tank has to drive up to its target first, hence the 40 seconds. It fires the three ordered
  // rounds and no more.
  staging.setTarget({tank}, prey);  // far out of its range
  staging.setRounds({tank}, 3);
  EXPECT_EQ(shots(battle, 40, &staging), 3);
  for (int again = 0; again < 2; ++again) {  // without reloading
    staging.setRounds({tank}, 1);
    EXPECT_EQ(shots(battle, 1, &staging), 1);
  }
  // Each unit is ordered to fire twice. The launcher fires five rockets each time. The TRACTOR is unarmed.
  for (const auto& [kind, fired] :
       {std::pair{field::RECRUIT, 2}, {field::TRACTOR, 0}, {field::HOWITZER, 2}, {field::LAUNCHER, 10}}) {
    const auto unit = staging.add(kind, Side::own, at(10, 10), 1);
    staging.setTarget({unit}, prey);
    staging.setRounds({unit}, 2);
    EXPECT_EQ(shots(battle, 30, &staging), fired);
    // Removes the unit, so that only the tank is left when the player's units are counted below.
    staging.explode({unit});
  }

  staging.turn(tank, 1);
  EXPECT_EQ(battle.units().alive(tank)->pictureFacing(), 1);
  const std::string saved = staging.save();
  // A text that can't be loaded must leave the battle as it was.
  EXPECT_FALSE(staging.load("nothing"));
  EXPECT_EQ(staging.save(), saved);
  EXPECT_TRUE(staging.load(saved));
  EXPECT_EQ(staging.save(), saved);
  EXPECT_EQ(battle.units().count(Side::own), 1);
  for (const Unit& unit : battle.units()) EXPECT_GT(unit.group, 0);  // so that they can be selected together

  staging.startPlanes();
  EXPECT_EQ(battle.air().planes().size(), 1u);
  // The bomber now counts among the planes, which leaves the slow tank as the only enemy unit.
  EXPECT_EQ(battle.units().count(Side::enemy), 1);
}
