/*
 * Checks that two devices, each with its own battle, agree through reports alone. A Reporter
 * watches one Battle, and the reports that its step returns are either passed to applyReport of
 * another Battle or only counted. Two tests use a reporter on a single battle, one connects two
 * battles by hand without delay, and three let field::Pair play both devices over a line with
 * delay. Unit numbers are the same on both devices, so the tests look units up by number and take
 * ids only from the battle in which they use them.
 */
#include <gtest/gtest.h>

#include "battle/damage.h"
#include "battle/map.h"
#include "battle/peer/report.h"
#include "battle/peer/reporter.h"
#include "tests/battle/open_field.h"
#include "tests/battle/pair.h"

using namespace battle;
using core::Cell;

// One device carries out the orders, the other one only gets the reports.
TEST(Reporter, KeepsTheOtherDeviceUpToDate) {
  // Builds the same eight units for either device. The size of the army before each push gives the
  // numbers 1 to 8 in the order of the list, so the miner is number 7 on both devices.
  const auto device = [](bool isHost) {
    auto setup = field::onlineSetup(
        field::level({"..........", "..........", "..==......", "..........", ".....H....", ".........."}));
    setup.online.isHost = isHost;
    for (auto [kind, cell] : {std::pair<int, Cell>{field::TANK, {1, 1}},
                              {field::RECRUIT, {2, 5}},
                              {field::RECRUIT, {3, 6}},
                              {field::TRACTOR, {8, 1}},
                              {field::FLAK, {10, 3}},
                              {field::LAUNCHER, {10, 6}},
                              {field::MINER, {1, 6}},
                              {field::RECRUIT, {6, 1}}}) {
      // On the host, only the miner is an enemy. Because the guest gets the opposite sides, the
      // miner is the guest's only own unit.
      const Side side = kind == field::MINER ? Side::enemy : Side::own;
      setup.army.push_back({.kind = kind,
                            .cell = cell,
                            .side = isHost ? side : other(side),
                            .number = int(setup.army.size()) + 1});
    }
    return setup;
  };
  Battle here(device(true)), there(device(false));
  Reporter reporter(here), answers(there);
  auto id = [&](int number) { return here.units().byNumber(number)->id; };
  auto unit = [&](int number) -> const Unit& { return *there.units().byNumber(number); };
  here.give({.what = order::Dig{{id(1)}, true}});
  here.give({.what = order::EnterBuilding{{id(2)}, here.map().buildings()[0].id}});
  here.give({.what = order::EnterTrench{{id(3)}, here.map().trenches()[0].id}});
  here.give({.what = order::Hook{id(4), id(5)}});
  here.give({.what = order::SetLying{{id(8)}, true}});
  // Reports are applied after the other battle's step, so they can affect its movement only from
  // the next frame on. The answers are inspected but never applied to `here`.
  for (int frame = 0; frame < 60 * 12; ++frame) {
    here.step();
    there.step();
    for (const Report& report : reporter.step()) there.applyReport(report);
    // The other device reports only its own unit, and the damage that it has counted.
    for (const Report& answer : answers.step())
      if (const auto* stands = std::get_if<report::UnitPlace>(&answer))
        EXPECT_EQ(stands->number, 7);
      else
        EXPECT_TRUE(std::holds_alternative<report::HitPoints>(answer)) << answer.index();
  }
  EXPECT_TRUE(unit(1).dug);
  EXPECT_TRUE(unit(2).building);
  EXPECT_TRUE(unit(3).inTrench);
  EXPECT_EQ(unit(4).pulls, unit(5).id);
  EXPECT_TRUE(unit(8).lying) << "the other device counts the hits on this soldier";
  EXPECT_LT(unit(7).hp, unit(7).type->hp) << "unit 7 must lose hit points on the device of its own player";
}

// The fire makes soldiers lie down and stops tanks. So both devices must show it at the same units.
TEST(Reporter, TellsAtWhomAUnitIsOrderedToFire) {
  const auto device = [](bool isHost) {
    auto setup = field::onlineSetup(field::level(field::openField(12, 12)));
    setup.online.isHost = isHost;
    // For x = 1 the comparison is true on the host and false on the guest, so tank 1 belongs to
    // the host. For x = 6 and 9 it is the reverse, so tanks 2 and 3 belong to the guest.
    for (const int x : {1, 6, 9})
      setup.army.push_back({.kind = field::TANK,
                            .cell = {x, 1},
                            .side = isHost == (x == 1) ? Side::own : Side::enemy,
                            .number = int(setup.army.size()) + 1});
    return setup;
  };
  const auto attackTheFarther = [](Battle& battle) {
    const auto id = [&](int number) { return battle.units().byNumber(number)->id; };
    // Tank 3 at x = 9 is ordered as the target although tank 2 at x = 6 is nearer. A guest that
    // just assumed the nearest target would fail the check below.
    if (battle.time() < 500) battle.give({.what = order::AttackUnit{{id(1)}, id(3)}});
  };
  field::Pair pair(1, {.delayMs = 50}, device,
                   {field::Player(attackTheFarther), field::Player([](Battle&) {})});
  while (pair.time() < 2000) pair.step();
  const Units& there = pair.guest().units();
  EXPECT_EQ(there.byNumber(1)->target, there.byNumber(3)->id);
}

// Older versions of the game drop the path of a tank that leaves its hole. So the path is reported again.
TEST(Reporter, RepeatsThePathOfATankThatLeavesItsHole) {
  auto setup = field::zonesSetup(true, {field::TANK});
  Battle battle(setup);
  Reporter reporter(battle);
  const Unit& tank = *battle.units().of(Side::own).front();
  const std::vector<UnitId> all{tank.id};
  // Keeps the order of the reports as words. "in way out " fails, because the path must be told
  // again after the tank is out, while "in way out way " passes.
  std::string told;
  for (const bool dug : {true, false}) {
    battle.give({Side::own, Controller::bot, order::Dig{all, dug}});
    if (!dug) battle.give({Side::own, Controller::bot, order::Move{all, {9, 9}}});
    for (int frame = 0; frame < 60 * 11; ++frame) {
      battle.step();
      for (const Report& report : reporter.step()) {
        if (const auto* state = std::get_if<report::Dug>(&report)) told += state->in ? "in " : "out ";
        if (std::holds_alternative<report::SetOut>(report)) told += "way ";
      }
    }
  }
  EXPECT_NE(told.find("out way"), std::string::npos) << told;
}

// The first report of a hit may get lost.
TEST(Reporter, RepeatsTheHitPointsOfADamagedEnemy) {
  Battle battle(field::zonesSetup(true, {field::TANK}));
  World& world = BattleInternals::of(battle);
  // The damage comes before the reporter exists, so the reporter can't rely on seeing this hit
  // happen.
  applyDamage(world, *world.units.of(Side::enemy).front(), {.damage = 100});
  Reporter reporter(battle);
  int reported = 0;
  for (int frame = 0; frame < 60 * 11; ++frame) {
    battle.step();
    for (const Report& report : reporter.step())
      reported += std::holds_alternative<report::HitPoints>(report);
  }
  EXPECT_GT(reported, 1);
}

// Each second, both devices heal the tank, but not at the same moment. Their reports mustn't undo it.
TEST(Reporter, LetsUnitsBeHealedUnderFire) {
  const auto device = [](bool isHost) {
    auto setup = field::zonesSetup(isHost, {field::SLOW_TANK, field::MENDER});
    setup.catalogue = field::moreKinds();
    setup.rules.unitsSeekTargets = false;
    return setup;
  };
  // The captured `next` keeps the time of the next hit between calls, hence `mutable`. Hits at 0,
  // 700 and so on up to about 29,400 ms make at most 43 in this test.
  const auto fire = [next = 0.0](Battle& battle) mutable {
    if (battle.time() < next) return;
    next = battle.time() + 700;
    World& world = BattleInternals::of(battle);
    if (Unit* tank = world.units.byNumber(1)) applyDamage(world, *tank, {.damage = 400});
  };
  field::Pair pair(1, {.delayMs = 150}, device, {field::Player([](Battle&) {}), field::Player(fire)});
  while (pair.time() < 30'000) pair.step();
  EXPECT_TRUE(pair.host().units().byNumber(1)->alive());
}

// Over good and bad connections, both devices end with the same winner, the same zones and the same dead
// units.
TEST(Reporter, BringsBothDevicesToTheSameEnd) {
  for (int seed = 1; seed <= 12; ++seed) {
    // The first value runs from 25 to 300. The second is 0 only for seeds 4, 8 and 12, which are
    // even, so 0 always comes together with true in the third.
    const field::Line line{seed * 25.0, seed % 4 ? 10 : 0, seed % 2 == 0};
    field::Pair pair(std::uint64_t(seed), line, {1, 1, 9, 9, 2, 10, 33, 13});
    while (!pair.over() && pair.time() < 40 * 60000) pair.step();
    EXPECT_TRUE(pair.over()) << "seed " << seed;
    EXPECT_EQ(pair.difference(), "") << "seed " << seed;
  }
}
