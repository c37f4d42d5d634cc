/*
 * Plays short battles on small maps and checks whom units fire at, from which place, and when they
 * stop. Most tests put units on a Field, give orders, let the battle run and then read hit points,
 * targets or events; the others spawn units straight into the world of a Battle. Changed rules or
 * catalogues go into a BattleSetup before it is moved into the battle. Units that must survive
 * often get 1e6 hit points, which a float holds exactly, so a hit shows as a lower value. Map rows
 * count from 0 but cells from 1: rows[y][x] describes cell {x + 1, y + 1}.
 */
#include <gtest/gtest.h>

#include "battle/air_support.h"
#include "battle/blast.h"
#include "battle/damage.h"
#include "battle/map.h"
#include "battle/movement.h"
#include "tests/battle/open_field.h"

using namespace battle;
using core::Cell;
using field::Field, field::COMMANDER, field::FLAMETHROWER, field::GRENADIER, field::WAGON;

TEST(Fire, DestroysATankAndLeavesAWreck) {
  Field field;
  // The tests keep such references while units are added, fight and die. `enemy` is even read
  // after its death, so the store of units must neither move nor free a unit during the run.
  Unit &tank = field.add(field::SLOW_TANK, Side::own, {10, 10}),
       &enemy = field.add(field::TANK, Side::enemy, {20, 10});
  field.order(order::AttackUnit{{tank.id}, enemy.id});
  field.run(40);
  EXPECT_TRUE(tank.alive());
  EXPECT_FALSE(enemy.alive());
  ASSERT_EQ(field.world.units.remains().size(), 1u);
  field.order(order::Move{{tank.id}, enemy.cell});
  field.run(20);
  EXPECT_TRUE(field.world.units.remains().empty());  // the tank has driven over the wreck
}

TEST(Fire, BeginsAfterTheTurnToATargetBehind) {
  Field field;
  Unit& tank = field.add(field::TANK, Side::enemy, {20, 20});
  Unit& tractor = field.add(field::TRACTOR, Side::own, {14, 20});
  tractor.hp = 1e6;
  field.run(5);
  EXPECT_EQ(tractor.hp, 1e6f);  // the tank sees only 3 cells backwards
  // The order names its side, because the tank belongs to the enemy. The loop below ends at the
  // first hit or at 15,000 on the battle clock, so a tank that never fires fails the check instead
  // of hanging the test.
  field.battle.give({Side::enemy, Controller::bot, order::AttackUnit{{tank.id}, tractor.id}});
  while (tractor.hp == 1e6f && field.battle.time() < 15'000) field.battle.step();
  EXPECT_LT(tractor.hp, 1e6f);
  EXPECT_TRUE(field.battle.vision().sees(Side::enemy, tractor.cell));
  EXPECT_EQ(tank.cell, (Cell{20, 20}));
}

TEST(Fire, OfAShipBeginsWhenItsTurretPointsAtTheTarget) {
  Field field;
  Unit &ship = field.add(field::WARSHIP, Side::own, {20, 20}),
       &enemy = field.add(field::TRACTOR, Side::enemy, {14, 20});
  enemy.hp = 1e6;
  field.order(order::AttackUnit{{ship.id}, enemy.id});
  while (enemy.hp == 1e6f && field.battle.time() < 20'000) field.battle.step();
  EXPECT_LT(enemy.hp, 1e6f);
  EXPECT_EQ(ship.turret.gapTo(ship.facingTo(enemy.at)), 0);
}

TEST(Fire, IsReturnedAtAShooterBehind) {
  // The casts give the list a single element type; a braced list of mixed types doesn't compile in
  // a range-for.
  for (const int kind : {int(field::TANK), int(field::RECRUIT), int(field::FIELD_GUN), field::WARSHIP}) {
    Field field;
    Unit& unit = field.add(kind, Side::enemy, {20, 20});
    Unit& behind = field.add(field::RECRUIT, Side::own, {14, 20});
    unit.hp = behind.hp = 1e6;
    // Only the field gun starts deployed. Nobody gets an order here, so each unit has to answer
    // the fire on its own.
    unit.deployed = kind == field::FIELD_GUN;
    field.run(10);
    EXPECT_LT(behind.hp, 1e6f) << kind;
  }
  Field field;
  const Unit &left = field.add(field::TRACTOR, Side::own, {2, 20}),
             &right = field.add(field::TRACTOR, Side::own, {38, 20}),
             &howitzer = field.add(field::HOWITZER, Side::own, {2, 24});
  Unit &tractor = field.add(field::TRACTOR, Side::enemy, {20, 18}),
       &tank = field.add(field::TANK, Side::enemy, {20, 24}),
       &soldier = field.add(field::RECRUIT, Side::enemy, {20, 20});
  tractor.viewChanged = tank.viewChanged = false;  // while it is set, a unit doesn't turn to its attacker
  applyDamage(field.world, tractor, {10, Attack::other, left.id});
  EXPECT_FALSE(tractor.turnTo);  // unarmed units don't turn to their attackers
  applyDamage(field.world, tank, {10, Attack::other, howitzer.id});
  EXPECT_FALSE(tank.turnTo);  // units don't turn to long-range guns

  // Two shooters out of sight hit the soldier in turn, 48 times in 8 s. The soldier turns at most 5 times.
  int turns = 0;
  // Frames 0, 20, 40 bring a hit from the right and 10, 30, 50 one from the left. Each does 0
  // damage, so only the reaction to the attacker counts.
  for (int frame = 0, facing = soldier.hull.facing(); frame < 60 * 8; ++frame) {
    if (frame % 10 == 0)
      applyDamage(field.world, soldier, {0, Attack::other, frame % 20 ? left.id : right.id});
    field.battle.step();
    // std::exchange stores the new facing and returns the old one, so the sum grows by one on each
    // frame in which the facing has changed.
    turns += std::exchange(facing, soldier.hull.facing()) != soldier.hull.facing();
  }
  EXPECT_GT(turns, 0);
  EXPECT_LT(turns, 6);
}

TEST(Fire, HasPriorityOverAnOrderedTurn) {
  Field field(field::setup(field::openField(30, 30)));
  const Unit& gun = field.add(field::FIELD_GUN, Side::own, {8, 15});
  Unit& tractor = field.add(field::TRACTOR, Side::enemy, {14, 15});
  tractor.hp = 2000;
  field.run(3);
  ASSERT_EQ(gun.target, tractor.id);
  // The move leads from row 15 to row 2 in the same column, away from the direction of the
  // tractor. The hull may turn to it only after the tractor is destroyed, so the run must be long
  // enough for both.
  field.order(order::Move{{gun.id}, {8, 2}});
  field.run(30);
  EXPECT_FALSE(tractor.alive());
  EXPECT_EQ(gun.hull.facing(), 13);
}

TEST(Fire, HasPriorityOverATurnToAnotherShooter) {
  Field field;
  Unit& tank = field.add(field::TANK, Side::own, {20, 20});
  Unit& tractor = field.add(field::TRACTOR, Side::enemy, {25, 20});
  tractor.hp = 1e6;
  field.run(1);
  ASSERT_EQ(tank.target, tractor.id);
  // Set by hand, this stands for the reaction to a hit from another side. If the tank obeyed it at
  // once, the hull would leave the tractor and the machine gun would fall silent.
  tank.turnTo = 12;
  EXPECT_GT(field.heard<event::Shot>(3), 4);  // the machine gun only fires while the hull faces the target
}

TEST(Fire, FromAHoleReachesAsFarAsTheGunTurns) {
  // A type whose gun is fixed to the hull. It is stored under the kind GRENADIER, so that it can
  // be compared with the usual TANK from the same catalogue.
  auto fixed = std::make_shared<UnitType>(field::unitType(GRENADIER, 14, 900, 90, 60, {{}, 300, 850, 4000}));
  fixed->mount = UnitType::Mount::hull;
  // This is a copy, so the added type doesn't get into the catalogue that the other tests use.
  auto catalogue = std::make_shared<Catalogue>(*field::catalogue());
  catalogue->add(fixed);
  for (const int kind : {int(field::TANK), GRENADIER}) {
    BattleSetup setup = field::setup(field::openField(40, 40));
    setup.catalogue = catalogue;
    setup.rules.winCondition = BattleRules::WinCondition::none;
    Battle battle(std::move(setup));
    World& world = BattleInternals::of(battle);
    const auto put = [&](int what, Side side, Cell cell) -> Unit& {
      Unit& unit = world.units.spawn({.kind = what, .side = side, .cell = cell});
      unit.hp = 1e6f;
      return unit;
    };
    Unit &tank = put(kind, Side::enemy, {20, 20}), &behind = put(field::TRACTOR, Side::own, {14, 20}),
         &ahead = put(field::TRACTOR, Side::own, {28, 20});
    // In a hole only a turret can bring the gun round to `behind`, 6 columns to the left. The
    // fixed gun can't follow its attacker and is expected to hit `ahead`, 8 columns to the right.
    tank.dug = true;
    applyDamage(world, tank, {1, Attack::other, behind.id});  // the tank can't see `behind`
    field::run(battle, 8);
    EXPECT_LT((kind == field::TANK ? behind : ahead).hp, 1e6f);
  }
}

TEST(Fire, IsRefusedByGunsThatCantMoveRoundAHouse) {
  auto rows = field::openField(30, 30);
  // The wall fills rows 3 to 12 of column 15. It cuts the line from the gun to `hidden` in row 7,
  // while the line down column 10 to `free` stays open.
  for (std::size_t y = 2; y < 12; ++y) rows[y][14] = '#';
  Field field(field::setup(rows));
  Unit &gun = field.add(field::FIELD_GUN, Side::own, {10, 7}),
       &hidden = field.add(field::TRACTOR, Side::enemy, {18, 7}),
       &free = field.add(field::TRACTOR, Side::enemy, {10, 16});
  field.order(order::SetDeployed{{gun.id}, true});
  EXPECT_FALSE(field.order(order::AttackUnit{{gun.id}, hidden.id}));
  EXPECT_TRUE(field.order(order::AttackUnit{{gun.id}, free.id}));
  // The way to row 20 leads past the end of the wall at row 12. The same order that was refused
  // above must be accepted while `hidden` is still on its way.
  field.battle.give({Side::enemy, Controller::script, order::Move{{hidden.id}, {18, 20}}});
  field.run(0.5);
  EXPECT_TRUE(field.order(order::AttackUnit{{gun.id}, hidden.id})) << "it is about to come out";
}

TEST(Fire, HitsUnitsThatShowBesideAHouse) {
  for (const int row : {17, 18, 19}) {
    auto rows = field::openField(40, 40);
    // The wall is rows 17 to 19 of column 17. In row 18 its middle lies between the tanks; in rows
    // 17 and 19 only an end cell does, and the tanks can hit each other past it.
    for (int y = 17; y < 20; ++y) rows[std::size_t(y - 1)][16] = '#';
    BattleSetup setup = field::setup(rows);
    setup.rules.enemyFog = false;
    Field field(std::move(setup));
    Unit &tank = field.add(field::TANK, Side::own, {12, row}),
         &other = field.add(field::TANK, Side::enemy, {19, row});
    field.run(2);
    EXPECT_EQ(bool(tank.target), row != 18) << row;
    EXPECT_EQ(bool(other.target), row != 18) << row;  // the line of fire is free both ways or not at all
  }
}

TEST(Fire, ComesFromAPlaceWithAFreeLine) {
  for (const char between : {'.', 'w'}) {  // open ground or a river
    auto rows = field::openField(40, 40);
    for (auto& row : rows) row[18] = between;
    // The wall covers rows 13 to 24 of column 17, so the tank in row 18 has to drive round an end
    // for a free line. When column 19 is a river, it must find a place on its own bank and fire
    // across.
    for (int y = 12; y < 24; ++y) rows[std::size_t(y)][16] = '#';
    Field field(field::setup(rows));
    Unit &tank = field.add(field::TANK, Side::own, {14, 18}),
         &prey = field.add(FLAMETHROWER, Side::enemy, {20, 18});
    field.order(order::AttackUnit{{tank.id}, prey.id});
    field.run(40);
    EXPECT_FALSE(prey.alive()) << between;
  }
}

TEST(Fire, HitsOthersOnTheWayToATargetBehindAWall) {
  auto rows = field::openField(40, 40);
  for (int y = 5; y < 35; ++y) rows[std::size_t(y)][16] = '#';
  Field field(field::setup(rows));
  Unit &tank = field.add(field::TANK, Side::own, {12, 18}),
       &hidden = field.add(field::TRACTOR, Side::enemy, {20, 18}),
       &near = field.add(field::TRACTOR, Side::enemy, {6, 18});
  field.order(order::AttackUnit{{tank.id}, hidden.id});
  field.run(5);
  // The path shows that the tank is still on its way to the ordered target. The next check shows
  // that `near`, on the tank's own side of the wall, was hit meanwhile.
  EXPECT_TRUE(tank.path);
  EXPECT_LT(near.hp, near.type->hp);
}

// A vehicle has 16 facings, but looks in only 8 directions. So a vehicle that turns to its target may lose
// sight of the target.
TEST(Fire, ContinuesAfterTheTargetWasOutOfSight) {
  // This type takes the place of TANK in the copied catalogue. With the gun fixed to the hull, the
  // whole vehicle must turn to aim, and its view turns with it.
  auto gun = std::make_shared<UnitType>(field::unitType(field::TANK, 14, 900, 90, 60, {{}, 300, 850, 4000}));
  gun->mount = UnitType::Mount::hull;
  auto catalogue = std::make_shared<Catalogue>(*field::catalogue());
  catalogue->add(gun);
  // The tanks stand in rows 20 - apart / 2 and 20 + apart / 2: 19 and 21 for 2, 10 and 30 for 20.
  // Each distance gives another angle to the prey, and so other facings between the directions of
  // view.
  for (int apart = 2; apart <= 20; apart += 2) {
    BattleSetup setup = field::setup(field::openField(44, 44));
    setup.catalogue = catalogue;
    setup.rules.winCondition = BattleRules::WinCondition::none;
    Battle battle(std::move(setup));
    Units& units = BattleInternals::of(battle).units;
    Unit& prey = units.spawn({.kind = field::TRACTOR, .side = Side::enemy, .cell = {36, 20}});
    prey.hp = 1e6f;
    const Unit &one = units.spawn({.kind = field::TANK, .side = Side::own, .cell = {3, 20 - apart / 2}}),
               &other = units.spawn({.kind = field::TANK, .side = Side::own, .cell = {3, 20 + apart / 2}});
    battle.give({.what = order::AttackUnit{{one.id, other.id}, prey.id}});
    // The list copies prey.cell before the first pass, so moving the prey later doesn't change it.
    // The first pass leaves the prey where it is.
    for (const Cell place : {prey.cell, Cell{20, 20}}) {  // the second one lies behind the tanks
      putAt(BattleInternals::of(battle), prey, core::centre(place));
      field::run(battle, 100);
      EXPECT_TRUE(one.target == prey.id && other.target == prey.id) << apart;
    }
  }
}

TEST(Fire, FollowsATargetThatDrivesOutOfRangeOrBehindAWall) {
  auto rows = field::openField(44, 44);
  // The wall is row 25 from column 6 to 16. So {35, 20} is 25 columns from the tank in the open,
  // while {10, 27} is only 7 rows away but behind the wall.
  rows[24].replace(5, 11, 11, '#');
  for (const Cell away : {Cell{35, 20}, {10, 27}})
    for (const bool isOrdered : {false, true}) {
      Field field(field::setup(rows));
      Unit &tank = field.add(field::TANK, Side::own, {10, 20}),
           &prey = field.add(field::TRACTOR, Side::enemy, {14, 20});
      prey.hp = 1e6f;
      if (isOrdered) field.order(order::AttackUnit{{tank.id}, prey.id});
      field.run(2);
      EXPECT_EQ(tank.target, prey.id);
      tank.timers.untilSearch = 100;  // it notices the distance before it looks for targets again
      putAt(field.world, prey, core::centre(away));
      field.run(30);
      // An ordered target is kept and followed; a target that the tank has chosen itself is given
      // up.
      EXPECT_EQ(tank.target == prey.id, isOrdered) << away.x;
    }
}

TEST(Fire, AtAShipThatSailsIntoTheDarkEndsOnTheShore) {
  auto rows = field::openField(44, 44);
  // Columns 21 to 44 are water. The ship moves from column 24 to 30, where the tank can only come
  // as near as the shore at column 20.
  for (auto& row : rows) row.replace(20, 24, 24, 'w');
  BattleSetup setup = field::setup(rows);
  setup.rules.winCondition = BattleRules::WinCondition::none;
  Battle battle(std::move(setup));
  World& world = BattleInternals::of(battle);
  const Unit& tank = world.units.spawn({.kind = field::TANK, .cell = {19, 20}});
  Unit& ship = world.units.spawn({.kind = field::SHIP, .side = Side::enemy, .cell = {24, 20}});
  ship.hp = 1e6f;
  field::run(battle, 3);
  ASSERT_TRUE(battle.give({.what = order::AttackUnit{{tank.id}, ship.id}}));
  field::run(battle, 1);
  putAt(world, ship, core::centre(Cell{30, 20}));
  int refusals = 0;
  // At 60 steps a second this is 20 s. If the tank asked for an impossible way again and again,
  // the NoPath events would pile up; one refusal is accepted.
  for (int frame = 0; frame < 1200; ++frame) {
    battle.step();
    for (const Event& event : battle.events()) refusals += std::holds_alternative<event::NoPath>(event);
  }
  EXPECT_LE(refusals, 1);
}

TEST(Fire, ComesFromTheWholeSquad) {
  auto rows = field::openField(44, 44);
  // The wall covers rows 19 to 25 of column 24, two columns beside the tank. Members of the squad
  // that come from the right can't fire straight through it and need other places.
  for (int y = 18; y < 25; ++y) rows[std::size_t(y)][23] = '#';
  rows[30][30] = 'H';
  Field field(field::setup(rows, {}, {field::RECRUIT, 1}));
  Unit& tank = field.add(field::TANK, Side::enemy, {22, 21});
  Building& house = field.world.map.building(field.world.map.buildings()[0].id);
  // Shells at the man inside hit his house, so the house must last until the whole squad has
  // fired.
  house.hp = 1e9f;
  for (const UnitId target : {tank.id, house.garrison[0]}) {
    std::vector<Unit*> squad;
    order::AttackUnit attack{{}, target};
    for (const Cell from : {Cell{3, 3}, {22, 2}, {42, 4}, {42, 40}, {20, 42}, {3, 40}, {2, 21}, {42, 21}}) {
      squad.push_back(&field.add(field::TANK, Side::own, from));
      attack.units.push_back(squad.back()->id);
    }
    field.order(attack);
    std::set<Unit*> fired;
    for (int frame = 0; frame < 60 * 60; ++frame) {
      // Refilled before each step, so that neither the targets nor the squad die before all eight
      // tanks have had time to fire.
      for (Unit& unit : field.world.units) unit.hp = 1e6f;
      field.battle.step();
      // A running reload together with the ordered target means that the tank has fired at it. The
      // set counts each tank once, however often it fires.
      for (Unit* unit : squad)
        if (unit->target == target && unit->reload.gun > 0) fired.insert(unit);
    }
    EXPECT_EQ(fired.size(), squad.size());
    // The next pass puts a new squad on the same cells, so this one has to leave the battle first.
    for (Unit* unit : squad) removeFromBattle(field.world, *unit);
  }
}

TEST(Fire, ComesFromASquadThoughAGapBetweenTreesIsNearer) {
  auto rows = field::openField(44, 44);
  // Columns 24 to 44 are closed, except for row 20 and the single cell {33, 18}. That cell lies
  // close to the prey at {34, 20}, but no way leads into it, so the squad must not choose it as
  // its goal.
  for (auto& row : rows) row.replace(23, 21, 21, 'w');
  rows[19].replace(23, 21, 21, '.');  // the only way to the target
  rows[17][32] = '.';                 // the gap
  BattleSetup setup = field::setup(rows);
  setup.rules.failedPathStops = false;  // as online
  Field field(std::move(setup));
  Unit& prey = field.add(field::TRACTOR, Side::enemy, {34, 20});
  prey.hp = 1e6f;
  const Unit &one = field.add(field::TANK, Side::own, {10, 18}),
             &other = field.add(field::TANK, Side::own, {10, 22});
  field.order(order::AttackUnit{{one.id, other.id}, prey.id});
  field.run(40);
  EXPECT_TRUE(one.target == prey.id && other.target == prey.id);
}

TEST(Fire, HitsTheHouseInsteadOfItsGarrison) {
  auto rows = field::openField(30, 30);
  // The base of a house lies up and to the left of its H: here it is columns 10 and 11 in rows 10
  // and 11.
  rows[11][11] = 'H';
  Field field(field::setup(rows, {}, {field::RECRUIT, 1, 2}));
  const Building& house = field.world.map.buildings()[0];
  const Unit& man = *field.world.units.find(house.garrison[0]);
  field.add(GRENADIER, Side::own, {16, 12}).hp = 1e6;
  for (int frame = 0; frame < 600 && house.hp == house.type->hp; ++frame) field.battle.step();
  EXPECT_LT(house.hp, house.type->hp);
  // A blast within the base leaves the man inside unhurt. The check after it covers the
  // grenadier's earlier hits on the house as well.
  field.world.blasts.blast({.at = house.level->base[0], .damage = 100, .radius = 400});
  EXPECT_EQ(man.hp, man.type->hp);
  field.world.blasts.blast({.at = man.cell, .damage = 100});  // outside, at the corner of the house
  EXPECT_LT(man.hp, man.type->hp);
}

TEST(Fire, KeepsToTheOrderedTargetAcrossARiver) {
  auto rows = field::openField(30, 30);
  // The river is columns 12 and 13, and both tractors stand beyond it. `near` is 7 columns and 3
  // rows from the tank, `far` 10 columns, so a tank that simply took the nearest target would
  // fail.
  for (auto& row : rows) row[11] = row[12] = 'w';
  Field field(field::setup(rows));
  Unit &tank = field.add(field::TANK, Side::own, {9, 15}),
       &far = field.add(field::TRACTOR, Side::enemy, {19, 15}),
       &near = field.add(field::TRACTOR, Side::enemy, {16, 18});
  far.hp = near.hp = 1e6f;
  field.order(order::AttackUnit{{tank.id}, far.id});
  field.run(3);
  EXPECT_EQ(tank.target, far.id);
}

TEST(Fire, FromAHouseEndsWhenTheTargetIsOutOfSight) {
  auto rows = field::openField(30, 30);
  rows[14][14] = 'H';
  BattleSetup setup = field::setup(rows, {}, {field::RECRUIT, 1, 1});
  setup.rules.winCondition = BattleRules::WinCondition::none;
  // The base of the house ends at column 14. The tractor in column 18 is thus just 4 cells away
  // and seen; in column 21 it is 7 cells away.
  setup.rules.houseSightCells = 4;
  Battle battle(std::move(setup));
  World& world = BattleInternals::of(battle);
  const Unit& man = *world.units.find(world.map.buildings()[0].garrison[0]);
  Unit& tractor = world.units.spawn({.kind = field::TRACTOR, .side = Side::enemy, .cell = {18, 15}});
  tractor.hp = 1e6f;
  field::run(battle, 3);
  ASSERT_EQ(man.target, tractor.id);
  moveTo(world, tractor, core::centre({21, 15}));
  field::run(battle, 5);
  EXPECT_FALSE(man.target);
}

TEST(Fire, GoesThroughWallsByTheOlderRules) {
  auto rows = field::openField(30, 30);
  rows[11][11] = 'H';
  auto setup = field::setup(rows, {}, {field::RECRUIT, 1, 2});
  setup.rules = olderUnitRules();
  Field field(std::move(setup));
  const Building& house = field.world.map.buildings()[0];
  const Unit& man = *field.world.units.find(house.garrison[0]);
  Unit &tank = field.add(field::TANK, Side::own, {20, 12}),
       &below = field.add(field::RECRUIT, Side::enemy, {24, 12});
  below.hp = 1e6;
  field.order(order::AttackUnit{{tank.id}, man.id});
  for (int frame = 0; frame < 600 && house.hp == house.type->hp; ++frame) field.battle.step();
  // The man loses a hundredth of what his house loses, for example 1 hit point for 100.
  EXPECT_NEAR(man.type->hp - man.hp, (house.type->hp - house.hp) / 100, 0.1f);
  // The way from column 20 to 28 crosses the recruit in column 24. With 1e6 hit points he can't
  // die of a few shells, so the check is whether driving over him kills him.
  field.order(order::Move{{tank.id}, {28, 12}});
  field.run(15);
  EXPECT_TRUE(below.alive());
  EXPECT_EQ(field.world.units.type(Side::own, COMMANDER).commandFactor, 1);
}

TEST(Fire, PrefersOtherTargetsToTrains) {
  Field field(60);
  Unit& wagon = field.add(WAGON, Side::enemy, {20, 20});
  Unit& tank = field.add(field::TANK, Side::own, {20, 24});
  Unit& recruit = field.add(field::RECRUIT, Side::own, {21, 24});
  field.run(2);
  EXPECT_EQ(tank.target, wagon.id);
  EXPECT_FALSE(recruit.target);  // a soldier with only a rifle doesn't choose unarmed wagons
  putAt(field.world, recruit, core::centre({21, 21}));
  field.run(2);
  EXPECT_FALSE(tank.target);  // the shells would hurt the recruit beside the wagon
  Unit& gun = field.add(field::FIELD_GUN, Side::own, {23, 22});
  gun.deployed = false;
  // An order overrides this restraint: the gun must take the wagon although the recruit still
  // stands beside it.
  field.order(order::AttackUnit{{gun.id}, wagon.id});
  field.run(2);
  EXPECT_EQ(gun.target, wagon.id);
  Unit& enemy = field.add(field::SLOW_TANK, Side::enemy, {20, 30});
  field.run(2);
  EXPECT_EQ(tank.target, enemy.id);
}

TEST(Fire, MakesSoldiersLieDownAndThrowCharges) {
  Field field;
  Unit& tank = field.add(field::SLOW_TANK, Side::own, {14, 10});
  Unit& grenadier = field.add(GRENADIER, Side::enemy, {10, 10});
  grenadier.hp = 1e6;
  EXPECT_GT(field.heard<event::Shot>(3), 0);
  EXPECT_TRUE(grenadier.lying);
  // A running reload shows that the grenadier has used his weapon. The last checks want its effect
  // on the tank: damage and paralysis.
  EXPECT_GT(grenadier.reload.gun, 0);
  field.run(5);
  EXPECT_LT(tank.hp, tank.type->hp);
  EXPECT_GT(tank.paralysedMs, 0);
}

TEST(Fire, HitsASoldierWhileATankIsOutOfReachForCharges) {
  Field field;
  field.add(GRENADIER, Side::own, {10, 10}).hp = 1e6;
  field.add(field::SLOW_TANK, Side::enemy, {18, 10});
  field.run(2);
  // The soldier comes later, so the grenadier may already have chosen the tank, 8 cells away. He
  // must not wait for it while a target that he can hit stands beside it.
  Unit& soldier = field.add(field::RECRUIT, Side::enemy, {18, 11});
  field.run(5);
  EXPECT_LT(soldier.hp, soldier.type->hp);
}

TEST(Fire, ShootsDownPlanes) {
  Field field(80);
  field.add(field::FLAK, Side::own, {40, 40});
  field.add(field::FLAK, Side::own, {44, 40});
  Raid raid{.type = &field.world.units.type(Side::enemy, field::BOMBER), .targets = {{42, 42}}, .count = 2};
  field.world.air.callRaid(raid);
  // This plane flies for the player over the same guns. Any PlaneGone event for it would break the
  // check of the side below.
  field.world.air.callPatrol(field.world.units.type(Side::own, field::SCOUT_PLANE), Side::own, 7);
  int down = 0, left = 0;
  for (int frame = 0; frame < 60 * 90; ++frame) {
    field.battle.step();
    for (const auto& event : field.battle.events()) {
      if (auto gone = std::get_if<event::PlaneGone>(&event)) {
        (gone->shotDown ? down : left) += 1;
        EXPECT_EQ(gone->side, Side::enemy);
      }
    }
  }
  // Both bombers must be accounted for exactly once, shot down or flown off. How many fall isn't
  // fixed; one is enough.
  EXPECT_EQ(down + left, 2);
  EXPECT_GT(down, 0);
  EXPECT_EQ(field.world.air.planes().size(), 1u);  // the player's scout
}

TEST(Fire, OfALauncherContinuesUntilCeaseFire) {
  Field field(80);
  Unit& launcher = field.add(field::LAUNCHER, Side::own, {5, 40});
  field.order(order::AttackCell{{launcher.id}, {60, 40}});
  // Two salvos of five, because the time is a little longer than one reload.
  EXPECT_EQ(field.heard<event::Shot>(24), 10);
  field.order(order::CeaseFire{{launcher.id}});
  // This is longer than the time of the two salvos above, so the silence can't be just a pause for
  // reloading.
  EXPECT_EQ(field.heard<event::Shot>(30), 0);
  field.order(order::AttackCell{{launcher.id}, {6, 40}});  // too near
  EXPECT_FALSE(launcher.barrage.on);
}

// The player has forgotten the guns, and sends tanks to the place that they shell.
TEST(Fire, OfABatteryEndsWhenOnlyFriendsAreLeftAtItsTarget) {
  for (const bool isEnemyThere : {false, true}) {
    Field field(80);
    Unit& launcher = field.add(field::LAUNCHER, Side::own, {5, 40});
    field.order(order::AttackCell{{launcher.id}, {60, 40}});
    ASSERT_EQ(field.heard<event::Shot>(9), 5);
    // The friend stands 3 rows from the shelled cell, and the enemy, if there is one, 3 rows on
    // the other side. Only the enemy's presence justifies further fire.
    field.add(field::TANK, Side::own, {60, 43});
    if (isEnemyThere) field.add(field::SHIP, Side::enemy, {60, 37});
    EXPECT_EQ(field.heard<event::FiredAtCell>(30) > 0, isEnemyThere);
    if (isEnemyThere) continue;
    // No friend is near column 50, so this order is accepted. The next one aims at the friend's
    // place again and must be refused without ending the running barrage.
    field.order(order::AttackCell{{launcher.id}, {50, 40}});
    EXPECT_FALSE(field.order(order::AttackCell{{launcher.id}, {60, 40}}));
    EXPECT_EQ(launcher.barrage.cell.x, 50) << "it goes on with its earlier target";
  }
}

TEST(Fire, OfABatteryFollowsItsTarget) {
  struct Case {
    const char* what;
    int from;     // column; the enemy stands in column 90. A launcher hits targets 7 to 61 columns away
    int partner;  // kind of the unit that attacks with it
    bool isRefused, fires;
    int partnerFrom = 40, kind = field::LAUNCHER;
    bool isPacked = false;
  };
  // From column 5 the enemy is 85 columns away, more than 61, so the launcher has to drive; from
  // 86 it is only 4 away, less than 7, and the order is refused. From 40 the distance is 50, and
  // the partner decides.
  for (const Case& one : {Case{"in range", 40, 0, false, true},
                          {"drives into range", 5, 0, false, true},
                          {"too near", 86, 0, true, false},
                          {"beside tanks", 40, field::TANK, false, false},
                          {"beside anti-aircraft guns", 40, field::FLAK, false, true, 40, field::HOWITZER},
                          {"beside guns that can't move", 40, field::FIELD_GUN, false, true},
                          {"with packed guns", 40, field::FIELD_GUN, false, true, 40, field::LAUNCHER, true},
                          {"with ready guns close to the enemy", 40, field::FIELD_GUN, false, false, 87},
                          {"drives into range beside tanks", 5, field::TANK, false, false}}) {
    SCOPED_TRACE(one.what);
    Field field(field::setup(field::openField(100, 20)));
    Unit &launcher = field.add(one.kind, Side::own, {one.from, 10}),
         &enemy = field.add(field::SHIP, Side::enemy, {90, 10});
    enemy.hp = 1e6f;
    std::vector<UnitId> squad{launcher.id};
    if (one.partner) squad.push_back(field.add(one.partner, Side::own, {one.partnerFrom, 12}).id);
    if (one.isPacked) field.order(order::SetDeployed{squad, false});
    EXPECT_NE(field.order(order::AttackUnit{squad, enemy.id}), one.isRefused);
    EXPECT_EQ(field.heard<event::FiredAtCell>(60) > 0, one.fires);
    // Only the launchers that start in column 5 may leave their place.
    EXPECT_EQ(launcher.cell.x == one.from, one.from > 30);
    // A launcher that fires must keep more than 45 columns of distance, so it may not drive closer
    // than it needs. The others only have to stay on their side of the enemy.
    EXPECT_GT(enemy.cell.x - launcher.cell.x, one.fires ? 45 : 0);
    // The enemy jumps 5 rows, and the barrage must aim at its new cell without another order.
    putAt(field.world, enemy, core::centre({90, 5}));
    field.run(30);
    EXPECT_EQ(launcher.barrage.on, one.fires);
    EXPECT_TRUE(!one.fires || launcher.barrage.cell == enemy.cell);
    // With the target dead, the barrage has to end by itself; otherwise the launcher would shell
    // an empty cell.
    killUnit(field.world, enemy);
    field.run(30);
    EXPECT_FALSE(launcher.barrage.on);
  }
}
