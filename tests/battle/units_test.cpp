#include <gtest/gtest.h>

#include "battle/damage.h"
#include "battle/map.h"
#include "battle/posture.h"
#include "tests/battle/open_field.h"
#include "tests/battle/pair.h"

using namespace battle;
using field::Field, field::CARRIER, field::COMMANDER, field::MENDER;

TEST(Units, RefuseImpossibleOrders) {
  auto rows = field::openField(60, 20);
  for (auto& row : rows) row[40] = 'w';
  rows[11][11] = 'H';
  Field field(field::setup(rows));
  Unit &far = field.add(field::RECRUIT, Side::enemy, {50, 5}),
       &tank = field.add(field::TANK, Side::own, {5, 5}),
       &man = field.add(field::RECRUIT, Side::own, {14, 12}),
       &howitzer = field.add(field::HOWITZER, Side::own, {5, 15}),
       &flak = field.add(field::FLAK, Side::own, {20, 15}),
       &tractor = field.add(field::TRACTOR, Side::own, {22, 15});
  far.hp = 1e6f;
  field.order(order::EnterBuilding{{man.id}, field.world.map.buildings()[0].id});
  field.order(order::Dig{{tank.id}, true});
  field.order(order::Hook{tractor.id, flak.id});
  field.run(12);
  ASSERT_TRUE(man.building && tank.dug && flak.pulledBy);

  EXPECT_FALSE(field.order(order::Dig{{flak.id}, true}));
  for (const UnitId id : {tank.id, howitzer.id}) EXPECT_FALSE(field.order(order::Move{{id}, {30, 10}}));
  for (const UnitId id : {tank.id, man.id, howitzer.id})
    EXPECT_EQ(field.order(order::AttackUnit{{id}, far.id}), id == howitzer.id);
  EXPECT_TRUE(howitzer.barrage.on);  // only the order to move was refused
  field.order(order::Move{{man.id}, {50, 10}});
  EXPECT_EQ(field.heard<event::NoPath>(1), 1);
  EXPECT_TRUE(man.building);
  EXPECT_EQ(flak.diggingMs, 0);

  field.order(order::Move{{man.id}, {30, 10}});
  field.run(5);
  EXPECT_FALSE(man.building);
  field.order(order::SetLying{{man.id}, true});
  takeCover(man);
  field.run(8);
  EXPECT_TRUE(man.lying);  // without the order to lie down, the soldier would stand up after 5 s

  field.order(order::Move{{tractor.id}, {30, 15}});
  field.run(0.1);
  EXPECT_FALSE(field.order(order::EnterBuilding{{tractor.id}, field.world.map.buildings()[0].id}));
  EXPECT_TRUE(tractor.path);  // a vehicle that can't enter the house drives on
}

// Otherwise the carrier and the anti-aircraft gun would drive on to the enemy alone.
TEST(Units, StayWithThoseWhoDigInOrSetUpTheirGunsOnTheMarch) {
  Field field;
  Unit &tank = field.add(field::TANK, Side::own, {5, 5}), &carrier = field.add(CARRIER, Side::own, {8, 5}),
       &gun = field.add(field::FIELD_GUN, Side::own, {5, 15}),
       &flak = field.add(field::FLAK, Side::own, {8, 15}),
       &launcher = field.add(field::LAUNCHER, Side::own, {5, 25}),
       &partner = field.add(field::FIELD_GUN, Side::own, {8, 25});
  field.order(order::SetDeployed{{gun.id, flak.id, partner.id}, false});
  for (const auto& squad : {std::vector{tank.id, carrier.id}, {gun.id, flak.id}, {launcher.id, partner.id}})
    field.order(order::Move{squad, {35, 10}});
  field.run(2);
  ASSERT_TRUE(carrier.path && flak.path && partner.path);
  EXPECT_TRUE(field.order(order::Dig{{tank.id, carrier.id}, true}));
  EXPECT_TRUE(field.order(order::SetDeployed{{gun.id, flak.id}, true}));
  EXPECT_TRUE(field.order(order::AttackCell{{launcher.id, partner.id}, {30, 25}}));
  EXPECT_FALSE(carrier.path || flak.path || partner.path);

  field.order(order::Move{{flak.id}, {35, 10}});
  field.run(2);
  field.order(order::SetDeployed{{gun.id, flak.id}, true});
  EXPECT_TRUE(flak.path) << "it has an order of its own, and the gun stands still";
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

// The general of each partner works only for their own army and planes.
TEST(Units, UseTheGeneralOfTheirOwnPlayer) {
  auto setup = field::huntSetup(true, {field::RECRUIT});
  General& partners = setup.generals[std::size_t(PARTNER)];
  partners.gadgets = {GADGET_HALF_DAMAGE};
  partners.skillPoints.fill(10);
  Battle battle(setup);
  for (const int number : {1, 2}) {
    Unit& unit = *BattleInternals::of(battle).units.byNumber(number);
    applyDamage(BattleInternals::of(battle), unit, {.damage = 10});
    EXPECT_EQ(unit.type->hp - unit.hp, number == 1 ? 10 : 5);
  }
  battle.applyReport(report::Raid{field::BOMBER, Side::own, {20, 20}});
  ASSERT_EQ(battle.air().planes().size(), 1);
  EXPECT_GT(battle.air().planes()[0].hp, battle.setup().catalogue->unit(field::BOMBER)->hp);
}
