#include <gtest/gtest.h>

#include "battle/occupancy.h"
#include "tests/battle/open_field.h"

using namespace battle;
using core::Cell;
using field::Field, field::CARRIER;

TEST(Towing, HooksAndReleasesAGun) {
  Field field;
  Unit &tractor = field.add(field::TRACTOR, Side::own, {5, 5}),
       &gun = field.add(field::FLAK, Side::own, {15, 5}),
       &late = field.add(field::TRACTOR, Side::own, {26, 5});
  field.order(order::SetDeployed{{gun.id}, false});
  field.order(order::Move{{gun.id}, {15, 25}});
  field.run(2);
  field.order(order::Hook{tractor.id, gun.id});  // the gun must wait for it
  field.order(order::Hook{late.id, gun.id});
  field.run(15);
  ASSERT_EQ(gun.pulledBy, tractor.id);
  EXPECT_FALSE(late.pulls);
  field.order(order::Move{{tractor.id}, {5, 25}});
  field.run(25);
  EXPECT_EQ(tractor.cell, (Cell{5, 25}));
  EXPECT_LE(groundDistance(tractor.at, gun.at), gun.towBar + 1);
  field.order(order::Unhook{{tractor.id}});
  EXPECT_FALSE(gun.pulledBy || tractor.pulls);
  gun.hp = 0;
  field.run(0.1);
  EXPECT_TRUE(tractor.alive());
}

// Behind a tractor that has turned, the gun may stand where no unit can drive.
TEST(Towing, FetchesAGunFromBetweenTrees) {
  auto rows = field::openField(30, 30);
  rows[4][14] = 'w';
  Field field(field::setup(rows));
  Unit &tractor = field.add(field::TRACTOR, Side::own, {5, 5}),
       &gun = field.add(field::FLAK, Side::own, {15, 5});
  field.order(order::Hook{tractor.id, gun.id});
  field.run(15);
  EXPECT_EQ(gun.pulledBy, tractor.id);
}

TEST(Ship, CarriesUnitsFromDockToDock) {
  auto rows = field::openField(30, 30);
  rows[9][9] = rows[19][9] = 'd';
  rows[9][11] = rows[10][11] = rows[19][11] = 'l';
  Field field(field::setup(rows));
  Unit& ship = field.add(field::SHIP, Side::own, {9, 10});
  std::vector<UnitId> men;
  for (int i = 0; i < 6; ++i) men.push_back(field.add(field::RECRUIT, Side::own, {14 + i, 10}).id);
  field.order(order::Board{men, ship.id});
  field.run(1);
  EXPECT_FALSE(field.world.units.find(men[0])->path);  // the ship isn't docked
  field.order(order::Dock{{ship.id}, {10, 10}});
  field.run(10);
  EXPECT_TRUE(ship.docked);
  Unit& target = field.add(field::RECRUIT, Side::enemy, {12, 14});
  field.order(order::AttackUnit{{ship.id}, target.id});
  EXPECT_TRUE(ship.docked);  // the ship has no gun, so it refuses the order
  target.hp = 0;
  field.order(order::Board{men, ship.id});
  field.run(30);
  EXPECT_EQ(ship.aboard.size(), 5u);
  field.order(order::Dock{{ship.id}, {10, 20}});
  field.run(20);
  EXPECT_TRUE(ship.aboard.empty());
  for (UnitId id : men) EXPECT_FALSE(field.world.units.find(id)->carriedBy);
  field.order(order::Board{men, ship.id});
  field.run(30);
  ASSERT_FALSE(ship.aboard.empty());
  UnitId passenger = ship.aboard.front();
  ship.hp = 0;
  field.run(0.1);
  EXPECT_FALSE(field.world.units.alive(passenger));
}

// The tank needs some seconds to leave its hole. Only then does it go aboard.
TEST(Ship, TakesATankAboardAfterItHasLeftItsHole) {
  auto rows = field::openField(30, 30);
  rows[9][9] = 'd', rows[9][11] = 'l';
  Field field(field::setup(rows));
  Unit &ship = field.add(field::SHIP, Side::own, {10, 10}),
       &tank = field.add(field::TANK, Side::own, {12, 10});
  field.order(order::Dock{{ship.id}, {10, 10}});
  field.order(order::Dig{{tank.id}, true});
  field.run(11);
  ASSERT_TRUE(ship.docked && tank.dug);
  EXPECT_FALSE(field.order(order::Board{{tank.id}, ship.id}));
  field.order(order::Dig{{tank.id}, false});
  field.order(order::Board{{tank.id}, ship.id});
  field.run(5);
  EXPECT_FALSE(tank.carriedBy);
  field.run(6);
  EXPECT_TRUE(tank.carriedBy && !tank.dug);
}

TEST(Ship, ProtectsUnitsAboard) {
  auto rows = field::openField(30, 30);
  rows[9][9] = 'd', rows[9][11] = 'l';
  Field field(field::setup(rows));
  Unit &ship = field.add(field::SHIP, Side::own, {10, 10}),
       &man = field.add(field::RECRUIT, Side::own, {17, 10}),
       &tank = field.add(field::TANK, Side::enemy, {22, 10});
  man.hp = ship.hp = tank.hp = 1e5f;
  field.order(order::Dock{{ship.id}, {10, 10}});
  field.run(1);
  field.order(order::Board{{man.id}, ship.id});
  field.battle.give({Side::enemy, Controller::script, order::AttackUnit{{tank.id}, man.id}});
  for (int i = 0; i < 60 && !man.carriedBy; ++i) field.run(1);  // under fire, the soldier crawls
  ASSERT_TRUE(man.carriedBy);
  const float left = man.hp;
  EXPECT_LT(left, 1e5f);
  field.run(10);
  EXPECT_EQ(man.hp, left);
}

// The place where they went aboard mustn't stay theirs after the ship has left.
TEST(Ship, TakesItsSoldiersOutOfTheZone) {
  Field field(field::setup(field::openField(10, 10, '1')));
  Unit &ship = field.add(field::SHIP, Side::own, {5, 5}), &man = field.add(field::RECRUIT, Side::own, {5, 6});
  board(field.world, man, ship);
  EXPECT_EQ(field.world.units.inZone(1, Side::own), 1);
}

TEST(Carrier, ReturnsHomeWithoutItsSoldiers) {
  auto setup = field::setup(field::openField(40, 40));
  setup.army = {{CARRIER, 3, {10, 10}}};
  Field field(setup);
  field.order(order::Disembark{{field::unitOf(field.battle, CARRIER)->id}});
  field.run(0.1);
  EXPECT_EQ(field.battle.referee().scorer().unitsLeft(), (UnitCounts{{CARRIER, 1}}));
  EXPECT_EQ(field.world.units.count(Side::own), 3);
  EXPECT_TRUE(field.world.units.remains().empty());
  for (const Unit& man : std::as_const(field.world.units)) EXPECT_EQ(man.group, 3);
}
