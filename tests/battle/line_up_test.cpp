#include <gtest/gtest.h>

#include "battle/line_up.h"
#include "battle/map.h"
#include "tests/battle/field.h"

using namespace battle;
using core::Cell;

TEST(LineUp, GivesUnitsRoomAndTurnsThemToTheEnemy) {
  auto rows = field::openField(40, 40);
  for (int y = 30; y < 38; ++y)
    for (int x = 2; x < 12; ++x) rows[std::size_t(y)][std::size_t(x)] = 's';
  auto setup = field::setup(rows, {{field::TANK, 2, {35, 34}}});
  for (int i = 0; i < 5; ++i) setup.army.push_back({field::RECRUIT, 1, {3, 34}});
  lineUp(setup);
  Battle battle(setup);
  std::set<Cell> cells;
  for (const Unit* man : battle.units().of(Side::own)) {
    EXPECT_TRUE(cells.insert(man->cell).second);
    EXPECT_TRUE(battle.map().is(man->cell, SPAWN));
    EXPECT_EQ(man->hull.facing(), 1);  // along growing x
  }
}

TEST(LineUp, AvoidsClosedYards) {
  auto rows = field::openField(24, 24);
  for (int x = 0; x < 24; ++x)
    if (x != 11) rows[22][std::size_t(x)] = rows[23][std::size_t(x)] = 'w';
  rows[22][11] = 'w';
  auto setup = field::setup(rows);
  setup.army.push_back({field::TANK, 1, {12, 24}});
  lineUp(setup);
  Battle battle(setup);
  EXPECT_TRUE(battle.map().joined(battle.units().of(Side::own).front()->cell, {12, 5}, VEHICLE));
}
