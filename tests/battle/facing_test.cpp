#include <gtest/gtest.h>

#include "battle/facing.h"

using namespace battle;

TEST(Rotor, TurnsTheShorterWay) {
  Rotor rotor;
  rotor.set(2);
  EXPECT_EQ(rotor.gapTo(16), -2);
  while (!rotor.turn(16, 0.1f)) EXPECT_TRUE(rotor.facing() <= 2 || rotor.facing() == 16);
  EXPECT_EQ(rotor.facing(), 16);
  struct Case {
    float rotation;
    Family family;
    int facing;
  };
  for (auto [rotation, family, facing] : std::vector<Case>{{0, Family::vehicle, 1},
                                                           {67.5f, Family::vehicle, 1},
                                                           {90, Family::vehicle, 2},
                                                           {360, Family::vehicle, 14},
                                                           {90, Family::infantry, 3},
                                                           {270, Family::train, 13}}) {
    EXPECT_EQ(startFacing(rotation, family), facing) << rotation;
  }
}

TEST(Facing, PointsInEveryDirection) {
  for (int degrees = 0; degrees < 360; ++degrees) {
    core::MapPoint to{float(100 * std::cos(degrees * M_PI / 180)),
                      float(100 * std::sin(degrees * M_PI / 180))};
    EXPECT_EQ(facingTo({}, to), int(std::lround(degrees / 22.5)) % 16 + 1) << degrees;
    EXPECT_EQ(soldierFacingTo({}, to), int(std::lround(degrees / 45.0)) % 8 * 2 + 1) << degrees;
  }
}
