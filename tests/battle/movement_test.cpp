#include <gtest/gtest.h>

#include "battle/blast.h"
#include "battle/map.h"
#include "tests/battle/open_field.h"

using namespace battle;
using core::Cell;
using field::Field;

TEST(Movement, GivesEachUnitOfAGroupItsOwnCell) {
  auto rows = field::openField(50, 50);
  for (int y = 5; y < 45; ++y) rows[std::size_t(y)][25] = '#';
  Field field(field::setup(rows));
  std::vector<UnitId> ids;
  for (int i = 0; i < 5; ++i) ids.push_back(field.add(field::TANK, Side::own, {5 + i, 20}).id);
  for (int i = 0; i < 5; ++i) ids.push_back(field.add(field::RECRUIT, Side::own, {5 + i, 24}).id);
  field.order(order::Move{ids, {40, 20}});
  double turned = 0;
  for (int frame = 0; frame < 60 * 60; ++frame) {
    core::MapPoint before = field.world.units.find(ids[0])->at;
    field.battle.step();
    EXPECT_LE(screenDistance(before, field.world.units.find(ids[0])->at), 1.01f);  // no jumps
    turned += screenDistance(before, field.world.units.find(ids[0])->at) == 0;
  }
  EXPECT_LT(turned, 60 * 42);  // frames without movement, most of them after the arrival
  std::set<Cell> cells;
  for (UnitId id : ids) {
    const Unit& unit = *field.world.units.find(id);
    EXPECT_FALSE(unit.path);
    EXPECT_LE(screenDistance(unit.at, core::centre({40, 20})), 300);
    EXPECT_TRUE(cells.insert(unit.cell).second) << "two units stand on the same cell";
  }
}

TEST(Movement, FindsRoomForAWholeArmyBetweenTwoWoods) {
  auto rows = field::openField(60, 60);
  for (int y = 0; y < 60; ++y)
    if (y < 20 || y > 29) rows[std::size_t(y)].replace(22, 38, 38, 'x');
  Field field(field::setup(rows));
  for (int squad = 0; squad < 7; ++squad) {
    order::Move move{{}, {40, 25}};
    for (int i = 0; i < 5; ++i)
      move.units.push_back(field.add(field::TANK, Side::own, {5 + 3 * i, 5 + 3 * squad}).id);
    field.order(move);
  }
  field.run(2);  // all orders were given during a pause
  std::set<Cell> goals;
  for (const Unit& tank : field.world.units) EXPECT_TRUE(goals.insert(tank.path->cells.back()).second);
}

TEST(Movement, LeadsAtLeastOneUnitIntoTheZone) {
  auto rows = field::openField(40, 40);
  for (int y = 18; y < 22; ++y) rows[std::size_t(y)].replace(28, 4, "1111");
  for (const auto& [second, to] : {std::pair{Cell{11, 11}, Cell{30, 20}}, {{8, 8}, {29, 19}}}) {
    Field field(field::setup(rows));
    const UnitId pair[] = {field.add(field::TANK, Side::own, {5, 5}).id,
                           field.add(field::TANK, Side::own, second).id};
    field.order(order::Move{{pair[0], pair[1]}, to});
    field.run(60);
    EXPECT_GE(field.world.units.inZone(1, Side::own), 1) << "sent to " << to.x;
  }
  // A single tank that is sent to a corner of the zone drives into the zone, even if other tanks stand near
  // that corner.
  Field field(field::setup(rows));
  for (const Cell friends : {Cell{31, 17}, Cell{27, 22}}) field.add(field::TANK, Side::own, friends);
  field.order(order::Move{{field.add(field::TANK, Side::own, {5, 19}).id}, {29, 19}});
  field.run(60);
  EXPECT_EQ(field.world.units.inZone(1, Side::own), 1);
}

TEST(Movement, FollowsTheNewestOrder) {
  Field field;
  Unit& soldier = field.add(field::RECRUIT, Side::own, {10, 10});
  field.order(order::Move{{soldier.id}, {20, 10}});
  field.order(order::Move{{soldier.id}, {10, 20}});
  field.run(0.5);
  EXPECT_GT(soldier.at.y, core::centre({10, 10}).y);  // on the way to the second goal
  field.run(30);
  EXPECT_EQ(soldier.cell, (Cell{10, 20}));
}

TEST(Movement, OfUnarmedVehiclesEndsWhenTheirSquadAttacks) {
  Field field(60);
  const Unit &tank = field.add(field::TANK, Side::own, {5, 10}),
             &truck = field.add(field::MINER, Side::own, {5, 14}),
             &enemy = field.add(field::MINER, Side::enemy, {30, 10});
  field.order(order::Move{{tank.id, truck.id}, {50, 10}});
  field.run(2);
  field.order(order::AttackUnit{{tank.id, truck.id}, enemy.id});
  field.run(40);
  EXPECT_LT(truck.cell.x, 20);
}

// The path of a Move order may still be in the queue when the order to fire comes.
TEST(Movement, IsCancelledByAnOrderToFire) {
  auto rows = field::openField(60, 30);
  rows[15][15] = 'H', rows[20][20] = '=';
  Field field(field::setup(rows));
  Unit &inside = field.add(field::RECRUIT, Side::own, {16, 18}),
       &entrenched = field.add(field::RECRUIT, Side::own, {20, 22}),
       &launcher = field.add(field::LAUNCHER, Side::own, {5, 10}),
       &enemy = field.add(field::SHIP, Side::enemy, {23, 18});
  enemy.hp = 1e6f;
  field.order(order::EnterBuilding{{inside.id}, field.world.map.buildings()[0].id});
  field.order(order::EnterTrench{{entrenched.id}, field.world.map.trenches()[0].id});
  field.run(10);
  field.order(order::Move{{launcher.id, inside.id, entrenched.id}, {40, 25}});
  field.order(order::AttackUnit{{inside.id, entrenched.id}, enemy.id});
  field.order(order::AttackCell{{launcher.id}, {50, 10}});
  field.run(5);
  field.order(order::CeaseFire{{launcher.id}});
  field.run(5);
  EXPECT_TRUE(inside.building);
  EXPECT_TRUE(entrenched.inTrench);
  EXPECT_EQ(launcher.cell, (Cell{5, 10}));
}

TEST(Movement, EndsBesideAGapBetweenTreesWithoutWayIn) {
  auto rows = field::openField(40, 24);
  for (const int y : {9, 10, 11}) rows[std::size_t(y)].replace(28, 3, y == 10 ? "w.w" : "www");
  Field field(field::setup(rows));
  const UnitId pair[] = {field.add(field::RECRUIT, Side::own, {10, 10}).id,
                         field.add(field::TANK, Side::own, {10, 14}).id};
  field.order(order::Move{{pair[0], pair[1]}, {30, 11}});
  field.run(60);
  for (const UnitId id : pair) EXPECT_LE(core::cellDistance(field.world.units.find(id)->cell, {30, 11}), 5);
}

TEST(Movement, EndsOnTheNearEdgeOfAWoodOrRiver) {
  for (const auto& [width, tap] : {std::pair(24, Cell{18, 12}), {3, {23, 12}}}) {
    auto rows = field::openField(40, 24);
    for (auto& row : rows) row.replace(std::size_t(24 - width), std::size_t(width), std::string(width, 'w'));
    Field field(field::setup(rows));
    std::vector<UnitId> tanks;
    for (const int y : {8, 12, 16}) tanks.push_back(field.add(field::TANK, Side::own, {38, y}).id);
    field.order(order::Move{tanks, tap});
    field.run(30);
    for (const UnitId id : tanks) EXPECT_LT(field.world.units.find(id)->cell.x, 34) << width;
  }
}

TEST(Movement, EndsBeyondABridge) {
  auto rows = field::openField(40, 24);
  for (int y = 0; y < 24; ++y)
    for (int x = 18; x < 22; ++x)
      if (y != 10 && y != 11) rows[std::size_t(y)][std::size_t(x)] = 'w';
  rows[12][20] = rows[12][22] = 'B';
  for (const int x : {22, 23}) {  // at the end of the bridge, and beside it
    Field field(field::setup(rows));
    std::vector<UnitId> squad;
    for (int i = 0; i < 15; ++i)
      squad.push_back(field.add(field::TANK, Side::own, {4 + i % 5 * 3, 6 + i / 5 * 3}).id);
    field.order(order::Move{squad, {x, 11}});
    field.run(60);
    for (const UnitId id : squad) EXPECT_GT(field.world.units.find(id)->cell.x, 18) << x;
  }
}

TEST(Movement, LeadsASquadRoundTheSameEndOfALake) {
  auto rows = field::openField(60, 40);
  for (int x = 15; x < 45; ++x) rows[20][std::size_t(x)] = 'w';
  Field field(field::setup(rows));
  std::vector<UnitId> squad;
  // For the last tank, the way of the others would be far too long.
  for (const Cell cell : {Cell{31, 33}, Cell{28, 33}, Cell{28, 36}, Cell{31, 36}, Cell{29, 30}, Cell{12, 24}})
    squad.push_back(field.add(field::TANK, Side::own, cell).id);
  field.order(order::Move{squad, {30, 5}});
  field.run(1);
  std::vector<bool> isLeft;
  for (const UnitId id : squad) {
    const auto& path = field.world.units.find(id)->path;
    ASSERT_TRUE(path);
    isLeft.push_back(std::ranges::find(path->cells, 21, &Cell::y)->x < 30);
  }
  EXPECT_EQ(isLeft, (std::vector<bool>{false, false, false, false, false, true}));
}

TEST(Movement, KeepsTanksTogetherWhileSoldiersCrossAWood) {
  auto rows = field::openField(90, 80);
  for (int x = 15; x < 75; ++x) rows[40][std::size_t(x)] = 'x';
  Field field(field::setup(rows));
  std::vector<UnitId> squad;
  for (int x = 43; x < 48; ++x) squad.push_back(field.add(field::RECRUIT, Side::own, {x, 70}).id);
  for (const int x : {52, 59}) squad.push_back(field.add(field::TANK, Side::own, {x, 70}).id);
  field.order(order::Move{squad, {40, 10}});
  field.run(1);
  const auto crossing = [&](UnitId tank) {
    return std::ranges::find(field.world.units.find(tank)->path.value().cells, 41, &Cell::y)->x;
  };
  EXPECT_EQ(crossing(squad[5]), crossing(squad[6]));
}

TEST(Movement, SpreadsASquadOutOnItsOwnBank) {
  auto rows = field::openField(40, 40);
  for (int y = 0; y < 38; ++y) rows[std::size_t(y)][20] = 'w';
  Field field(field::setup(rows));
  order::SpreadOut spread{{}, 1};
  for (int i = 0; i < 5; ++i) spread.units.push_back(field.add(field::TANK, Side::own, {17, 5 + 3 * i}).id);
  field.order(spread);
  field.run(60);
  for (const UnitId id : spread.units) EXPECT_LT(field.world.units.find(id)->cell.x, 21);
}

TEST(Movement, GathersASquadFromAfar) {
  Field field(60);
  order::SpreadOut gather{{}, 2};
  for (const Cell cell : {Cell{30, 30}, Cell{10, 10}, Cell{50, 50}})
    gather.units.push_back(field.add(field::TANK, Side::own, cell).id);
  field.order(gather);
  field.run(60);
  for (const UnitId id : gather.units)
    EXPECT_LE(core::cellDistance(field.world.units.find(id)->cell, {30, 30}), 2);
}

TEST(Movement, LeadsUnitsOffADestroyedBridge) {
  auto rows = field::openField(24, 24);
  for (int y = 0; y < 24; ++y)
    if (y != 9 && y != 10) rows[std::size_t(y)][9] = rows[std::size_t(y)][10] = 'w';
  rows[11][11] = 'B';
  Field field(field::setup(rows));
  const Building& bridge = field.world.map.buildings()[0];
  Unit &tank = field.add(field::TANK, Side::own, {10, 10}),
       &late = field.add(field::TANK, Side::own, {5, 10}),
       &underWay = field.add(field::TANK, Side::own, {4, 14});
  field.order(order::Move{{underWay.id}, {16, 14}});
  field.run(1);
  hitBuilding(field.world, bridge.id, bridge.hp + 1);
  field.order(order::Move{{tank.id}, {16, 10}});
  field.order(order::Move{{late.id}, {16, 12}});
  field.run(20);
  EXPECT_EQ(tank.cell, (Cell{16, 10}));
  EXPECT_EQ(late.cell, (Cell{5, 10}));
  EXPECT_LT(underWay.cell.x, 9);
}
