#include <gtest/gtest.h>

#include "battle/damage.h"
#include "battle/map.h"
#include "battle/towing.h"
#include "tests/battle/open_field.h"

using namespace battle;
using core::Cell;
using field::Field;

TEST(Cover, TakesTenSecondsToDigAndToLeave) {
  Field field;
  Unit& tank = field.add(field::TANK, Side::own, {10, 10});
  field.order(order::Dig{{tank.id}, true});
  field.run(5);
  EXPECT_FALSE(tank.dug || tank.selectable() || tank.canShoot());
  tank.paralysedMs = 1000;  // doesn't delay the digging
  field.run(5.1);
  EXPECT_TRUE(tank.dug && tank.selectable() && tank.canShoot());
  field.order(order::Move{{tank.id}, {20, 10}});
  field.run(5);
  EXPECT_EQ(tank.cell, (Cell{10, 10}));
  field.order(order::Dig{{tank.id}, false});
  field.order(order::Move{{tank.id}, {10, 20}});
  field.run(5);
  field.order(order::Move{{tank.id}, {14, 10}});
  field.run(4.9);
  EXPECT_EQ(tank.cell, (Cell{10, 10}));
  EXPECT_FALSE(tank.selectable());
  field.run(10);
  EXPECT_EQ(tank.cell, (Cell{14, 10})) << "the tank must follow the last order that it got in its hole";
}

TEST(Cover, HoldsSoldiersUntilTheNextOrder) {
  auto rows = field::openField(30, 30);
  rows[11][11] = 'H';
  rows[20][5] = rows[20][6] = '=';
  Field field(field::setup(rows));
  std::vector<UnitId> men;
  for (int i = 0; i < 5; ++i) men.push_back(field.add(field::RECRUIT, Side::own, {4 + i, 5}).id);
  const Building& house = field.world.map.buildings()[0];
  field.order(order::EnterBuilding{men, house.id});
  field.run(25);
  EXPECT_EQ(house.garrison.size(), 4u);  // the house is full
  Unit& first = *field.world.units.find(house.garrison[0]);
  field.order(order::Move{{first.id}, {20, 20}});
  field.run(30);
  EXPECT_EQ(first.cell, (Cell{20, 20}));
  EXPECT_EQ(house.garrison.size(), 3u);

  field.order(order::EnterTrench{men, field.world.map.trenches()[0].id});
  field.run(40);
  int dugIn = 0;
  for (UnitId id : men) dugIn += field.world.units.find(id)->inTrench;
  EXPECT_EQ(dugIn, 2);
  field.order(order::Move{men, {10, 25}});
  field.run(1);
  for (const auto& place : field.world.map.trenches()[0].cells) EXPECT_FALSE(place.holder);
}

TEST(Cover, IsKeptByASquadIfOneOfItCanFire) {
  for (const float vision : {12.f, 3.f}) {
    auto rows = field::openField(30, 30);
    rows[20][5] = rows[20][6] = '=';
    Battle battle(field::setup(rows));
    World& world = BattleInternals::of(battle);
    const auto add = [&](int kind, Side side, Cell cell) -> Unit& {
      return world.units.spawn({.kind = kind, .side = side, .cell = cell});
    };
    Unit &far = add(field::RECRUIT, Side::own, {5, 21}), &near = add(field::RECRUIT, Side::own, {6, 21});
    UnitType rifleman = *near.type;
    rifleman.vision = vision;
    far.type = near.type = &rifleman;
    battle.give({.what = order::EnterTrench{{far.id, near.id}, world.map.trenches()[0].id}});
    field::run(battle, 3);
    ASSERT_TRUE(far.inTrench && near.inTrench);
    const UnitId truck = add(field::TRACTOR, Side::enemy, {15, 20}).id;
    battle.give({.what = order::AttackUnit{{far.id, near.id}, truck}});
    field::run(battle, 1);
    EXPECT_EQ(far.inTrench, vision > 3) << "if nobody sees the target, somebody has to go there";
  }
}

// They are sent to a trench, stop on their way to attack, and are sent there again.
TEST(Cover, IsReachedBySoldiersWhoStoppedOnTheirWay) {
  auto rows = field::openField(30, 30);
  rows[20][5] = '=';
  Field field(field::setup(rows));
  const TrenchId trench = field.world.map.trenches()[0].id;
  Unit& man = field.add(field::RECRUIT, Side::own, {5, 5});
  const UnitId enemy = field.add(field::TANK, Side::enemy, {9, 5}).id;
  field.order(order::EnterTrench{{man.id}, trench});
  field.run(1);
  field.order(order::AttackUnit{{man.id}, enemy});
  field.run(1);
  killUnit(field.world, *field.world.units.find(enemy));
  ASSERT_FALSE(man.path);
  EXPECT_TRUE(field.order(order::EnterTrench{{man.id}, trench}));
  field.run(30);
  EXPECT_TRUE(man.inTrench);
}

TEST(Cover, IsLeftOnlyWhenNecessary) {
  auto rows = field::openField(30, 30);
  rows[11][11] = 'H';
  rows[20][5] = rows[20][6] = '=';
  for (std::size_t i = 18; i < 30; ++i)
    for (std::size_t j = 18; j < 30; ++j) rows[i][j] = 'w';
  Field field(field::setup(rows));
  const Building& house = field.world.map.buildings()[0];

  // Soldiers at the entrances go into the house. Another order to enter doesn't send them out.
  for (const Cell door : field.world.map.entrances(house)) {
    Unit& man = field.add(field::RECRUIT, Side::own, door);
    field.order(order::EnterBuilding{{man.id}, house.id});
    field.run(3);
    ASSERT_EQ(man.building, house.id) << door.x << "-" << door.y;
    field.order(order::EnterBuilding{{man.id}, house.id});
    EXPECT_EQ(field.heard<event::GarrisonChanged>(1), 0);
    if (house.garrison.size() == 4) break;
  }
  std::vector<UnitId> men = house.garrison;
  field.order(order::LeaveBuilding{men});
  std::set<Cell> cells;
  for (UnitId id : men)
    EXPECT_TRUE(cells.insert(field.world.units.find(id)->cell).second)
        << "two soldiers stand on the same cell";

  // A soldier in a trench keeps the cover when the target is in reach.
  Unit &digger = field.add(field::RECRUIT, Side::own, {5, 21}),
       &truck = field.add(field::TRACTOR, Side::enemy, {12, 21});
  field.order(order::EnterTrench{{digger.id}, field.world.map.trenches()[0].id});
  field.run(2);
  ASSERT_TRUE(digger.inTrench);
  field.order(order::EnterTrench{{digger.id}, digger.trench});
  EXPECT_TRUE(digger.inTrench) << "he must not climb out to take another place";
  field.order(order::AttackUnit{{digger.id}, truck.id});
  field.run(0.5);
  EXPECT_TRUE(digger.inTrench);
  EXPECT_EQ(digger.target, truck.id);
  // The same for an order to a place that can't be reached.
  field.order(order::Move{{digger.id}, {28, 28}});
  field.run(1);
  EXPECT_TRUE(digger.inTrench);
  // A hit from behind turns the soldier.
  digger.target = {};
  digger.hull.set(digger.facingTo({0, digger.at.y}));
  applyDamage(field.world, digger, {10, Attack::other, truck.id});
  field.run(0.1);
  EXPECT_EQ(digger.hull.facing(), digger.facingTo(truck.at));

  // A gun leaves its hole when it is hooked to a tractor.
  Unit &tractor = field.add(field::TRACTOR, Side::own, {20, 5}),
       &gun = field.add(field::FLAK, Side::own, {22, 5});
  gun.dug = true;
  hook(field.world, tractor, gun);
  EXPECT_FALSE(gun.dug);

  Unit& last = field.add(field::RECRUIT, Side::own, {3, 3});
  field.order(order::EnterBuilding{{last.id}, house.id});
  field.run(1);
  ASSERT_TRUE(last.path);
  field.order(order::LeaveBuilding{{last.id}});
  field.run(20);
  EXPECT_FALSE(last.building) << "he went in after the others had come out";
}
