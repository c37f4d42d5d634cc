#include <gtest/gtest.h>

#include "battle/air_support.h"
#include "tests/battle/open_field.h"

using namespace battle;
using core::Cell;
using field::Field, field::FIGHTER, field::SCOUT_PLANE;

TEST(AirSupport, DropsParatroopersWhoObeyThePlayer) {
  Field field(80);
  field.world.air.offer({4, field::TRANSPORT, 5});
  field.order(order::AirSupport{4, {40, 40}});
  EXPECT_TRUE(field.world.air.wings().empty());
  field.run(40);
  EXPECT_EQ(field.world.units.count(Side::own), 25);
  std::set<Cell> cells;
  for (const Unit& man : std::as_const(field.world.units)) {
    EXPECT_TRUE(man.selectable());
    EXPECT_EQ(man.group, 4);
    EXPECT_TRUE(cells.insert(man.cell).second);
  }
}

TEST(AirSupport, LandsParatroopersAshoreWhenThePlayerTapsTheSea) {
  auto rows = field::openField(80, 80);
  rows[20] = std::string(80, 'w');  // the shallows; ships sail beyond them
  rows[60][40] = 's';
  Field field(field::setup(rows));
  field.world.air.offer({4, field::TRANSPORT, 1});
  field.order(order::AirSupport{4, {40, 12}});
  field.run(40);
  EXPECT_EQ(field.world.units.count(Side::own), 5);
  for (const Unit& man : std::as_const(field.world.units)) EXPECT_GT(man.cell.y, 21);
}

// Generals can add planes to a wing. On the other device, a soldier whose number is taken wouldn't appear.
TEST(AirSupport, GivesEachParatrooperANumberOfHisOwn) {
  Field field(80);
  for (const auto& [group, planes] : {std::pair{4, 8}, {5, 5}}) {
    field.world.air.offer({group, field::TRANSPORT, planes});
    field.order(order::AirSupport{group, {40, 10 * group - 10}});
  }
  field.run(40);
  EXPECT_EQ(field.world.units.count(Side::own), 13 * 5);
  std::set<int> numbers;
  for (const Unit& man : std::as_const(field.world.units)) EXPECT_TRUE(numbers.insert(man.number).second);
}

TEST(AirSupport, SendsFightersAgainstBombers) {
  Field field(80);
  field.world.air.callPatrol(field.world.units.type(Side::own, FIGHTER), Side::own, 7);
  field.run(1);
  field.world.air.callRaid(
      {.type = &field.world.units.type(Side::enemy, field::BOMBER), .targets = {{40, 40}}});
  int down = 0;
  for (int frame = 0; frame < 60 * 60; ++frame) {
    field.battle.step();
    for (const auto& event : field.battle.events()) {
      auto gone = std::get_if<event::PlaneGone>(&event);
      down += gone && gone->shotDown && gone->side == Side::enemy;
    }
  }
  EXPECT_EQ(down, 1);
  EXPECT_EQ(field.battle.referee().tally().killCount, 1);
}

TEST(AirSupport, SendsFightersAfterBombersThatHavePassed) {
  int down = 0;
  for (std::uint64_t seed = 1; seed <= 10; ++seed) {
    Field field(80);
    field.world.air.callRaid(
        {.type = &field.world.units.type(Side::enemy, field::BOMBER), .targets = {{40, 40}}, .seed = seed});
    field.run(10);
    field.world.air.callPatrol(field.world.units.type(Side::own, FIGHTER), Side::own, seed);
    field.run(60);
    down += field.battle.referee().tally().killCount;
  }
  EXPECT_GE(down, 9);
}

TEST(AirSupport, EndsScoutFlightsOnTime) {
  Field field(80);
  field.world.air.callPatrol(field.world.units.type(Side::own, SCOUT_PLANE), Side::own, 7);
  field.run(200);
  EXPECT_EQ(field.world.air.planes().size(), 1u);
  field.run(200);
  EXPECT_TRUE(field.world.air.planes().empty());
}

TEST(AirSupport, LandsTanksBesideAWood) {
  auto rows = field::openField(40, 40);
  for (std::size_t y = 17; y < 23; ++y) rows[y] = std::string(40, 'x');
  Field field(field::setup(rows));
  const UnitType plane = field::unitType(163, 43, 1500, 0, 22, {}, {}, "", {field::TANK});
  const auto cells = field.world.air.landingCells(plane, {20, 20});
  EXPECT_EQ(cells.size(), 6u);
  for (const Cell cell : cells) EXPECT_TRUE(field.world.map.passable(cell, VEHICLE));
}
