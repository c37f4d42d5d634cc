#include <gtest/gtest.h>

#include "battle/peer/report.h"
#include "tests/battle/pair.h"

using namespace battle;
using core::Cell;

// The host ends the battle, but only in a way that is possible.
TEST(ScoreValidator, RefusesImpossibleEnds) {
  const std::array<Side, 5> all{Side::enemy, Side::enemy, Side::enemy, Side::enemy, Side::enemy};
  for (const bool arePartners : {false, true})
    for (const EndReason reason : {EndReason::failPrimary, EndReason::failArmy, EndReason::retreat,
                                   EndReason::failZones, EndReason::failTime, EndReason::loseArmy,
                                   EndReason::draw, EndReason::surrendered, EndReason::failDisconnect}) {
      auto setup = field::zonesSetup(false, std::vector<int>(24, field::TANK));
      setup.online.arePartners = arePartners;
      if (arePartners) setup.rules.winCondition = BattleRules::WinCondition::hunt;
      Battle battle(setup);
      battle.applyReport(report::Score{all, 0});
      for (int frame = 0; frame < 60 * 50; ++frame) battle.step(field::FRAME);
      battle.applyReport(report::Score{all, 60, reason});
      for (int frame = 0; frame < 60 * 50; ++frame) battle.step(field::FRAME);
      EXPECT_FALSE(battle.over()) << nameOf(reason) << (arePartners ? " of partners" : "");
    }
}

// A flag that moves just before a draw restarts the time to a draw on the guest's device. The guest must accept
// the host's draw nevertheless.
TEST(ScoreValidator, AcceptsADrawAfterALateCapture) {
  auto setup = field::zonesSetup(false, {field::TANK});
  Battle battle(setup);
  report::Score score{.zones = {Side::none, Side::none, Side::own}};  // the guest's tank stands in zone 3
  for (int second = 0; second < 239; ++second) {
    field::run(battle, 1);
    battle.applyReport(score);
  }
  score.zones[0] = Side::own;
  battle.applyReport(score);
  field::run(battle, 0.3);
  score.end = EndReason::draw;
  battle.applyReport(score);
  EXPECT_EQ(battle.referee().outcome().reason, EndReason::draw);
}

// The enemy takes the fourth zone while the connection is interrupted, and holds four zones for a minute. The
// guest must accept this defeat.
TEST(ScoreValidator, CountsZonesThatAreHeldDuringASilence) {
  auto setup = field::zonesSetup(false, {field::TANK});
  Peer peer = Peer::heard;
  setup.rules.peer = [&peer] { return peer; };
  Battle battle(setup);
  report::Score score{.zones = {Side::enemy, Side::enemy, Side::own, Side::enemy, Side::enemy}};
  battle.applyReport(report::Score{});
  for (int second = 1; second <= 60; ++second) {
    peer = second > 5 && second < 25 ? Peer::silent : Peer::heard;
    field::run(battle, 1);
    score.heldFor = second;
    if (second >= 25) battle.applyReport(score);
  }
  score.end = EndReason::failTime;
  battle.applyReport(score);
  EXPECT_EQ(battle.referee().outcome().reason, EndReason::failTime);
}

// The host's report that the tank is dead ends the hunt only if a unit was near enough to hit the tank.
TEST(ScoreValidator, AcceptsTheDeathOfTheHuntedTankOnlyUnderFire) {
  for (const bool isNear : {true, false}) {
    auto setup = field::huntSetup(false, std::vector<int>(6, field::TANK));
    const Cell at = isNear ? Cell{12, 8} : Cell{1, 34};
    setup.army.push_back({field::SLOW_TANK, 0, at, Side::enemy, false, 13, Origin::peer});
    Battle battle(setup);
    for (int second = 0; second < 20 && !battle.over(); ++second) {
      for (int frame = 0; frame < 60; ++frame) battle.step(field::FRAME);
      battle.applyReport(report::Died{13});
      battle.applyReport(report::Score{.end = EndReason::winArmy, .dead = {13}});
    }
    EXPECT_EQ(battle.over(), isNear);
  }
}

// One plane over the army doesn't make it plausible that all units are dead.
TEST(ScoreValidator, RefusesTheLossOfAHealthyArmy) {
  std::vector<int> kinds(15, field::TANK);
  kinds.push_back(field::BOMBER);
  auto setup = field::zonesSetup(false, kinds);
  Battle battle(setup);
  battle.applyReport(report::Raid{.kind = field::BOMBER,
                                  .side = Side::enemy,
                                  .target = battle.units().of(Side::own)[7]->cell,
                                  .seed = 1});
  for (int second = 0; second < 20; ++second) {
    battle.applyReport(report::Score{.end = EndReason::loseArmy});
    field::run(battle, 1);
  }
  EXPECT_FALSE(battle.over());
}
