#include <gtest/gtest.h>

#include "battle/blast.h"
#include "tests/battle/pair.h"

using namespace battle;

// While the partners are connected, damage by their own side counts only on the device of the player whose unit
// was hit. Damage by the enemy counts on both devices.
TEST(Blasts, CountTheDamageBetweenPartnersOnce) {
  Battle battle(field::huntSetup(true, {field::TANK}));
  World& world = BattleInternals::of(battle);
  const struct {
    int number;
    Side by;
    Connection line;
    bool hurts;
  } cases[] = {{1, Side::own, Connection::connected, true},
               {2, Side::own, Connection::connected, false},
               {2, Side::enemy, Connection::connected, true},
               {2, Side::own, Connection::silent, true}};
  for (const auto& test : cases) {
    battle.setConnection(test.line);
    Unit& unit = *world.units.byNumber(test.number);
    const float before = unit.hp;
    unit.paralysedMs = 0;
    world.blasts.blast(
        {.at = unit.cell, .damage = 500, .attack = Attack::charge, .by = unit.id, .side = test.by});
    EXPECT_EQ(unit.hp < before, test.hurts) << "case " << &test - cases;
    EXPECT_GT(unit.paralysedMs, 0) << "case " << &test - cases;  // the charge stops it in any case
  }
}

TEST(Blasts, ByTheOpponentStopUnitsWithoutDamage) {
  auto setup = field::zonesSetup(true, {field::TANK});
  Battle battle(setup);
  World& world = BattleInternals::of(battle);
  Unit& tank = *world.units.byNumber(1);
  const float before = tank.hp;
  world.blasts.blast({.at = tank.cell, .damage = 500, .attack = Attack::charge, .side = Side::enemy});
  EXPECT_EQ(tank.hp, before);
  EXPECT_GT(tank.paralysedMs, 0);

  // The opponent's device counts the damage. Here, the unit only turns to the shooter, so that it sees the
  // shooter.
  tank.paralysedMs = 0;
  tank.viewChanged = false;
  const Unit& thrower = *world.units.byNumber(2);
  world.blasts.blast({.at = tank.cell, .damage = 500, .by = thrower.id, .side = Side::enemy});
  EXPECT_EQ(tank.hp, before);
  EXPECT_EQ(tank.turnTo, tank.facingTo(thrower.at));
}

// Both devices see the same shells fall. So the player under fire has to see what they do to houses and fences.
TEST(Blasts, ByTheOpponentDamageAHouseButDontDestroyIt) {
  Battle battle(field::onlineSetup(field::level({"......", "...f..", "...H..", "......"})));
  World& world = BattleInternals::of(battle);
  const Building& house = world.map.buildings().front();
  const auto hit = [&](Side by) {
    world.blasts.blast({.at = house.level->corner, .damage = 250, .side = by});
  };
  hit(Side::enemy);
  EXPECT_EQ(house.hp, house.type->hp - 250);
  EXPECT_TRUE(world.map.fenceBroken(0));
  hit(Side::enemy);
  EXPECT_EQ(house.hp, 1);
  EXPECT_FALSE(house.isDestroyed);
  hit(Side::own);
  EXPECT_TRUE(house.isDestroyed);
}
