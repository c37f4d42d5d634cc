#include <gtest/gtest.h>

#include "battle/damage.h"
#include "tests/battle/open_field.h"

using namespace battle;
using field::Field, field::FLAMETHROWER;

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
  EXPECT_EQ(damageThroughArmour(100, 120, 1), 0);
  EXPECT_EQ(damageThroughArmour(100, 120, 0.7f), 130);
}

// `lost`: the hit points that the unit loses by a hit with damage 100.
TEST(Damage, IsReducedByProtection) {
  struct Case {
    const char* name;
    int kind;
    Attack attack;
    std::function<void(Unit&, World&)> prepare;
    float lost;
    Impact impact = Impact::full;
  };
  auto none = [](Unit&, World&) {};
  for (const auto& test : std::vector<Case>{
           {"plain", field::TANK, Attack::other, none, 100},
           {"dug in", field::TANK, Attack::other, [](Unit& unit, World&) { unit.dug = true; }, 50},
           {"trench", field::RECRUIT, Attack::other, [](Unit& unit, World&) { unit.inTrench = true; }, 10},
           {"lying", field::RECRUIT, Attack::other, [](Unit& unit, World&) { unit.lying = true; }, 20,
            Impact::splinters},
           {"shield", field::FIELD_GUN, Attack::other, none, 50, Impact::shell},
           {"charge", field::TANK, Attack::charge, none, 100},
           {"flamethrower", FLAMETHROWER, Attack::other, none, 0},
           {"flamethrower, shot at", FLAMETHROWER, Attack::antiPersonnel, none, 100}}) {
    Field field;
    Unit& unit = field.add(test.kind, Side::own, {5, 5});
    test.prepare(unit, field.world);
    applyDamage(field.world, unit, {.damage = 100, .attack = test.attack, .impact = test.impact});
    EXPECT_FLOAT_EQ(unit.type->hp - unit.hp, test.lost) << test.name;
    EXPECT_EQ(unit.paralysedMs > 0, test.attack == Attack::charge) << test.name;
  }
}

TEST(Damage, DependsOnGadgetsCommandersAndThePeer) {
  auto setup = field::setup(field::openField(20, 20));
  setup.generals[1].gadgets = {GADGET_HALF_DAMAGE, GADGET_TOUGH_INFANTRY};
  setup.online.hasPeer = true;
  setup.generals[2].gadgets = setup.generals[1].gadgets;
  Field field(std::move(setup));
  Unit &tank = field.add(field::TANK, Side::own, {5, 5}),
       &enemy = field.add(field::TANK, Side::enemy, {15, 15});
  Unit& theirs = field.add(field::RECRUIT, Side::enemy, {16, 9});
  tank.damageFactor = 2;
  applyDamage(field.world, enemy, {100, Attack::other, tank.id});
  // Halved by the gadget, doubled by the shooter's `damageFactor`.
  EXPECT_FLOAT_EQ(enemy.hp, enemy.type->hp - 100);
  applyDamage(field.world, tank, {100, Attack::charge, enemy.id});
  // On this device, the charge stops the tank, but does no damage: the other device counts the damage.
  EXPECT_FLOAT_EQ(tank.hp, tank.type->hp);
  EXPECT_GT(tank.paralysedMs, 0);
  applyDamage(field.world, theirs, {100, Attack::other, tank.id});
  EXPECT_FLOAT_EQ(theirs.hp, theirs.type->hp);
}
