#include <gtest/gtest.h>

#include "battle/map.h"
#include "battle/movement.h"
#include "battle/path_queue.h"
#include "tests/battle/open_field.h"

using namespace battle;
using field::Field;

TEST(CollisionAvoidance, KeepsAttackersOfAColumnApart) {
  auto setup = field::setup(field::openField(40, 40));
  setup.rules.standingUnitsAvoidCollisions = false;  // as in the arena
  Field field(std::move(setup));
  Unit& target = field.add(field::RECRUIT, Side::enemy, {20, 4});
  target.hp = 1e6f;
  std::vector<Unit*> tanks;
  for (int i = 0; i < 3; ++i) {
    tanks.push_back(&field.add(field::TANK, Side::own, {20, 24 + 4 * i}));
    field.order(order::AttackUnit{{tanks.back()->id}, target.id});
  }
  field.run(40);
  for (const Unit* one : tanks)
    for (const Unit* other : tanks) EXPECT_TRUE(one == other || !one->near(*other, 60)) << one->cell.y;
}

TEST(CollisionAvoidance, MovesUnitsAwayFromTakenPlaces) {
  auto rows = field::openField(40, 40);
  rows[11][11] = 'H';
  Field field(field::setup(rows));
  order::EnterBuilding enter{{}, field.world.map.buildings()[0].id};
  for (int i = 0; i < 7; ++i) {  // three more than the house holds
    const UnitId tank = field.add(field::TANK, Side::own, {8 + 4 * i, 36}).id;
    field.world.pathQueue.add({.unit = tank, .to = {25, 20}, .mover = VEHICLE});
    enter.units.push_back(field.add(field::RECRUIT, Side::own, {14, 13}).id);
  }
  field.order(enter);
  field.run(60);
  for (const Unit& one : field.world.units)
    for (const Unit& other : field.world.units) {
      const bool areBeside = &one < &other && !one.building && !other.building && one.type == other.type;
      EXPECT_TRUE(!areBeside || !one.near(other, one.type->infantry() ? 14 : 60));
    }
}

TEST(CollisionAvoidance, DoesNotShakeAUnitBetweenTwoOthers) {
  Field field(field::setup(field::openField(40, 40)));
  for (const float x : {-20.f, 20.f}) {
    Unit& gun = field.add(field::FIELD_GUN, Side::own, {20, 20});
    gun.at.x += x;
    gun.deployed = true;
  }
  const Unit& tank = field.add(field::TANK, Side::own, {20, 20});
  field.run(10);
  int turns = 0;
  float last = 0;
  for (int i = 0; i < 100; ++i) {
    const float before = tank.at.x;
    field.run(0.05);
    const float step = tank.at.x - before;
    turns += step * last < 0;
    if (step != 0) last = step;
  }
  EXPECT_LT(turns, 5);
}

TEST(CollisionAvoidance, PartsTanksAlongABridge) {
  auto rows = field::openField(40, 40, 'w');
  for (auto& row : rows) row.replace(18, 3, "...");
  Field field(field::setup(rows));
  std::vector<Unit*> tanks;
  for (int i = 0; i < 4; ++i) {
    tanks.push_back(&field.add(field::TANK, Side::own, {18, 20}));
    setFacing(field.world, *tanks.back(), 14);  // beside the bridge's direction
  }
  field.run(30);
  for (const Unit* one : tanks)
    for (const Unit* other : tanks) EXPECT_TRUE(one == other || !one->near(*other, 40));
}

TEST(CollisionAvoidance, LetsSoldiersStepOutOfAStandingTank) {
  Field field(field::setup(field::openField(40, 40)));
  const Unit& tank = field.add(field::TANK, Side::own, {20, 20});
  const Unit& soldier = field.add(field::RECRUIT, Side::own, {20, 20});
  // The other player's device decides about its soldiers.
  const Unit& next = field.add(field::TANK, Side::own, {30, 30});
  Unit& partners = field.add(field::RECRUIT, Side::own, {30, 30});
  partners.controller = Controller::peer;
  field.run(5);
  EXPECT_FALSE(soldier.near(tank, 30));
  EXPECT_TRUE(partners.near(next, 1));
}

TEST(CollisionAvoidance, KeepsUnitsOutOfGapsWithoutAWayOut) {
  auto rows = field::openField(40, 40);
  rows[19][20] = rows[20][19] = rows[20][21] = rows[21][20] = '#';  // around the cell (21, 21)
  Field field(field::setup(rows));
  Unit &tank = field.add(field::TANK, Side::own, {20, 20}),
       &dug = field.add(field::TANK, Side::own, {20, 20});
  dug.dug = true;
  dug.at = dug.at - core::MapPoint{10, 10};
  tank.hull.set(3), dug.hull.set(3);  // so the tank is pushed straight at the gap
  field.run(10);
  EXPECT_TRUE(field.world.map.joined(tank.cell, {5, 5}, VEHICLE));
}
