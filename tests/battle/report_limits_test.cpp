#include <gtest/gtest.h>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/peer/report.h"
#include "tests/battle/pair.h"

using namespace battle;
using core::Cell;

// A changed program reports in each frame that it has won. It can win some day, but not at once.
TEST(ReportLimits, LetABattleLast) {
  constexpr int UNITS = 24;
  for (const bool isHost : {true, false})
    for (const EndReason end : {EndReason::failZones, EndReason::failTime, EndReason::loseArmy,
                                EndReason::draw, EndReason::surrendered, EndReason::failDisconnect}) {
      auto setup = field::zonesSetup(isHost, std::vector<int>(UNITS, field::TANK));
      Battle battle(setup);
      report::Score score{.heldFor = 60, .end = end};
      score.zones.fill(Side::enemy);
      for (const Unit* unit : battle.units().of(Side::own)) score.dead.push_back(unit->number);
      for (int frame = 0; frame < 10 * 60; ++frame) {
        battle.step();
        for (const int number : score.dead) battle.applyReport(report::Died{number});
        battle.applyReport(score);
        battle.applyReport(report::Score{.end = end});
        const int zone = 1 + frame % 5;
        for (const Unit* unit : battle.units().of(Side::enemy))
          if (unit->number % 5 == zone - 1)
            battle.applyReport(
                report::UnitPlace{unit->number, battle.zones().zone(zone).centrePoint, unit->hp, 0, 1});
        battle.applyReport(report::Joined{1000 + frame, field::TANK, Side::enemy, {20, 20}});
        battle.applyReport(report::Raid{
            .kind = field::BOMBER, .side = Side::enemy, .target = {20, 20}, .seed = std::uint64_t(frame)});
        battle.applyReport(report::MineLaid{Side::enemy, {float(frame), 700}, 1e9f});
      }
      EXPECT_FALSE(battle.over()) << nameOf(end);
      EXPECT_GE(battle.units().count(Side::own), 3) << nameOf(end);
      EXPECT_LT(battle.units().count(Side::enemy) + int(battle.air().planes().size()), 2 * UNITS + 30);
      EXPECT_LT(battle.mines().all().size(), 60u);
    }
}

// The guest of a battle reports its own victory. Only the host decides how the battle ends.
TEST(ReportLimits, LetNoGuestEndTheBattle) {
  Battle battle(field::zonesSetup(true, {field::TANK}));
  field::run(battle, 60);
  battle.applyReport(report::Score{.end = EndReason::failZones});
  EXPECT_FALSE(battle.over());
}

// Five zones have given their units, and a plane has dropped its soldiers.
TEST(ReportLimits, AcceptTheUnitsOfAllZones) {
  auto setup = field::zonesSetup(true, {field::TANK});
  Battle battle(setup);
  field::run(battle, 60);
  for (int number = 1001; number <= 1021; ++number)
    battle.applyReport(report::Joined{number, field::TANK, Side::enemy, {20, 20}});
  EXPECT_EQ(battle.units().count(Side::enemy), 22);
  // Meanwhile, two groups of five carriers let their soldiers out.
  for (int number = 2001; number <= 2060; ++number)
    battle.applyReport(report::Joined{number, field::RECRUIT, Side::enemy, {20, 20}});
  EXPECT_EQ(battle.units().count(Side::enemy), 82);
}

// Shells hit a crowd of soldiers.
TEST(ReportLimits, AcceptManyDeathsAtOnce) {
  Battle battle(field::zonesSetup(true, std::vector<int>(48, field::RECRUIT)));
  field::run(battle, 30);
  for (int number = 1; number <= 48; ++number) battle.applyReport(report::Died{number});
  EXPECT_EQ(battle.units().count(Side::own), 0);
}
