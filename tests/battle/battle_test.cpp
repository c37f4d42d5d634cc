#include <gtest/gtest.h>

#include "tests/battle/open_field.h"

using namespace battle;
using core::Cell;
using field::Field;

namespace {
// The player has four tanks, the enemy two tanks and a soldier. A wall with a gap lies between them.
BattleSetup duel() {
  auto rows = field::openField(40, 40);
  for (int x = 0; x < 40; ++x)
    if (x < 18 || x > 22) rows[20][std::size_t(x)] = '#';
  auto setup = field::setup(
      rows, {{field::TANK, 2, {18, 8}}, {field::TANK, 2, {22, 8}}, {field::RECRUIT, 2, {20, 6}}});
  for (int place = 0; place < 4; ++place) setup.army.push_back({field::SLOW_TANK, 1, {14 + 4 * place, 34}});
  setup.mission.primary.kind = core::GoalKind::destroyAll;
  return setup;
}

void advance(Battle& battle, Cell to) {
  std::vector<UnitId> all;
  for (const Unit& unit : battle.units())
    if (unit.selectable()) all.push_back(unit.id);
  battle.give({Side::own, Controller::local, order::Move{all, to}});
}
}

TEST(Battle, IsWonByTheStrongerSide) {
  Battle battle(duel());
  advance(battle, {20, 12});
  field::run(battle, 600);
  EXPECT_STREQ(nameOf(battle.referee().outcome().reason), "win_primary");
  EXPECT_EQ(battle.referee().tally().killCount, 3);
  EXPECT_EQ(battle.units().count(Side::enemy), 0);
}

TEST(Battle, EndsTheSameWithTheSameOrders) {
  auto fight = [] {
    Field field(60);
    std::vector<UnitId> own;
    for (int i = 0; i < 30; ++i) {
      int kind = i % 3 ? field::RECRUIT : field::TANK;
      own.push_back(field.add(kind, Side::own, {5 + i % 6 * 2, 5 + i / 6 * 3}).id);
      field.add(kind, Side::enemy, {40 + i % 6 * 2, 40 + i / 6 * 3});
    }
    field.order(order::Move{own, {42, 42}});
    field.run(300);
    EXPECT_LT(field.world.units.count(Side::own) + field.world.units.count(Side::enemy), 60);
    return field.battle.hash();
  };
  EXPECT_EQ(fight(), fight());
}
