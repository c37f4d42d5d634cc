#include <gtest/gtest.h>

#include "battle/damage.h"
#include "battle/mines.h"
#include "tests/battle/open_field.h"

using namespace battle;
using core::Cell;
using field::Field;

TEST(Mines, HurtOnlyTheOtherSide) {
  Field field;
  Unit& miner = field.add(field::MINER, Side::own, {10, 10});
  field.order(order::LayMine{{miner.id}});
  field.run(3.1);
  ASSERT_EQ(field.world.mines.all().size(), 1u);
  Cell cell = field.world.mines.all()[0].cell;
  Unit& friendly = field.add(field::TANK, Side::own, cell);
  field.run(3);
  EXPECT_EQ(field.world.mines.all().size(), 1u);  // units of its own side don't set it off
  removeFromBattle(field.world, friendly);
  Unit& enemy = field.add(field::TANK, Side::enemy, cell);
  field.run(1.2);
  EXPECT_TRUE(field.world.mines.all().empty());
  EXPECT_LT(enemy.hp, enemy.type->hp);
  EXPECT_EQ(miner.hp, miner.type->hp);
}
