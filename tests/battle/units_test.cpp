#include <gtest/gtest.h>

#include "battle/air_support.h"
#include "battle/blast.h"
#include "battle/damage.h"
#include "battle/line_up.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/movement.h"
#include "battle/path_queue.h"
#include "battle/projectiles.h"
#include "battle/trains.h"
#include "battle/world.h"
#include "field.h"

using namespace battle;
using core::Cell;
using field::FRAME;

namespace {

constexpr int GRENADIER = 24, FLAMETHROWER = 128, CARRIER = 7, COMMANDER = 129, MENDER = 131;
constexpr int ENGINE = 88, WAGON = 89, SCOUT_PLANE = 60, FIGHTER = 65;

std::shared_ptr<const Catalogue> moreKinds() {
  auto all = std::make_shared<Catalogue>(*field::catalogue());
  Gun rifle{{}, 50, 400, 900}, charge{{}, 700, 350, 6000};
  for (auto [kind, row] : {std::pair{GRENADIER, 22}, {FLAMETHROWER, 23}}) {
    auto soldier = std::make_shared<UnitType>(field::unitType(kind, row, 400, 10, 35, charge, rifle));
    all->add(soldier);
  }
  all->add(std::make_shared<UnitType>(field::unitType(CARRIER, 11, 1000, 100, 60, {})));
  for (int kind : {COMMANDER, MENDER}) {
    all->add(std::make_shared<UnitType>(field::unitType(kind, 11, 1000, 100, 60, {{}, 0, 400})));
  }
  all->add(std::make_shared<UnitType>(field::unitType(ENGINE, 71, 5000, 100, 90, {})));
  all->add(std::make_shared<UnitType>(field::unitType(WAGON, 72, 2000, 100, 0, {})));
  for (int kind : {SCOUT_PLANE, FIGHTER}) {
    all->add(
        std::make_shared<UnitType>(field::unitType(kind, 41, 1000, 0, kind == FIGHTER ? 30 : 22, {{}, 500})));
  }
  return all;
}

// A battle on an open field without fog and without an end.
struct Field {
  explicit Field(BattleSetup given)
      : battle([&] {
          given.catalogue = moreKinds();
          given.rules.fog = false;
          given.rules.winCondition = BattleRules::WinCondition::none;
          return std::move(given);
        }()) {}
  explicit Field(int size = 40) : Field(field::setup(field::openField(size, size))) {}

  Unit& add(int kind, Side side, Cell cell, int group = 1) {
    return world.units.spawn({.kind = kind, .side = side, .cell = cell, .group = group});
  }
  template <class What>
  void order(What what) {
    battle.give({Side::own, Origin::local, what});
  }
  void run(double seconds) { field::run(battle, seconds); }
  template <class Event>
  int heard(double seconds) {
    int count = 0;
    for (double end = battle.time() + seconds * 1000; battle.time() < end;) {
      battle.step(FRAME);
      for (const auto& event : battle.events()) count += std::holds_alternative<Event>(event);
    }
    return count;
  }

  Battle battle;
  World& world = BattleInternals::of(battle);
};

}

TEST(UnitType, GetsTheSkillsOfItsFamily) {
  General general;
  general.rates.fill(10);
  auto all = field::catalogue();
  auto under10 = [&](int kind) { return under(general, *all->unit(kind)); };
  EXPECT_FLOAT_EQ(under10(field::TANK).hp, 1250 * 1.3f);
  EXPECT_FLOAT_EQ(under10(field::TANK).gun.damage, 300 * 1.05f);
  EXPECT_FLOAT_EQ(under10(field::TANK).machineGun.damage, 60);
  EXPECT_FLOAT_EQ(under10(field::RECRUIT).machineGun.damage, 50 * 1.1f);
  EXPECT_FLOAT_EQ(under10(field::FIELD_GUN).hp, 900 * 4);
  EXPECT_FLOAT_EQ(under10(field::FLAK).hp, 900 * 1.3f);  // by the skill for vehicles
}

TEST(UnitType, GetsItsRolesFromTheId) {
  UnitType type;
  struct Case {
    int id, row;
    Family family;
    Munition munition;
  };
  for (const auto& [id, row, family, munition] :
       std::vector<Case>{{10, 31, Family::artillery, Munition::shell},
                         {13, 32, Family::vehicle, Munition::flak},
                         {33, 33, Family::artillery, Munition::salvoRocket},
                         {68, 33, Family::artillery, Munition::barrageShell},
                         {85, 13, Family::vehicle, Munition::shell},
                         {30, 23, Family::infantry, Munition::mortarBomb},
                         {24, 22, Family::infantry, Munition::charge},
                         {111, 81, Family::vehicle, Munition::shell},
                         {78, 12, Family::vehicle, Munition::flame}}) {
    type.id = id;
    type.rowType = row;
    type.mount = UnitType::Mount::hull;
    giveRoles(type);
    EXPECT_EQ(type.family, family) << id;
    EXPECT_EQ(type.gun.munition, munition) << id;
  }
}

TEST(Rotor, TurnsTheShorterWay) {
  Rotor rotor;
  rotor.set(2);
  EXPECT_EQ(rotor.left(16), -2);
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

TEST(Damage, DependsOnSideAndDistance) {
  struct Case {
    float shot, hull, factor;
  };
  for (auto [shot, hull, factor] : std::vector<Case>{{0, 0, 0.5f},
                                                     {0, 22.5f, 0.5f},
                                                     {0, 45, 0.7f},
                                                     {337.5f, 45, 0.7f},
                                                     {0, 135, 0.7f},
                                                     {0, 157.5f, 1},
                                                     {270, 90, 1}}) {
    EXPECT_EQ(armourFactor(shot, hull), factor) << shot << " " << hull;
  }
  EXPECT_EQ(falloff(85, 85), 1);
  EXPECT_NEAR(falloff(100, 85), 0.9118f, 1e-3);
  EXPECT_EQ(falloff(1000, 85), 0);
}

// The damage that is left of a hit of 100.
TEST(Damage, IsReducedByProtection) {
  struct Case {
    const char* name;
    int kind;
    Attack attack;
    std::function<void(Unit&, World&)> prepare;
    float lost;
  };
  auto none = [](Unit&, World&) {};
  for (const auto& test : std::vector<Case>{
           {"plain", field::TANK, Attack::tank, none, 100},
           {"dug in", field::TANK, Attack::tank, [](Unit& unit, World&) { unit.dug = true; }, 50},
           {"trench", field::RECRUIT, Attack::tank, [](Unit& unit, World&) { unit.inTrench = true; }, 10},
           {"charge", field::TANK, Attack::charge, none, 100},
           {"flamethrower", FLAMETHROWER, Attack::tank, none, 0},
           {"flamethrower, shot at", FLAMETHROWER, Attack::smallArms, none, 100}}) {
    Field field;
    Unit& unit = field.add(test.kind, Side::own, {5, 5});
    test.prepare(unit, field.world);
    applyDamage(field.world, unit, {100, test.attack});
    EXPECT_FLOAT_EQ(unit.type->hp - unit.hp, test.lost) << test.name;
    EXPECT_EQ(unit.paralysedMs > 0, test.attack == Attack::charge) << test.name;
  }
}

TEST(Damage, DependsOnGadgetsCommandersAndThePeer) {
  auto setup = field::setup(field::openField(20, 20));
  setup.generals[1].gadgets = {GADGET_HALF_DAMAGE, GADGET_TOUGH_INFANTRY};
  setup.rules.peer = [] { return Peer::heard; };
  setup.generals[2].gadgets = setup.generals[1].gadgets;
  Field field(std::move(setup));
  Unit &tank = field.add(field::TANK, Side::own, {5, 5}),
       &enemy = field.add(field::TANK, Side::enemy, {15, 15});
  Unit& theirs = field.add(field::RECRUIT, Side::enemy, {16, 9});
  tank.damageFactor = 2;
  applyDamage(field.world, enemy, {100, Attack::tank, tank.id});
  // Halved by the gadget, doubled by the shooter's `damageFactor`.
  EXPECT_FLOAT_EQ(enemy.hp, enemy.type->hp - 100);
  applyDamage(field.world, tank, {100, Attack::charge, enemy.id});
  // The other device counts the damage, but the charge stops the tank.
  EXPECT_FLOAT_EQ(tank.hp, tank.type->hp);
  EXPECT_GT(tank.paralysedMs, 0);
  applyDamage(field.world, theirs, {100, Attack::tank, tank.id});
  EXPECT_FLOAT_EQ(theirs.hp, theirs.type->hp);
}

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
    field.battle.step(FRAME);
    EXPECT_LE(screenDistance(before, field.world.units.find(ids[0])->at), 1.01f);  // no jumps
    turned += screenDistance(before, field.world.units.find(ids[0])->at) == 0;
  }
  EXPECT_LT(turned, 60 * 42);  // it stands after the trip, and hardly before
  std::set<Cell> cells;
  for (UnitId id : ids) {
    const Unit& unit = *field.world.units.find(id);
    EXPECT_FALSE(unit.way);
    EXPECT_LE(screenDistance(unit.at, core::centre({40, 20})), 300);
    EXPECT_TRUE(cells.insert(unit.cell).second) << "two units stand on the same cell";
  }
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
  // A single tank doesn't stop beside the zone because others stand at its corner.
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
  EXPECT_GT(soldier.at.y, core::centre({10, 10}).y);  // moves at once
  field.run(30);
  EXPECT_EQ(soldier.cell, (Cell{10, 20}));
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

TEST(Fire, DestroysATankAndLeavesAWreck) {
  Field field;
  Unit &tank = field.add(field::SLOW_TANK, Side::own, {10, 10}),
       &enemy = field.add(field::TANK, Side::enemy, {20, 10});
  field.order(order::AttackUnit{{tank.id}, enemy.id});
  field.run(40);
  EXPECT_TRUE(tank.alive());
  EXPECT_FALSE(enemy.alive());
  ASSERT_EQ(field.world.units.remains().size(), 1u);
  field.order(order::Move{{tank.id}, enemy.cell});
  field.run(20);
  EXPECT_TRUE(field.world.units.remains().empty());  // the tank has removed the wreck
}

TEST(Fire, BeginsAfterTheTurnToATargetBehind) {
  Field field;
  Unit& tank = field.add(field::TANK, Side::enemy, {20, 20});
  Unit& tow = field.add(field::TOW, Side::own, {14, 20});
  tow.hp = 1e6;
  field.run(5);
  EXPECT_EQ(tow.hp, 1e6f);  // the tank can't see what is behind it
  field.battle.give({Side::enemy, Origin::bot, order::AttackUnit{{tank.id}, tow.id}});
  field.run(10);
  EXPECT_LT(tow.hp, 1e6f);
  EXPECT_EQ(tank.cell, (Cell{20, 20}));
}

TEST(Fire, IsReturnedAtAShooterBehind) {
  for (const int kind : {int(field::TANK), int(field::RECRUIT), int(field::FIELD_GUN)}) {
    Field field;
    Unit& unit = field.add(kind, Side::enemy, {20, 20});
    Unit& behind = field.add(field::RECRUIT, Side::own, {14, 20});
    unit.hp = behind.hp = 1e6;
    unit.deployed = kind == field::FIELD_GUN;
    field.run(10);
    EXPECT_LT(behind.hp, 1e6f) << kind;
  }
  Field field;
  const Unit &left = field.add(field::TOW, Side::own, {2, 20}),
             &right = field.add(field::TOW, Side::own, {38, 20}),
             &howitzer = field.add(field::HOWITZER, Side::own, {2, 24});
  Unit &tractor = field.add(field::TOW, Side::enemy, {20, 18}),
       &tank = field.add(field::TANK, Side::enemy, {20, 24}),
       &soldier = field.add(field::RECRUIT, Side::enemy, {20, 20});
  tractor.viewChanged = tank.viewChanged = false;  // as if they had looked around
  applyDamage(field.world, tractor, {10, Attack::other, left.id});
  EXPECT_FALSE(tractor.turnTo);  // it is unarmed, and would turn into a gun that it tows
  applyDamage(field.world, tank, {10, Attack::other, howitzer.id});
  EXPECT_FALSE(tank.turnTo);  // it can't see the howitzer

  // Between two shooters out of sight, the soldier turns to one after the other without twitching.
  int turns = 0;
  for (int frame = 0, facing = soldier.hull.facing(); frame < 60 * 8; ++frame) {
    if (frame % 10 == 0)
      applyDamage(field.world, soldier, {0, Attack::other, frame % 20 ? left.id : right.id});
    field.battle.step(FRAME);
    turns += std::exchange(facing, soldier.hull.facing()) != soldier.hull.facing();
  }
  EXPECT_GT(turns, 0);
  EXPECT_LT(turns, 6);
}

TEST(Fire, HasPriorityOverAnOrderedTurn) {
  Field field(field::setup(field::openField(30, 30)));
  const Unit& gun = field.add(field::FIELD_GUN, Side::own, {8, 15});
  Unit& tow = field.add(field::TOW, Side::enemy, {14, 15});
  tow.hp = 2000;
  field.run(3);
  ASSERT_EQ(gun.target, tow.id);
  field.order(order::Move{{gun.id}, {8, 2}});
  field.run(30);
  EXPECT_FALSE(tow.alive());
  EXPECT_EQ(gun.hull.facing(), 13);
}

TEST(Fire, HasPriorityOverATurnToAnotherShooter) {
  Field field;
  Unit& tank = field.add(field::TANK, Side::own, {20, 20});
  Unit& tow = field.add(field::TOW, Side::enemy, {25, 20});
  tow.hp = 1e6;
  field.run(1);
  ASSERT_EQ(tank.target, tow.id);
  tank.turnTo = 12;
  EXPECT_GT(field.heard<event::Shot>(3), 4);  // its machine gun points ahead
}

TEST(Fire, FromAHoleReachesAsFarAsTheGunTurns) {
  auto fixed = std::make_shared<UnitType>(field::unitType(GRENADIER, 14, 900, 90, 60, {{}, 300, 850, 4000}));
  fixed->mount = UnitType::Mount::hull;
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
    Unit &tank = put(kind, Side::enemy, {20, 20}), &behind = put(field::TOW, Side::own, {14, 20}),
         &ahead = put(field::TOW, Side::own, {28, 20});
    tank.dug = true;
    applyDamage(world, tank, {1, Attack::tank, behind.id});  // the tank can't see it
    field::run(battle, 8);
    EXPECT_LT((kind == field::TANK ? behind : ahead).hp, 1e6f);
  }
}

TEST(Fire, HitsUnitsThatShowBesideAHouse) {
  for (const int row : {17, 18, 19}) {
    auto rows = field::openField(40, 40);
    for (int y = 17; y < 20; ++y) rows[std::size_t(y - 1)][16] = '#';
    BattleSetup setup = field::setup(rows);
    setup.rules.enemyFog = false;
    Field field(std::move(setup));
    Unit &tank = field.add(field::TANK, Side::own, {12, row}),
         &other = field.add(field::TANK, Side::enemy, {19, row});
    field.run(2);
    EXPECT_EQ(bool(tank.target), row != 18) << row;
    EXPECT_EQ(bool(other.target), row != 18) << row;  // a unit that is fired at can fire back
  }
}

TEST(Fire, ComesFromAPlaceWithAFreeLine) {
  auto rows = field::openField(40, 40);
  for (int y = 12; y < 24; ++y) rows[std::size_t(y)][16] = '#';
  Field field(field::setup(rows));
  Unit &tank = field.add(field::TANK, Side::own, {14, 18}),
       &prey = field.add(FLAMETHROWER, Side::enemy, {20, 18});
  field.order(order::AttackUnit{{tank.id}, prey.id});
  field.run(40);
  EXPECT_FALSE(prey.alive());
}

// Vehicles see little to their sides, so a turn towards the target may hide it.
TEST(Fire, ContinuesAfterTheTargetWasOutOfSight) {
  auto gun = std::make_shared<UnitType>(field::unitType(field::TANK, 14, 900, 90, 60, {{}, 300, 850, 4000}));
  gun->mount = UnitType::Mount::hull;
  auto catalogue = std::make_shared<Catalogue>(*field::catalogue());
  catalogue->add(gun);
  for (int apart = 2; apart <= 20; apart += 2) {
    BattleSetup setup = field::setup(field::openField(44, 44));
    setup.catalogue = catalogue;
    setup.rules.winCondition = BattleRules::WinCondition::none;
    Battle battle(std::move(setup));
    Units& units = BattleInternals::of(battle).units;
    Unit& prey = units.spawn({.kind = field::TOW, .side = Side::enemy, .cell = {36, 20}});
    prey.hp = 1e6f;
    const Unit &one = units.spawn({.kind = field::TANK, .side = Side::own, .cell = {3, 20 - apart / 2}}),
               &other = units.spawn({.kind = field::TANK, .side = Side::own, .cell = {3, 20 + apart / 2}});
    battle.give({.what = order::AttackUnit{{one.id, other.id}, prey.id}});
    field::run(battle, 100);
    EXPECT_TRUE(one.target == prey.id && other.target == prey.id) << apart;
  }
}

TEST(Fire, ComesFromTheWholeSquad) {
  auto rows = field::openField(44, 44);
  for (int y = 18; y < 25; ++y) rows[std::size_t(y)][23] = '#';
  rows[30][30] = 'H';
  Field field(field::setup(rows, {}, {field::RECRUIT, 1}));
  Unit& tank = field.add(field::TANK, Side::enemy, {22, 21});
  Building& house = field.world.map.building(field.world.map.buildings()[0].id);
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
      for (Unit& unit : field.world.units) unit.hp = 1e6f;
      field.battle.step(FRAME);
      for (Unit* unit : squad)
        if (unit->target == target && unit->reload.gun > 0) fired.insert(unit);
    }
    EXPECT_EQ(fired.size(), squad.size());
    for (Unit* unit : squad) removeFromBattle(field.world, *unit);
  }
}

TEST(Fire, HitsTheHouseInsteadOfItsGarrison) {
  auto rows = field::openField(30, 30);
  rows[11][11] = 'H';
  Field field(field::setup(rows, {}, {field::RECRUIT, 1, 2}));
  const Building& house = field.world.map.buildings()[0];
  const Unit& man = *field.world.units.find(house.garrison[0]);
  field.add(GRENADIER, Side::own, {16, 12}).hp = 1e6;
  for (int frame = 0; frame < 600 && house.hp == house.type->hp; ++frame) field.battle.step(FRAME);
  EXPECT_LT(house.hp, house.type->hp);
  field.world.blasts.blast({.at = house.level->base[0], .damage = 100});
  EXPECT_EQ(man.hp, man.type->hp);
  field.world.blasts.blast({.at = man.cell, .damage = 100});  // in the entrance
  EXPECT_LT(man.hp, man.type->hp);
}

TEST(Fire, FromAHouseEndsWhenTheTargetIsOutOfSight) {
  auto rows = field::openField(30, 30);
  rows[14][14] = 'H';
  BattleSetup setup = field::setup(rows, {}, {field::RECRUIT, 1, 1});
  setup.rules.winCondition = BattleRules::WinCondition::none;
  setup.rules.houseSightCells = 4;
  Battle battle(std::move(setup));
  World& world = BattleInternals::of(battle);
  const Unit& man = *world.units.find(world.map.buildings()[0].garrison[0]);
  Unit& tow = world.units.spawn({.kind = field::TOW, .side = Side::enemy, .cell = {18, 15}});
  tow.hp = 1e6f;
  field::run(battle, 3);
  ASSERT_EQ(man.target, tow.id);
  moveTo(world, tow, core::centre({21, 15}));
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
  for (int frame = 0; frame < 600 && house.hp == house.type->hp; ++frame) field.battle.step(FRAME);
  EXPECT_NEAR(man.type->hp - man.hp, (house.type->hp - house.hp) / 100, 0.1f);
  field.order(order::Move{{tank.id}, {28, 12}});
  field.run(15);
  EXPECT_TRUE(below.alive());
  EXPECT_EQ(field.world.units.type(Side::own, COMMANDER).commands, 1);
}

TEST(Fire, PrefersOtherTargetsToTrains) {
  Field field(60);
  Unit& wagon = field.add(WAGON, Side::enemy, {20, 20});
  Unit& tank = field.add(field::TANK, Side::own, {20, 24});
  Unit& recruit = field.add(field::RECRUIT, Side::own, {21, 24});
  field.run(2);
  EXPECT_EQ(tank.target, wagon.id);
  EXPECT_FALSE(recruit.target);  // the rifle would do hardly any damage
  Unit& gun = field.add(field::FIELD_GUN, Side::own, {23, 22});
  gun.deployed = false;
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
  EXPECT_GT(grenadier.reload.gun, 0);
  field.run(5);
  EXPECT_LT(tank.hp, tank.type->hp);
  EXPECT_GT(tank.paralysedMs, 0);
}

TEST(Fire, ShootsDownPlanes) {
  Field field(80);
  field.add(field::FLAK, Side::own, {40, 40});
  field.add(field::FLAK, Side::own, {44, 40});
  Raid raid{.type = &field.world.units.type(Side::enemy, field::BOMBER), .targets = {{42, 42}}, .count = 2};
  field.world.air.call(raid);
  int down = 0, left = 0;
  for (int frame = 0; frame < 60 * 90; ++frame) {
    field.battle.step(FRAME);
    for (const auto& event : field.battle.events()) {
      if (auto gone = std::get_if<event::PlaneGone>(&event)) {
        (gone->shotDown ? down : left) += 1;
        EXPECT_EQ(gone->side, Side::enemy);
      }
    }
  }
  EXPECT_EQ(down + left, 2);
  EXPECT_GT(down, 0);
  EXPECT_TRUE(field.world.air.planes().empty());
}

TEST(Fire, OfALauncherContinuesUntilCeaseFire) {
  Field field(80);
  Unit& launcher = field.add(field::LAUNCHER, Side::own, {5, 40});
  field.order(order::AttackCell{{launcher.id}, {60, 40}});
  // Two salvos of five, because the time is a little longer than one reload.
  EXPECT_EQ(field.heard<event::Shot>(24), 10);
  field.order(order::CeaseFire{{launcher.id}});
  EXPECT_EQ(field.heard<event::Shot>(30), 0);
  field.order(order::AttackCell{{launcher.id}, {6, 40}});  // too near
  EXPECT_FALSE(launcher.barrage.on);
}

TEST(Fire, OfABatteryFollowsItsTarget) {
  struct Case {
    const char* what;
    int from;  // column; the enemy stands at 90. A launcher reaches 61 cells, but not the first 6
    bool isBesideTanks, isRefused, fires;
  };
  for (const Case& one : {Case{"in range", 40, false, false, true},
                          {"drives into range", 5, false, false, true},
                          {"too near", 86, false, true, false},
                          {"beside tanks", 40, true, false, false}}) {
    SCOPED_TRACE(one.what);
    Field field(field::setup(field::openField(100, 20)));
    Unit &launcher = field.add(field::LAUNCHER, Side::own, {one.from, 10}),
         &enemy = field.add(field::SHIP, Side::enemy, {90, 10});
    enemy.hp = 1e6f;
    std::vector<UnitId> squad{launcher.id};
    if (one.isBesideTanks) squad.push_back(field.add(field::TANK, Side::own, {40, 12}).id);
    field.order(order::AttackUnit{squad, enemy.id});
    EXPECT_EQ(field.heard<event::OrderRefused>(1), one.isRefused);
    EXPECT_EQ(field.heard<event::FiredAtCell>(60) > 0, one.fires);
    EXPECT_EQ(launcher.cell.x == one.from, one.from > 30);
    EXPECT_GT(enemy.cell.x - launcher.cell.x, one.fires ? 45 : 0);
    putAt(field.world, enemy, core::centre({90, 5}));
    field.run(30);
    EXPECT_EQ(launcher.barrage.on, one.fires);
    EXPECT_TRUE(!one.fires || launcher.barrage.cell == enemy.cell);
    killUnit(field.world, enemy);
    field.run(30);
    EXPECT_FALSE(launcher.barrage.on);
  }
}

TEST(Units, DigInForTenSecondsAndStay) {
  Field field;
  Unit& tank = field.add(field::TANK, Side::own, {10, 10});
  field.order(order::DigIn{{tank.id}, true});
  field.run(5);
  EXPECT_FALSE(tank.dug || tank.selectable() || tank.canShoot());
  tank.paralysedMs = 1000;  // doesn't delay the digging
  field.run(5.1);
  EXPECT_TRUE(tank.dug && tank.selectable() && tank.canShoot());
  field.order(order::Move{{tank.id}, {20, 10}});
  field.run(5);
  EXPECT_EQ(tank.cell, (Cell{10, 10}));
  field.order(order::DigIn{{tank.id}, false});
  field.order(order::Move{{tank.id}, {10, 20}});
  field.run(5);
  field.order(order::Move{{tank.id}, {14, 10}});
  field.run(4.9);
  EXPECT_EQ(tank.cell, (Cell{10, 10}));
  EXPECT_FALSE(tank.selectable());
  field.run(10);
  EXPECT_EQ(tank.cell, (Cell{14, 10})) << "the tank must follow the last order that it got in its hole";
}

TEST(Units, HitchAndReleaseGuns) {
  Field field;
  Unit &tow = field.add(field::TOW, Side::own, {5, 5}), &gun = field.add(field::FLAK, Side::own, {15, 5}),
       &late = field.add(field::TOW, Side::own, {26, 5});
  field.order(order::Hook{tow.id, gun.id});
  field.order(order::Hook{late.id, gun.id});
  field.run(15);
  ASSERT_EQ(gun.tow, tow.id);
  EXPECT_FALSE(late.load);
  field.order(order::Move{{tow.id}, {5, 25}});
  field.run(25);
  EXPECT_EQ(tow.cell, (Cell{5, 25}));
  EXPECT_LE(groundDistance(tow.at, gun.at), gun.towBar + 1);
  field.order(order::Unhook{{tow.id}});
  EXPECT_FALSE(gun.tow || tow.load);
  gun.hp = 0;
  field.run(0.1);
  EXPECT_TRUE(tow.alive());
}

TEST(Units, BoardAndLeaveShips) {
  auto rows = field::openField(30, 30);
  rows[9][9] = rows[19][9] = 'd';
  rows[9][11] = rows[10][11] = rows[19][11] = 'l';
  Field field(field::setup(rows));
  Unit& ship = field.add(field::SHIP, Side::own, {5, 10});
  std::vector<UnitId> men;
  for (int i = 0; i < 6; ++i) men.push_back(field.add(field::RECRUIT, Side::own, {14 + i, 10}).id);
  field.order(order::Board{men, ship.id});
  field.run(1);
  EXPECT_FALSE(field.world.units.find(men[0])->way);  // the ship isn't at its dock
  field.order(order::Dock{{ship.id}, {10, 10}});
  field.run(10);
  EXPECT_TRUE(ship.docked);
  Unit& target = field.add(field::RECRUIT, Side::enemy, {12, 14});
  field.order(order::AttackUnit{{ship.id}, target.id});
  EXPECT_TRUE(ship.docked);  // it fires from its dock
  target.hp = 0;
  field.order(order::Board{men, ship.id});
  field.run(30);
  EXPECT_EQ(ship.aboard.size(), 5u);
  field.order(order::Dock{{ship.id}, {10, 20}});
  field.run(20);
  EXPECT_TRUE(ship.aboard.empty());
  for (UnitId id : men) EXPECT_FALSE(field.world.units.find(id)->ship);
  field.order(order::Board{men, ship.id});
  field.run(30);
  ASSERT_FALSE(ship.aboard.empty());
  UnitId passenger = ship.aboard.front();
  ship.hp = 0;
  field.run(0.1);
  EXPECT_FALSE(field.world.units.alive(passenger));
}

// A tank can't take its hole along, even if the ship lies right beside it.
TEST(Units, LeaveTheirHolesBeforeTheyBoard) {
  auto rows = field::openField(30, 30);
  rows[9][9] = 'd', rows[9][11] = 'l';
  Field field(field::setup(rows));
  Unit &ship = field.add(field::SHIP, Side::own, {10, 10}),
       &tank = field.add(field::TANK, Side::own, {12, 10});
  field.order(order::Dock{{ship.id}, {10, 10}});
  field.order(order::DigIn{{tank.id}, true});
  field.run(11);
  ASSERT_TRUE(ship.docked && tank.dug);
  field.order(order::DigIn{{tank.id}, false});
  field.order(order::Board{{tank.id}, ship.id});
  field.run(5);
  EXPECT_FALSE(tank.ship);
  field.run(6);
  EXPECT_TRUE(tank.ship && !tank.dug);
}

TEST(Units, CannotBeHitAboardAShip) {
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
  field.battle.give({Side::enemy, Origin::script, order::AttackUnit{{tank.id}, man.id}});
  for (int i = 0; i < 60 && !man.ship; ++i) field.run(1);  // it crawls
  ASSERT_TRUE(man.ship);
  const float left = man.hp;
  EXPECT_LT(left, 1e5f);
  field.run(10);
  EXPECT_EQ(man.hp, left);
}

TEST(Units, StayInHousesAndTrenchesUntilTheNextOrder) {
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

TEST(Units, KeepTheirCover) {
  auto rows = field::openField(30, 30);
  rows[11][11] = 'H';
  rows[20][5] = '=';
  for (std::size_t i = 18; i < 30; ++i)
    for (std::size_t j = 18; j < 30; ++j) rows[i][j] = 'w';
  Field field(field::setup(rows));
  const Building& house = field.world.map.buildings()[0];

  // Soldiers can enter from every cell around the house. Another order to enter doesn't send them out.
  for (const Cell door : field.world.map.entrances(house)) {
    Unit& man = field.add(field::RECRUIT, Side::own, door);
    field.order(order::EnterBuilding{{man.id}, house.id});
    field.run(3);
    ASSERT_EQ(man.building, house.id) << door.x << "-" << door.y;
    field.order(order::EnterBuilding{{man.id}, house.id});
    EXPECT_EQ(man.building, house.id);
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
       &truck = field.add(field::TOW, Side::enemy, {9, 21});
  field.order(order::EnterTrench{{digger.id}, field.world.map.trenches()[0].id});
  field.run(2);
  ASSERT_TRUE(digger.inTrench);
  field.order(order::AttackUnit{{digger.id}, truck.id});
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

  // A gun leaves its hole when it is hitched.
  Unit &tow = field.add(field::TOW, Side::own, {20, 5}), &gun = field.add(field::FLAK, Side::own, {22, 5});
  gun.dug = true;
  hook(field.world, tow, gun);
  EXPECT_FALSE(gun.dug);
}

TEST(CollisionAvoidance, KeepsAttackersOfAColumnApart) {
  Field field;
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
    field.world.paths.add({.unit = tank, .to = {25, 20}, .mover = VEHICLE});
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

TEST(Movement, EndsBeyondABridge) {
  auto rows = field::openField(40, 24);
  for (int y = 0; y < 24; ++y)
    for (int x = 18; x < 20; ++x)
      if (y != 10 && y != 11) rows[std::size_t(y)][std::size_t(x)] = 'w';
  rows[12][20] = 'B';
  Field field(field::setup(rows));
  std::vector<UnitId> squad;
  for (int i = 0; i < 15; ++i)
    squad.push_back(field.add(field::TANK, Side::own, {4 + i % 5 * 3, 6 + i / 5 * 3}).id);
  field.order(order::Move{squad, {21, 11}});
  field.run(60);
  for (const UnitId id : squad) EXPECT_GT(field.world.units.find(id)->cell.x, 20);
}

TEST(Units, RefuseImpossibleOrders) {
  auto rows = field::openField(60, 20);
  for (auto& row : rows) row[40] = 'w';
  rows[11][11] = 'H';
  Field field(field::setup(rows));
  Unit &far = field.add(field::RECRUIT, Side::enemy, {50, 5}),
       &tank = field.add(field::TANK, Side::own, {5, 5}),
       &man = field.add(field::RECRUIT, Side::own, {14, 12}),
       &howitzer = field.add(field::HOWITZER, Side::own, {5, 15}),
       &flak = field.add(field::FLAK, Side::own, {20, 15}), &tow = field.add(field::TOW, Side::own, {22, 15});
  far.hp = 1e6f;
  field.order(order::EnterBuilding{{man.id}, field.world.map.buildings()[0].id});
  field.order(order::DigIn{{tank.id}, true});
  field.order(order::Hook{tow.id, flak.id});
  field.run(12);
  ASSERT_TRUE(man.building && tank.dug && flak.tow);

  field.order(order::DigIn{{flak.id}, true});
  for (const auto& [who, refused] : {std::pair{tank.id, 2}, {man.id, 1}, {howitzer.id, 1}}) {
    if (who != man.id) field.order(order::Move{{who}, {30, 10}});
    field.order(order::AttackUnit{{who}, far.id});
    EXPECT_EQ(field.heard<event::OrderRefused>(0.1), refused);
  }
  EXPECT_TRUE(howitzer.barrage.on);  // it fires from its place
  field.order(order::Move{{man.id}, {50, 10}});
  EXPECT_EQ(field.heard<event::NoWay>(1), 1);
  EXPECT_TRUE(man.building);
  EXPECT_EQ(flak.diggingMs, 0);

  field.order(order::Move{{man.id}, {30, 10}});
  field.run(5);
  EXPECT_FALSE(man.building);
  field.order(order::Crouch{{man.id}, true});
  takeCover(man);
  field.run(8);
  EXPECT_TRUE(man.lying);  // until the next order
}

TEST(LineUp, GivesUnitsRoomAndTurnsThemToTheEnemy) {
  auto rows = field::openField(40, 40);
  for (int y = 30; y < 38; ++y)
    for (int x = 2; x < 12; ++x) rows[std::size_t(y)][std::size_t(x)] = 's';
  auto setup = field::setup(rows, {{field::TANK, 2, {35, 34}}});
  for (int i = 0; i < 5; ++i) setup.army.push_back({field::RECRUIT, 1, {4, 34}});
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

TEST(Movement, LeadsUnitsOffADestroyedBridge) {
  auto rows = field::openField(24, 24);
  for (int y = 0; y < 24; ++y)
    if (y != 9 && y != 10) rows[std::size_t(y)][9] = rows[std::size_t(y)][10] = 'w';
  rows[11][11] = 'B';
  Field field(field::setup(rows));
  const Building& bridge = field.world.map.buildings()[0];
  Unit &tank = field.add(field::TANK, Side::own, {10, 10}),
       &late = field.add(field::TANK, Side::own, {5, 10});
  hitBuilding(field.world, bridge.id, bridge.hp + 1);
  field.order(order::Move{{tank.id}, {16, 10}});
  field.order(order::Move{{late.id}, {16, 12}});
  field.run(20);
  EXPECT_EQ(tank.cell, (Cell{16, 10}));
  EXPECT_EQ(late.cell, (Cell{5, 10}));
}

TEST(Units, LeaveTheirCarrierWhichReturnsHome) {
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

TEST(Units, AreHelpedByCommandersAndHealers) {
  Field field;
  Unit &chief = field.add(COMMANDER, Side::own, {10, 10}),
       &near = field.add(field::TANK, Side::own, {14, 10});
  Unit &far = field.add(field::TANK, Side::own, {30, 10}), &mender = field.add(MENDER, Side::own, {14, 14});
  near.hp = far.hp = 100;
  field.run(1.1);
  EXPECT_EQ(near.damageFactor, 1.5f);
  EXPECT_EQ(far.damageFactor, 1);
  EXPECT_EQ(near.hp, 1100);
  EXPECT_EQ(far.hp, 100);
  EXPECT_EQ(mender.damageFactor, 1.5f);
  chief.hp = 0;
  field.run(1.1);
  EXPECT_EQ(near.damageFactor, 1);
}

TEST(Trains, KeepTogetherUntilACarIsLost) {
  Field field(60);
  Train train{.cars = {{ENGINE}, {WAGON}, {WAGON}},
              .from = {10, 30},
              .to = {50, 30},
              .eventKind = core::EventKind::come};
  Unit& engine = *field.world.units.find(field.world.trains.send(train));
  Unit& first = *field.world.units.find(engine.load);
  Unit& second = *field.world.units.find(first.load);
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

  train.eventKind = core::EventKind::comeAndLeave;  // the whole train drives through and leaves the map
  field.world.trains.send(train);
  EXPECT_EQ(field.world.units.count(Side::enemy), 5);
  field.run(30);
  EXPECT_EQ(field.world.units.count(Side::enemy), 2);
  EXPECT_EQ(field.world.units.remains().size(), 1u);
}

TEST(AirSupport, DropsParatroopersWhoObeyThePlayer) {
  Field field(80);
  field.world.air.offer({4, field::TRANSPORT, 1});
  field.order(order::AirSupport{4, {40, 40}});
  EXPECT_TRUE(field.world.air.wings().empty());
  field.run(40);
  EXPECT_EQ(field.world.units.count(Side::own), 5);
  std::set<Cell> cells;
  for (const Unit& man : std::as_const(field.world.units)) {
    EXPECT_TRUE(man.selectable());
    EXPECT_EQ(man.group, 4);
    EXPECT_TRUE(cells.insert(man.cell).second);
  }
}

TEST(AirSupport, SendsFightersAgainstBombers) {
  Field field(80);
  field.world.air.patrol(field.world.units.type(Side::own, FIGHTER), Side::own, 7);
  field.run(1);
  field.world.air.call({.type = &field.world.units.type(Side::enemy, field::BOMBER), .targets = {{40, 40}}});
  int down = 0;
  for (int frame = 0; frame < 60 * 60; ++frame) {
    field.battle.step(FRAME);
    for (const auto& event : field.battle.events()) {
      auto gone = std::get_if<event::PlaneGone>(&event);
      down += gone && gone->shotDown && gone->side == Side::enemy;
    }
  }
  EXPECT_EQ(down, 1);
  EXPECT_EQ(field.battle.referee().tally().killCount, 1);
}

TEST(AirSupport, EndsScoutFlightsOnTime) {
  Field field(80);
  field.world.air.patrol(field.world.units.type(Side::own, SCOUT_PLANE), Side::own, 7);
  field.run(200);
  EXPECT_EQ(field.world.air.planes().size(), 1u);
  field.run(200);
  EXPECT_TRUE(field.world.air.planes().empty());
}

TEST(Mines, HurtOnlyTheOtherSide) {
  Field field;
  Unit& miner = field.add(field::MINER, Side::own, {10, 10});
  field.order(order::LayMine{{miner.id}});
  field.run(3.1);
  ASSERT_EQ(field.world.mines.all().size(), 1u);
  Cell cell = field.world.mines.all()[0].cell;
  field.run(3);
  EXPECT_EQ(field.world.mines.all().size(), 1u);  // units of its own side don't set it off
  Unit& enemy = field.add(field::TANK, Side::enemy, cell);
  field.run(1.2);
  EXPECT_TRUE(field.world.mines.all().empty());
  EXPECT_LT(enemy.hp, enemy.type->hp);
  EXPECT_EQ(miner.hp, miner.type->hp);
}

TEST(Units, FightTheSameBattleWithTheSameOrders) {
  auto fight = [] {
    Field field(60);
    std::vector<UnitId> own;
    for (int i = 0; i < 30; ++i) {
      int kind = i % 3 ? field::RECRUIT : field::TANK;
      own.push_back(field.add(kind, Side::own, {5 + i % 6 * 2, 5 + i / 6 * 3}).id);
      field.add(kind, Side::enemy, {40 + i % 6 * 2, 40 + i / 6 * 3});
    }
    field.order(order::Move{own, {42, 42}});
    field.run(300);
    EXPECT_LT(field.world.units.count(Side::own) + field.world.units.count(Side::enemy), 60);
    return field.battle.hash();
  };
  EXPECT_EQ(fight(), fight());
}
