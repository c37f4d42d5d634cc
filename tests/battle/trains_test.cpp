#include <gtest/gtest.h>

#include "battle/trains.h"
#include "tests/battle/open_field.h"

using namespace battle;
using core::Cell;
using field::Field, field::ENGINE, field::WAGON;

TEST(Trains, KeepTogetherUntilACarIsLost) {
  Field field(60);
  Train train{.cars = {{ENGINE}, {WAGON}, {WAGON}},
              .from = {10, 30},
              .to = {50, 30},
              .eventKind = core::EventKind::come};
  Unit& engine = *field.world.units.find(sendTrain(field.world, train));
  Unit& first = *field.world.units.find(engine.pulls);
  Unit& second = *field.world.units.find(first.pulls);
  field.run(8);
  EXPECT_GT(engine.at.x, first.at.x);
  EXPECT_NEAR(groundDistance(engine.at, first.at), first.towBar, 2);
  EXPECT_NEAR(groundDistance(first.at, second.at), second.towBar, 2);
  first.hp = 0;
  field.run(0.1);
  float where = second.at.x;
  field.run(20);
  EXPECT_EQ(second.at.x, where);
  EXPECT_EQ(engine.cell, (Cell{50, 30}));

  train.eventKind = core::EventKind::comeAndLeave;  // at its goal, the whole train disappears
  sendTrain(field.world, train);
  EXPECT_EQ(field.world.units.count(Side::enemy), 5);
  field.run(30);
  EXPECT_EQ(field.world.units.count(Side::enemy), 2);
  EXPECT_EQ(field.world.units.remains().size(), 1u);
}
