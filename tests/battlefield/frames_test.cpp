/*
 * Checks which frame numbers framesOf picks for a unit from its facing, its action, its cargo and
 * the time in ms. Soldiers are tested with a small sheet whose names get consecutive numbers, so
 * an expected number can be traced back to its name. Vehicles are tested without any strips, where
 * the number is the facing plus an offset for the state.
 */
#include <gtest/gtest.h>

#include "battlefield/unit_frames.h"
#include "tests/battle/field.h"

using namespace battlefield;
using battle::Unit;

namespace {

engine::Sheet soldiers() {  // in 8 directions, without frames for "crawl"
  engine::Sheet sheet;
  int frame = 0;
  // The order of the names fixes the numbers: "die" gets 1 to 16, "idle" 17 to 32 and "walk" 33 to
  // 64. So the first step of "walk" in direction 2 is 32 + 4 + 1 = 37.
  for (const auto& [name, steps] : {std::pair{"die", 2}, std::pair{"idle", 2}, std::pair{"walk", 4}})
    for (int direction = 1; direction <= 8; ++direction)
      for (int step = 1; step <= steps; ++step)
        sheet.names[std::string(name) + "-" + std::to_string(direction) + "-0" + std::to_string(step)] =
            ++frame;
  return sheet;
}

Unit unit(int kind, int facing, battle::Action action = battle::Action::idle) {
  // Static, because a unit keeps a plain pointer to its type, which must outlive this call.
  static const auto catalogue = field::catalogue();
  Unit unit;
  unit.type = catalogue->unit(kind);
  unit.hull.set(facing);
  unit.turret.set(facing);
  unit.action = action;
  return unit;
}

TEST(Frames, ShowSoldiersMovingInEightDirections) {
  const Strips strips(soldiers());
  EXPECT_EQ(framesOf(unit(field::RECRUIT, 1), strips, 0).body, 17);
  // Facing 15 falls into direction 8, and 16 + 7 * 2 + 1 = 31.
  EXPECT_EQ(framesOf(unit(field::RECRUIT, 15), strips, 0).body, 31);
  EXPECT_EQ(framesOf(unit(field::RECRUIT, 3, battle::Action::moving), strips, 0).body, 37);
  EXPECT_EQ(framesOf(unit(field::RECRUIT, 3, battle::Action::moving), strips, 1750).body, 40);
  EXPECT_EQ(framesOf(unit(field::RECRUIT, 3, battle::Action::moving), strips, 1750, false, true).body, 19)
      << "soldiers must stand still when the battle is decided";
  EXPECT_EQ(framesOf(unit(field::RECRUIT, 1, battle::Action::dead), strips, 10'000).body, 2)
      << "dead soldiers must stay on the ground";
  auto mortar = unit(field::RECRUIT, 3, battle::Action::moving);
  battle::UnitType type = *mortar.type;
  type.mortar = type.hasHeavyWeapon = true;
  mortar.type = &type;
  EXPECT_EQ(framesOf(mortar, strips, 0).body, 37) << "mortar crews must walk like other soldiers";
  auto lying = unit(field::RECRUIT, 1);
  lying.lying = true;
  EXPECT_EQ(framesOf(lying, strips, 0).body, 17) << "a missing animation must be replaced by the nearest one";
}

TEST(Frames, ShowHullAndTurretByFacing) {
  const Strips none{engine::Sheet{}};
  auto tank = unit(field::TANK, 5);
  tank.turret.set(16);
  EXPECT_EQ(framesOf(tank, none, 0).body, 5);
  EXPECT_EQ(framesOf(tank, none, 0).turret, 32);

  auto launcher = unit(field::LAUNCHER, 7);
  EXPECT_EQ(framesOf(launcher, none, 0).body, 7);
  EXPECT_EQ(framesOf(launcher, none, 0).turret, 0);
  launcher.action = battle::Action::raised;
  EXPECT_EQ(framesOf(launcher, none, 0).body, 23);

  auto ship = unit(field::SHIP, 4);
  // The offset is 16 for an empty ship, 0 with somebody aboard and 32 at the dock: 4 + 32 = 36.
  EXPECT_EQ(framesOf(ship, none, 0).body, 20);
  ship.aboard.push_back({1, 1});
  EXPECT_EQ(framesOf(ship, none, 0).body, 4);
  ship.docked = true;
  EXPECT_EQ(framesOf(ship, none, 0).body, 36);
  ship.aboard.resize(5);
  EXPECT_EQ(framesOf(ship, none, 0).body, 4)
      << "a full ship must be drawn like a ship at sea, even at its dock";
}

}
