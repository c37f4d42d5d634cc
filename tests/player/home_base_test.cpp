/*
 * Checks how homeBase derives limits, prices and lookups from a player's rows. Each test starts
 * with a fresh TestPlayer, puts rows straight into the buildings and barrels tables or units into
 * the army, and compares the computed answers with fixed numbers. Later steps build on rows added
 * earlier in the same test, so the order of the lines matters.
 */
#include <gtest/gtest.h>

#include "player/army.h"
#include "player/home_base.h"
#include "tests/player/test_player.h"

namespace player {
namespace {

TEST(HomeBase, ComputesTheHeadquartersLimits) {
  TestPlayer player;
  // Without a headquarters the raw limit is -1, but extensionsLeft must answer 0 and not pass the
  // negative number on.
  EXPECT_EQ(player->homeBase.limits().extensions, -1);
  EXPECT_EQ(player->homeBase.extensionsLeft(), 0);
  player->homeBase.buildings.addAll({{.dict_building_id = 1, .level = 1},
                                     {.dict_building_id = 1, .level = 9},
                                     {.dict_building_id = 2, .level = 5}});
  const player::HomeBase::Limits limits = player->homeBase.limits();
  EXPECT_EQ(limits.copies, 5);
  EXPECT_EQ(limits.upgradesAtOnce, 3);
  EXPECT_EQ(limits.buildingLevel, 5);
  EXPECT_EQ(limits.extensions, 3);
  // The result is a row id, not a dictionary id: the second row holds the headquarters of level 9,
  // which beats the one of level 1.
  EXPECT_EQ(player->homeBase.bestHeadquarters()->id, 2);
}

// The limits of both headquarters are added: 1 + 1 now, 2 + 1 after an upgrade.
TEST(HomeBase, FindsTheLevelThatRaisesALimit) {
  TestPlayer player;
  player->homeBase.buildings.addAll(
      {{.dict_building_id = 1, .level = 1}, {.dict_building_id = 1, .level = 1}});
  const auto level = [&](int upgrades) {
    return player->homeBase.hqLevelFor(&player::HomeBase::Limits::upgradesAtOnce, upgrades);
  };
  EXPECT_EQ(level(3), 2);
  EXPECT_EQ(level(4), 0);
}

TEST(HomeBase, ComputesLimitsOfMoneyAndWarehouses) {
  TestPlayer player;
  EXPECT_EQ(player->homeBase.treasuryLimit(), 0);
  player->homeBase.buildings.addAll(
      {{.dict_building_id = 6, .level = 1}, {.dict_building_id = 6, .level = 5}});
  // The limit was 0 without buildings, so the whole 800 comes from the two rows just added.
  EXPECT_EQ(player->homeBase.treasuryLimit(), 100 + 300 + 400);

  player->homeBase.buildings.addAll(
      {{.dict_building_id = 1, .level = 25}, {.dict_building_id = 33, .level = 2}});
  player->army.addUnits(1, 30);
  const player::HomeBase::WarehouseSpace limit = player->homeBase.warehouseSpace();
  EXPECT_EQ(limit.total, 70);
  // The 30 units take 30 of the 70 places.
  EXPECT_EQ(limit.free, 40);
  EXPECT_EQ(limit.maxLevel, 1);
  EXPECT_EQ(limit.maxNumber, 3);
}

TEST(HomeBase, ComputesPricesAndDurations) {
  TestPlayer player;
  const std::pair<int, Currency> currencies[] = {
      {1, Currency::badges},    {6, Currency::steel},   {28, Currency::steel},  {20, Currency::badges},
      {33, Currency::soldiers}, {36, Currency::badges}, {2, Currency::balance}, {14, Currency::balance}};
  for (const auto& [id, currency] : currencies)
    EXPECT_EQ(player->homeBase.priceOf(id), (Price{10 * id, currency})) << id;
  // An id without a dictionary row costs 0 and must not fail.
  EXPECT_EQ(player->homeBase.priceOf(99).amount, 0);

  // The doubles are compared exactly. Their last digits are rounding residue, so even a reordered
  // but mathematically equal calculation can fail here.
  EXPECT_EQ(HomeBase::levelBonus(30).percent, 48.000000000000014);
  EXPECT_EQ(HomeBase::levelBonus(1121).percent, 67.00100000000029);
  EXPECT_EQ(HomeBase::levelBonus(10).percentNext, 1);
  EXPECT_EQ(HomeBase::productionTime(157, 120), 99);
  EXPECT_EQ(HomeBase::productionTime(60, 11), 43);
  // A first argument of 0 still gives 1, never 0.
  EXPECT_EQ(HomeBase::productionTime(0, 1), 1);
}

TEST(HomeBase, FindsBuildingsRoadsAndBarrels) {
  TestPlayer player;
  const int rig = player->homeBase.buildings.add({.dict_building_id = 6}),
            store = player->homeBase.buildings.add({.dict_building_id = 33});
  // The barrel of building 9 must stay out of the sum: 30 + 12 = 42.
  player->homeBase.barrels.addAll({{.building_id = rig, .value = 30}, {.building_id = 9, .value = 4}});
  player->homeBase.barrels.add({.building_id = rig, .barrel_number = 2, .value = 12});
  EXPECT_EQ(player->homeBase.barrelsOf(rig).size(), 2u);
  EXPECT_EQ(player->homeBase.barrelsOf(rig).total_value, 42);
  ASSERT_EQ(player->homeBase.warehouses().size(), 1u);
  EXPECT_EQ(player->homeBase.warehouses()[0]->id, store);
  player->army.addUnits(1, 3);
  // Queued units must not appear among the ready ones, so 3 remain of 5.
  player->army.addUnits(2, 2, Unit::queued);
  EXPECT_EQ(player->army.getAllUnits(Unit::ready).size(), 3u);
  EXPECT_EQ(player->army.addUnits(1, 0), 0);
}

}
}
