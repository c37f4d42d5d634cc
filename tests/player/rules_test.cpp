/*
 * Tests the rules that turn a player's rows and settings into prices, limits, progress, offers and
 * prizes. Most tests use a TestPlayer, often with a callback that replaces dictionary tables by
 * short lists, whose rows are addressed by position, starting with 1. They move player.time by
 * hand, call the parts of the player and read the tables back. Expectations use the start amounts
 * and the rows added before, so the statements of a test depend on their order. The last test
 * opens the real database instead.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "core/units.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/lessons.h"
#include "player/offers.h"
#include "player/quests.h"
#include "player/records.h"
#include "player/task_kind.h"
#include "player/wallet.h"
#include "test_player.h"

namespace player {
namespace {

constexpr Time DAY = 86'400;

// A new test player has 150 coins and 120 steel. The amounts below are chosen around these limits.
TEST(Wallet, PaysAndCreditsAllOrNothing) {
  TestPlayer player;
  EXPECT_FALSE(player->wallet.settle({{151, Currency::balance}, {}}));
  // A negative price must be refused, because subtracting it would give the player coins.
  EXPECT_FALSE(player->wallet.settle({{-5, Currency::balance}, {}}));
  EXPECT_EQ(player->wallet.missing({151, Currency::balance}), 1);
  EXPECT_TRUE(player->wallet.settle({{150, Currency::balance}, {}}));
  EXPECT_EQ(player->wallet.amount(Currency::balance), 0);

  // Goods are written as kind, number, id. Unit 99 doesn't exist, so the 10 steel in front of it
  // must not be credited either.
  EXPECT_FALSE(player->wallet.settle({{}, {{Goods::steel, 10}, {Goods::unit, 5, 99}}}));
  EXPECT_EQ(player->wallet.amount(Currency::steel), 120);

  // One deal with goods of seven kinds. The number means pieces for most of them, but for the
  // general it is the hours of service.
  EXPECT_TRUE(player->wallet.settle({{},
                                     {{Goods::steel, 10},
                                      {Goods::unit, 5, 2},
                                      {Goods::gadget, 3, 1},
                                      {Goods::general, 24, 14},
                                      {Goods::buildingParts, 13, 6},
                                      {Goods::research, 1, 2},
                                      {Goods::missionPack, 1, 2}}}));
  EXPECT_EQ(player->wallet.amount(Currency::steel), 130);
  EXPECT_EQ(player->army.units.size(), 5);
  // Units from a deal are ready at once, just as the research below is already done. Neither goes
  // through a queue.
  EXPECT_EQ(player->army.units.newest().status, Unit::ready);
  EXPECT_EQ(player->generals.gadgets.newest().count, 3);
  EXPECT_EQ(player->generals.generals.newest().dict_general_id, 14);
  // Six parts make one building: 13 parts are two complete buildings and one part left over.
  EXPECT_EQ(player->homeBase.getPrebuilded(6).count, 2);
  EXPECT_EQ(player->homeBase.getPrebuilded(6).parts, 1);
  EXPECT_EQ(player->army.researches.newest().status, Research::done);
  EXPECT_EQ(player->getSetting("mission_pack2"), 1);

  // The two complete buildings are used up here. The single remaining part isn't enough for a
  // third.
  EXPECT_TRUE(player->homeBase.removePrebuilded(6) && player->homeBase.removePrebuilded(6));
  EXPECT_FALSE(player->homeBase.removePrebuilded(6));  // never below 0
}

TEST(Wallet, UndoesADealThatFails) {
  TestPlayer player;
  Wallet& wallet = player->wallet;
  // The amounts are kept, so that the failed deals can be shown to change nothing.
  const std::int64_t coins = wallet.amount(Currency::balance), steel = wallet.amount(Currency::steel);
  const Deal deal{{50, Currency::balance}, {{Goods::steel, 7}, {Goods::unit, 2, 1}}};
  EXPECT_FALSE(wallet.settle(deal, [] { return false; }))
      << "a deal must fail if the action that belongs to it fails";
  // The receipt names the shortage: a price of 9 coins more than the player owns gives 9.
  EXPECT_EQ(wallet.settle({{int(coins) + 9, Currency::balance}, {}}).missing, 9);
  // Goods that don't exist are reported as gone, which lets a caller tell this case from a lack of
  // money.
  EXPECT_EQ(wallet.settle({{}, {{Goods::unit, 1, 999}}}).why, Receipt::gone);
  EXPECT_EQ(wallet.amount(Currency::balance), coins);
  EXPECT_EQ(wallet.amount(Currency::steel), steel);

  const Receipt receipt = wallet.settle(deal);
  EXPECT_TRUE(receipt);
  EXPECT_EQ(receipt.got, deal.goods);
  EXPECT_EQ(wallet.amount(Currency::balance), coins - 50);
  EXPECT_EQ(wallet.amount(Currency::steel), steel + 7);
  // Two units, not four: the deal whose action failed left none behind.
  EXPECT_EQ(player->army.units.size(), 2);
}

TEST(Wallet, GivesGoodsToAPlayerInDebt) {
  TestPlayer player;
  Wallet& wallet = player->wallet;
  const int coins = int(wallet.amount(Currency::balance));
  // Goods with a negative number take something away. The balance goes from coins to -30, below
  // what a price could ever do.
  EXPECT_TRUE(wallet.settle({{}, {{Goods::balance, -coins - 30}}}))
      << "the operator must be able to take back more coins than the player has";
  // An empty price must pass although the balance is negative. Otherwise a player in debt could
  // receive nothing, not even the coins that reduce the debt.
  EXPECT_TRUE(wallet.settle({{}, {{Goods::balance, 10}, {Goods::steel, 5}}}));
  EXPECT_EQ(wallet.amount(Currency::balance), -20);
  // The debt counts as missing too: 5 - (-20) = 25.
  EXPECT_EQ(wallet.missing({5, Currency::balance}), 25);
}

TEST(Wallet, DrawsFromPrizeTables) {
  using core::PrizeItem;
  TestPlayer player;
  // Five entries become three goods, because the unknown unit and the remote entry are dropped.
  // The extra horns are added at the end, which makes four.
  const core::Prizes prizes = {{.kind = PrizeItem::badge, .num = 7},
                               {.kind = PrizeItem::gadget, .num = 2, .type = 3},
                               {.kind = PrizeItem::unit, .num = 1, .type = 99},  // there is no such row
                               {.kind = PrizeItem::rare_tank, .num = 3, .rare = {6}},
                               {.kind = PrizeItem::remote}};
  const GoodsList goods = player->wallet.draw(prizes, {{Goods::horns, 4}});
  ASSERT_EQ(goods.size(), 4u);
  EXPECT_EQ(goods[0], (Goods{Goods::badges, 7}));
  // A prize table names a gadget's type, while goods need its id. Type 3 leads to gadget 2 here,
  // and the first 2 is the number of pieces.
  EXPECT_EQ(goods[1], (Goods{Goods::gadget, 2, 2}));
  // Only the kind is compared. The rare tank arrives as an ordinary unit, so nothing downstream
  // needs a separate kind for it.
  EXPECT_EQ(goods[2].kind, Goods::unit);
  EXPECT_EQ(goods[3], (Goods{Goods::horns, 4}));
}

TEST(Wallet, ListsTheGoodsOfAProduct) {
  TestPlayer player;
  // Besides the coins only the name and the tag are set, so the headquarters and the two
  // extensions must be derived from these.
  const dict::Product both{.name = "hq_and_extension_2", .tag = "building_and_extension", .coins = 5};
  EXPECT_EQ(player->wallet.goodsOf(both),
            (GoodsList{{Goods::balance, 5}, {Goods::building, 1, 1}, {Goods::baseExtension, 2}}));
}

TEST(HomeBase, ComputesTheHeadquartersLimits) {
  TestPlayer player;
  // -1 is the value without a headquarters. The number of available extensions must be 0 then, not
  // negative.
  EXPECT_EQ(player->homeBase.calcHQLimits().base_expansion, -1);
  EXPECT_EQ(player->homeBase.getAvailableBaseExtensions(), 0);
  player->homeBase.buildings.addAll({{.dict_building_id = 1, .level = 1},
                                     {.dict_building_id = 1, .level = 9},
                                     {.dict_building_id = 2, .level = 5}});
  const player::HomeBase::HQLimits limits = player->homeBase.calcHQLimits();
  EXPECT_EQ(limits.building_copy_number, 5);
  EXPECT_EQ(limits.buiding_at_the_same_time, 3);
  EXPECT_EQ(limits.building_max_upgrade, 5);
  EXPECT_EQ(limits.base_expansion, 3);
  // This is the number of the row, not of the dictionary entry: the second row has the highest
  // headquarters level, 9.
  EXPECT_EQ(player->homeBase.getHQLevel().building, 2);
}

// The limits of the other headquarters are added.
TEST(HomeBase, FindsTheLevelThatRaisesALimit) {
  TestPlayer player;
  player->homeBase.buildings.addAll(
      {{.dict_building_id = 1, .level = 1}, {.dict_building_id = 1, .level = 1}});
  // The limit to search for is passed as a pointer to a member, so one search can serve different
  // limits.
  const auto level = [&](int upgrades) {
    return player->homeBase.hqLevelWith(&player::HomeBase::HQLimits::buiding_at_the_same_time, upgrades);
  };
  // Level 2 allows two upgrades, and the other headquarters adds one. For four the answer is 0,
  // which stands for no level.
  EXPECT_EQ(level(3), 2);
  EXPECT_EQ(level(4), 0);
}

TEST(HomeBase, ComputesLimitsOfMoneyAndWarehouses) {
  TestPlayer player;
  EXPECT_EQ(player->homeBase.getMoneyLimit(), 0);
  player->homeBase.buildings.addAll(
      {{.dict_building_id = 6, .level = 1}, {.dict_building_id = 6, .level = 5}});
  // There was no limit without buildings, so both rows together account for the full 800.
  EXPECT_EQ(player->homeBase.getMoneyLimit(), 100 + 300 + 400);

  player->homeBase.buildings.addAll(
      {{.dict_building_id = 1, .level = 25}, {.dict_building_id = 33, .level = 2}});
  player->army.addUnitsNumber(1, 30);
  // The result depends on this setting. With 8'000'000 the free space is counted, 70 - 30 = 40,
  // while with 5 it is a flat 10'000 for the same buildings and units.
  player->setSetting("id", 8'000'000);
  const player::HomeBase::WarehouseLimit limit = player->homeBase.getWarehouseLimit();
  EXPECT_EQ(limit.total, 70);
  EXPECT_EQ(limit.free, 40);
  EXPECT_EQ(limit.maxLevel, 1);
  EXPECT_EQ(limit.maxNumber, 3);
  player->setSetting("id", 5);
  EXPECT_EQ(player->homeBase.getWarehouseLimit().free, 10'000);
}

TEST(HomeBase, ComputesPricesAndDurations) {
  TestPlayer player;
  const std::pair<int, Currency> currencies[] = {
      {1, Currency::badges},    {6, Currency::steel},   {28, Currency::steel},  {20, Currency::badges},
      {33, Currency::soldiers}, {36, Currency::badges}, {2, Currency::balance}, {14, Currency::balance}};
  // The price is ten times the id for each building listed, so a mixed-up row shows in the amount
  // as well as in the currency.
  for (const auto& [id, currency] : currencies)
    EXPECT_EQ(player->homeBase.getBuildingPrice(id), (Price{10 * id, currency})) << id;
  // An unknown building has the amount 0 and doesn't end in an error.
  EXPECT_EQ(player->homeBase.getBuildingPrice(99).amount, 0);

  // These are exact comparisons of doubles, including the rounding residue in the last digits. A
  // changed order of additions can break them, although the formula looks the same.
  EXPECT_EQ(HomeBase::calcBuildingLevel(30).percent, 48.000000000000014);
  EXPECT_EQ(HomeBase::calcBuildingLevel(1121).percent, 67.00100000000029);
  EXPECT_EQ(HomeBase::calcBuildingLevel(10).percentNext, 1);
  EXPECT_EQ(HomeBase::productionTime(157, 120), 99);
  EXPECT_EQ(HomeBase::productionTime(60, 11), 43);
  // The result has a lower bound of 1, even when the first argument is 0.
  EXPECT_EQ(HomeBase::productionTime(0, 1), 1);

  // addBuilding returns the id of the new row. Building 28 starts with one resource, but with none
  // if the second argument is true.
  EXPECT_EQ(player->homeBase.buildings.find(player->homeBase.addBuilding(28))->resource_count, 1);
  EXPECT_EQ(player->homeBase.buildings.find(player->homeBase.addBuilding(28, true))->resource_count, 0);
  // Nothing can be built without a dictionary entry, and 0 takes the place of a row id.
  EXPECT_EQ(player->homeBase.addBuilding(99), 0);
}

TEST(HomeBase, FindsBuildingsRoadsAndBarrels) {
  TestPlayer player;
  const int rig = player->homeBase.addBuilding(6), store = player->homeBase.addBuilding(33);
  // Building 9 owns a barrel too. It must not slip into the rig's total, which is 30 + 12 = 42.
  player->homeBase.barrels.addAll({{.building_id = rig, .value = 30}, {.building_id = 9, .value = 4}});
  player->homeBase.barrels.add({.building_id = rig, .barrel_number = 2, .value = 12});
  EXPECT_EQ(player->homeBase.getBuildingBarrels(rig).size(), 2u);
  EXPECT_EQ(player->homeBase.getBuildingBarrels(rig).total_value, 42);
  // An assertion, because the next line reads the first element.
  ASSERT_EQ(player->homeBase.getAllWarehouses().size(), 1u);
  EXPECT_EQ(player->homeBase.getAllWarehouses()[0]->id, store);
  player->army.addUnitsNumber(1, 3);
  // The two queued units make the filter visible: five units exist, and three of them are ready.
  player->army.addUnitsNumber(2, 2, Unit::queued);
  EXPECT_EQ(player->army.getAllUnits(Unit::ready).size(), 3u);
  EXPECT_EQ(player->army.addUnitsNumber(1, 0), 0);
}

TEST(Records, ContainGoalsLessonsAndLevels) {
  TestPlayer player;
  player->records.goals.addAll(
      {{.mission_id = 2, .goal = 1}, {.mission_id = 2, .goal = 4}, {.mission_id = 70, .goal = 1}});
  // Goals count from 1 and the array from 0, so goals 1 and 4 appear at positions 0 and 3.
  EXPECT_EQ(player->records.getMissionGoals(2), (std::array<bool, core::STARS>{true, false, false, true}));
  auto counts = player->records.getAllMissionGoalCount();
  EXPECT_EQ(counts.size(), 51u);  // all missions of the edition, and others with reached goals
  EXPECT_EQ(counts[1], 0);
  EXPECT_EQ(counts[2], 2);

  EXPECT_FALSE(player->lessons.getTutorialStepState(7));
  player->lessons.updateTutorialStepState(7, true);
  // A step stored as false and a step never stored, such as 7 above, both read as not passed.
  player->lessons.updateTutorialStepState(8, false);
  EXPECT_TRUE(player->lessons.getTutorialStepState(7));
  EXPECT_FALSE(player->lessons.getTutorialStepState(8));

  // Each level has the experience it requires and a capacity. Only the fourth raises the capacity,
  // from 5 to 9, so nextCapacity is 4 throughout.
  const std::vector<player::Records::Level> levels = {{0, 5}, {100, 5}, {200, 5}, {300, 9}};
  // A threshold belongs to the higher level: 199 is still level 2, and 200 is level 3. At the top,
  // with 999, next stays at 4 instead of pointing past the list.
  struct {
    int experience, level, next, nextCapacity;
  } cases[] = {{0, 1, 2, 4}, {199, 2, 3, 4}, {200, 3, 4, 4}, {999, 4, 4, 4}};
  for (const auto& [experience, level, next, nextCapacity] : cases) {
    player->setSetting("exp", experience);
    const player::Records::PlayerLevel found = player->records.getPlayerLevel(levels);
    EXPECT_EQ(found.level, level) << experience;
    EXPECT_EQ(found.next, next) << experience;
    EXPECT_EQ(found.nextCapacity, nextCapacity) << experience;
    // The lookup also writes the level it found into the settings, so it isn't a mere query.
    EXPECT_EQ(player->getSetting("level"), level);
  }
}

TEST(Generals, AddUpPointsAndGadgets) {
  TestPlayer player;
  player->generals.addGadgets(1, 5);
  player->generals.addGadgets(2, 5);
  // The same gadget is added to its existing row: 5 + 2 = 7, and the table still has two rows.
  player->generals.addGadgets(1, 2);
  EXPECT_EQ(player->generals.gadgets.size(), 2);
  EXPECT_EQ(player->generals.gadgets.find(1)->count, 7);
  // The third slot holds 77, a gadget the player doesn't have. It must not disturb the sum of the
  // others.
  player->generals.generals.update(
      1, [](General& general) { general.skill[0] = 2, general.gadget = {1, 2, 77}; });
  EXPECT_EQ(player->generals.currentGeneralRates()[0], 5);
  // The argument adds a local part to the general's own rate: 5 + 4 = 9. The 4 is also available
  // alone, as checked below.
  EXPECT_EQ(player->generals.currentGeneralRates(2)[0], 9);
  EXPECT_EQ(player->generals.currentGeneralRates()[2], 10);
  EXPECT_EQ(player->generals.currentGeneralRatesLocal(2)[0], 4);
  // The slot still names gadget 1, but with a count of 0 it gives nothing, so the rate drops from
  // 10 to 0.
  player->generals.gadgets.update(1, [](Gadget& gadget) { gadget.count = 0; });
  EXPECT_EQ(player->generals.currentGeneralRates()[2], 0);
  // No such general exists. The rates must then be the default ones, without an error.
  player->setSetting("current_general", 50);
  EXPECT_EQ(player->generals.currentGeneralRates(), player::Generals::Rates{});
}

TEST(Generals, EndTheirServiceAndUseUpGadgets) {
  TestPlayer player;
  player->generals.activateGeneral(14, 24);
  player.time += 3600;
  player->generals.activateGeneral(14, 24);
  // A second activation prolongs the first: 23 hours are left and 24 are added, all in one row.
  EXPECT_EQ(player->generals.generals_enabled.newest().time_end, player.time + DAY + DAY - 3600);
  EXPECT_EQ(player->generals.generals_enabled.size(), 1);

  player->generals.addGadgets(1, 3);
  player->generals.addGadgets(2, 1);
  player->generals.generals.update(2, [](General& general) { general.gadget = {1, 2, 0}; });
  player->setSetting("current_general", 2);
  // Uses up one piece of each equipped gadget. Gadget 1 goes from 3 to 2, while the last piece of
  // gadget 2 disappears together with its row and its slot.
  player->generals.consumeGeneral();
  EXPECT_EQ(player->generals.generals.find(2)->gadget, (std::array{1, 0, 0}));
  EXPECT_EQ(player->generals.gadgets.size(), 1);
  EXPECT_EQ(player->generals.gadgets.find(1)->count, 2);

  // The service still runs and no promotion is due, so the check changes nothing.
  EXPECT_EQ(player->generals.checkGeneralLevelup(), 0);
  EXPECT_EQ(player->getSetting("current_general"), 2);
  // Three days outlast the 47 hours of service that were left.
  player.time += 3 * DAY;
  player->generals.generals.update(2, [](General& general) { general.wins = 3; });
  EXPECT_EQ(player->generals.checkGeneralLevelup(), 2);  // the general has earned the promotion anyway
  // General 1 takes over when the service ends. The gadget returns to the player: the slot is
  // emptied and the gadget belongs to no general.
  EXPECT_EQ(player->getSetting("current_general"), 1);
  EXPECT_EQ(player->generals.generals.find(2)->gadget[0], 0);
  EXPECT_EQ(player->generals.gadgets.find(1)->general_id, 0);
}

TEST(Generals, SpreadRemainingPointsOverTheirSkills) {
  TestPlayer player;
  player->generals.generals.update(1, [](General& general) { general.wins = 4; });
  EXPECT_EQ(player->generals.levelupPoints(1), 1);
  player->setSetting("premium_end", player.time + 1);
  // Premium time raises the points of a promotion from 1 to 3.
  EXPECT_EQ(player->generals.levelupPoints(1), 3);
  const int gadget = player->generals.levelupGadget(1);  // premium players always get a gadget
  EXPECT_EQ(gadget, 1);
  // Skills count from 1, so 7 means skill[6]. The list names one skill although three points are
  // due: two end up there and one in skill[0], so none is lost.
  EXPECT_TRUE(player->generals.applyLevelup(1, {7}, 3));
  const General& general = *player->generals.generals.find(1);
  EXPECT_EQ(general.skill[0], 1);
  EXPECT_EQ(general.skill[6], 2);
  EXPECT_EQ(general.skill[10], 0);
  EXPECT_EQ(general.level, 2);
  // A promotion costs three of the four wins. The one left over isn't enough for another, so the
  // repeated call below fails.
  EXPECT_EQ(general.wins, 1);
  EXPECT_EQ(player->generals.gadgets.newest().count, 5);
  EXPECT_FALSE(player->generals.applyLevelup(1, {7}, 3));  // only once
}

TEST(Generals, HaveRanksAndAwards) {
  TestPlayer player;
  // The lit stars are the remainder of a division by 5: 7 gives 2, 10 gives 0 and 102 gives 2. The
  // rank stays at the last one for high numbers, and a negative number counts like 0.
  struct {
    int stars;
    const char* pic;
    int lit;
  } cases[] = {
      {0, "one", 0}, {7, "starshina", 2}, {10, "starshina", 0}, {102, "starshina", 2}, {-3, "one", 0}};
  for (const auto& [stars, pic, lit] : cases) {
    EXPECT_EQ(player->generals.getMilitaryRank(stars).pic, pic) << stars;
    EXPECT_EQ(player->generals.getMilitaryRank(stars).stars, lit) << stars;
  }
  // Receiving a medal again adds no row, so five calls leave three.
  for (int medal : {2, 2, 4, 4, 9}) player->generals.addReward(medal);
  EXPECT_EQ(player->generals.rewards.size(), 3);
}

TEST(LocalQuests, FollowOneAnother) {
  TestPlayer player([](Dictionary& dict) {
    dict.quests_local = TestPlayer::list<dict::LocalQuest>(
        {{.time = 100, .mission_type = 1, .mission_count = 5},
         {.time = 100, .mission_type = 3, .mission_count = 3, .unit_type = 2},
         {.time = 100, .mission_type = 2, .mission_count = 4, .unit_type = 3},
         {.special = 1,
          .date_start = "20.11.2023",
          .date_end = "22.11.2023",
          .time = 100,
          .mission_type = 1,
          .mission_count = 1}});
  });
  // Returns the quest's number instead of the row id, or 0 if there is nothing to start.
  const auto next = [&] {
    const int id = player->quests.addNextLocalQuest();
    return id ? player->quests.quests_local.find(id)->quest_id : 0;
  };
  EXPECT_EQ(player->quests.getCurrentLocalQuest().row, nullptr);
  // Wins from before the start must not count, hence a value that would complete the quest at once
  // if it weren't reset.
  player->setSetting("quest_wins", 9);
  EXPECT_EQ(next(), 1);
  EXPECT_EQ(player->quests.getCurrentLocalQuest().progress, 0);
  player->setSetting("quest_wins", 2);
  EXPECT_EQ(player->quests.getCurrentLocalQuest().progress, 40);
  player->setSetting("quest_wins", 9);
  // More wins than needed don't lead beyond 100.
  EXPECT_EQ(player->quests.getCurrentLocalQuest().progress, 100);
  player->quests.finishLocalQuest();
  EXPECT_EQ(player->quests.getCurrentLocalQuest().row, nullptr);

  EXPECT_EQ(next(), 2);
  // This call reports unit 1, but quest 2 wants unit 2, so only the next call counts: 1 of 3 is
  // 33.
  player->quests.countLocal(dict::LocalQuest::produceUnit, 1);
  player->quests.countLocal(dict::LocalQuest::produceUnit, 2);
  EXPECT_EQ(player->quests.getCurrentLocalQuest().progress, 33);
  player.time = 1'700'500'000;  // 20 November, afternoon
  // The 100 seconds of quest 2 are long over. The dated quest 4 now takes precedence over quest 3.
  EXPECT_EQ(next(), 4);
  player->setSetting("quest_wins", 6);
  EXPECT_EQ(next(), 4);                                        // as long as its days last
  EXPECT_EQ(player->quests.quests_local.rows()[2].result, 6);  // the result stays in the row
  player->quests.finishLocalQuest();
  EXPECT_EQ(next(), 2);  // the missed quest returns
  player->quests.finishLocalQuest();
  // Quest 3 gets its turn only after the missed quest 2. When it is finished too, nothing is left
  // and the answer is 0.
  EXPECT_EQ(next(), 3);
  player->quests.finishLocalQuest();
  EXPECT_EQ(next(), 0);
}

// This happens with an old file or an old backup.
TEST(LocalQuests, AreConvertedFromOldSettings) {
  // The old player keeps the daily task in plain settings: quest 1 was missed, and quest 2 is
  // under way with 5 units produced.
  TestPlayer old;
  old->setSetting("quest_missed", 1);
  old->setSetting("quest_current", 2);
  old->setSetting("quest_start", 1000);
  old->setSetting("quest_produced", 5);
  TestPlayer player([](Dictionary& dict) {
    dict.quests_local = TestPlayer::list<dict::LocalQuest>(
        {{.time = 100}, {.time = 100, .mission_type = 3, .mission_count = 10}});
  });
  ASSERT_TRUE(player->restoreBackup(old->makeBackup(), {}));
  // The missed quest and the current one each become a row. The end is the old start plus the
  // quest's time, 1000 + 100, and the progress is 5 of 10.
  EXPECT_EQ(player->quests.quests_local.size(), 2);
  EXPECT_EQ(player->quests.quests_local.newest().time_end, 1100);
  EXPECT_EQ(player->quests.getCurrentLocalQuest().progress, 50);
}

// Quest 1 is an ordinary quest of ten days with three objectives, and quest 2 is a premium quest
// with two. Both have an objective of type 1, so one reported win counts for both.
struct BigQuests : testing::Test {
  TestPlayer player{[](Dictionary& dict) {
    dict.big_quests =
        TestPlayer::list<dict::BigQuest>({{.time = 10, .prize_type = 4, .prize_number = 50},
                                          {.is_premium = 1, .prize_type = 101, .prize_number = 2}});
    dict.big_quests_tasks =
        TestPlayer::list<dict::BigQuestTask>({{.big_quest_id = 1, .type = 4, .target = 3},
                                              {.big_quest_id = 1, .type = 12, .target = 2},
                                              {.big_quest_id = 1, .type = 1, .target = 2},
                                              {.big_quest_id = 2, .type = 1, .target = 2},
                                              {.big_quest_id = 2, .type = 3, .target = 2}});
    dict.big_quests_events = TestPlayer::list<dict::BigQuestEvent>(
        {{.quests_id = "2, 7", .date_start = "2023-11-01 00:00:00", .date_finish = "2023-11-14 22:13:20"}});
  }};
  int progress() { return int(player->getSetting("current_global_mission_progress")); }
};

// A device with an empty battery may start with a date that is years in the past or in the future. That ends
// nothing that still has time.
TEST_F(BigQuests, ContinueAfterWrongDates) {
  const Time right = player.time;
  // These are int because the offsets are stored in a vector of int. The largest, 12 years, is
  // 378'432'000 seconds and fits.
  constexpr int DAY = 86'400, YEAR = 365 * DAY;
  // Each case lists the wrong dates at which the game starts, as distances from the right one.
  // `late` is the distance of the final start, by default one minute after the right time.
  const struct {
    std::vector<int> wrong;
    int late = 60;
  } cases[] = {{{-9 * YEAR}},
               {{YEAR}},
               {{-9 * YEAR}, -3 * DAY},  // corrected by hand, but not exactly
               {{YEAR}, -3 * 3600},
               {{YEAR, 3 * YEAR}},
               {{3 * YEAR, YEAR}},
               {{YEAR, -9 * YEAR}},
               {{-9 * YEAR, YEAR}},
               {{-9 * YEAR, -12 * YEAR}},
               {{-12 * YEAR, -9 * YEAR}},
               {{YEAR, 0, YEAR}},  // a battery that is empty repeatedly
               {{3 * 3600 - YEAR, -YEAR, 6 * 3600 - YEAR}},
               {{3 * 3600 - YEAR, -YEAR, 0, -YEAR}}};
  for (const auto& [wrong, late] : cases) {
    SCOPED_TRACE(testing::PrintToString(wrong) + ' ' + std::to_string(late));
    player.time = right;
    // The cases share one player, so the traces of the previous case are removed before the quest
    // starts again.
    player->setSetting("last_barrel_fill", right);
    player->setSetting("clock_moved", ""), player->setSetting("lapsed_tasks", "");  // as after some days
    player->quests.checkGlobalMissionCompleted();
    ASSERT_TRUE(player->quests.startGlobalMission(1));
    // Two wins finish one of three objectives in quest 1 and one of two in quest 2, hence 33 here
    // and 50 at the end.
    player->quests.updateGlobalMission(1, 2);
    ASSERT_EQ(progress(), 33);
    const auto reached = player->quests.globalMission(true).value(1);
    player->generals.activateGeneral(14, 24);
    // Read anew in each case, because another activation prolongs the service that is already
    // running.
    const Time service = player->generals.generals_enabled.newest().time_end;
    // Simulates one start of the game. The quests are checked before and after the correction, so
    // an expiry found under the wrong date must be reversible. At the end the date is stored, and
    // the next start finds it there.
    const auto start = [&](Time time) {
      player.time = time;
      player->quests.checkGlobalMissionCompleted();  // the server's answer may come first
      player->correctClock();
      player->quests.checkGlobalMissionCompleted();
      player->setSetting("last_barrel_fill", time);
    };
    // The wrong starts follow one another without a right one in between, unless the list contains
    // a 0.
    for (const int by : wrong) start(right + by);
    start(right + late);
    EXPECT_EQ(player->getSetting("current_global_mission"), 1);
    EXPECT_EQ(progress(), 33);
    // The original start must come back exactly. A quest that was merely started again would have
    // a later one and would give the player extra time.
    EXPECT_EQ(player->quests.globalMission(false).start_time, right);
    EXPECT_EQ(player->quests.globalMission(true).value(1), reached);
    EXPECT_EQ(player->quests.premium_quests.newest().progress, 50);
    EXPECT_EQ(player->generals.generals_enabled.newest().time_end, service);
  }
}

// Another version may have saved other data.
TEST_F(BigQuests, IgnoreUnreadableNotesOfOtherVersions) {
  const Time right = player.time;
  // The notes are valid JSON of the wrong shape: a number, an object, or a list whose entries lack
  // fields or have other types. Parsing succeeds, so the reading code must cope with the contents.
  for (const TextKey key : {TextKey("clock_moved"), TextKey("lapsed_tasks")})
    for (const char* notes : {"7", "{}", "[7, null]", R"([{"what": 3, "premium": "yes"}])", "[{}]"}) {
      player->setSetting(key, notes);
      // The clock goes back 400 days, returns, goes forward 400 days and returns, so notes are
      // both read and written in either direction.
      for (const int by : {-400, 0, 400, 0}) {
        player.time = right + by * DAY;
        EXPECT_TRUE(player->correctClock()) << notes;
        player->quests.updateGlobalMission(1, 1);
        player->setSetting("last_barrel_fill", player.time);
      }
    }
}

// A date that ends a quest and then proves wrong restores the quest, but not if it was finished meanwhile.
TEST_F(BigQuests, PayOnceUnderAnyDate) {
  const Time right = player.time;
  // The date is stored last, so that the quest check still sees the date of the previous start.
  const auto start = [&](Time time) {
    player.time = time;
    player->quests.checkGlobalMissionCompleted();
    player->setSetting("last_barrel_fill", time);
  };
  // Three is at least the target of each objective (2, 3 and 2), so one round completes the quest.
  const auto finish = [&] {
    ASSERT_TRUE(player->quests.startGlobalMission(1));
    for (const int task : {1, 4, 12}) player->quests.updateGlobalMission(task, 3);
  };
  start(right);
  finish();
  start(right + 365 * 86'400);
  finish();
  // The prize is taken under the wrong date. Back at the right one, the quest completed there must
  // not pay a second time.
  EXPECT_TRUE(player->quests.takeGlobalMissionPrize(1));
  start(right + 60);
  EXPECT_FALSE(player->quests.takeGlobalMissionPrize(1));
}

// A payment under a wrong date also counts under the right one.
TEST(PremiumTasks, KeepPaymentsAfterAWrongDate) {
  // The only objective is to pay 500 coins, and the player gets 1000, so a refusal below can't
  // come from a lack of money.
  TestPlayer rich([](Dictionary& dict) {
    dict.big_quests = TestPlayer::list<dict::BigQuest>({{.is_premium = 1}});
    dict.big_quests_tasks =
        TestPlayer::list<dict::BigQuestTask>({{.big_quest_id = 1, .type = TaskKind::coins, .target = 500}});
  });
  const Time right = rich.time;
  rich->setSetting("balance", 1000);
  // Starts the game at the given time and pays if the amount isn't 0. With 0 only the date
  // changes.
  const auto pay = [&](Time time, int amount) {
    rich.time = time;
    rich->quests.checkGlobalMissionCompleted();
    if (amount) {
      EXPECT_TRUE(rich->quests.payObjective(1, TaskKind::coins, amount));
    }
    rich->setSetting("last_barrel_fill", time);
  };
  pay(right, 100);
  pay(right + 365 * DAY, 200);
  pay(right + 60, 0);
  // Both payments count, the one made a year ahead too: 500 - 100 - 200 = 200.
  EXPECT_EQ(rich->quests.getObjectivePayment(1, TaskKind::coins).left, 200);
  rich.time += 31 * DAY;  // while the player is asked whether to pay the rest
  // 31 days later the period is over, so the old remainder of 200 must no longer be accepted.
  EXPECT_FALSE(rich->quests.payObjective(1, TaskKind::coins, 200));
}

TEST_F(BigQuests, TrackProgressPrizeAndTime) {
  player->homeBase.buildings.add({.dict_building_id = 1, .level = 3});
  EXPECT_EQ(player->quests.progressOf(player->dict.big_quests[1]), 33)
      << "the headquarters that is already there must count before the quest starts";
  EXPECT_TRUE(player->quests.startGlobalMission(1));
  EXPECT_EQ(progress(), 33);  // there is a headquarters already
  // Only finished objectives count. With the headquarters this makes two of three, which is 66.
  player->quests.updateGlobalMission(12, 2);
  player->quests.updateGlobalMission(12, 0);  // finished objectives stay finished
  player->quests.updateGlobalMission(17, 1);  // not an objective of this quest
  EXPECT_EQ(progress(), 66);
  player->quests.updateGlobalMission(1, 1);
  // One win of two isn't enough to complete the last objective.
  EXPECT_FALSE(player->quests.takeGlobalMissionPrize(1));
  player->quests.updateGlobalMission(1, 1);
  EXPECT_EQ(progress(), 100);
  EXPECT_TRUE(player->quests.takeGlobalMissionPrize(1));
  EXPECT_FALSE(player->quests.takeGlobalMissionPrize(1));
  // The player began with 1 badge and got 50 once, although the prize was requested again.
  EXPECT_EQ(player->getSetting("badges"), 51);
  EXPECT_EQ(player->quests.getAvailableGlobalQuests().size(), 1u);

  player->quests.startGlobalMission(1);
  // The quest lasts ten days, and this is one second more. The next count notices the end and
  // resets the current quest to 0.
  player.time += 10 * DAY + 1;
  player->quests.updateGlobalMission(1, 1);
  EXPECT_EQ(player->getSetting("current_global_mission"), 0);

  player->quests.startGlobalMission(1);
  player->quests.updateGlobalMission(12, 2);
  player->quests.updateGlobalMission(1, 2);  // while the player is asked whether to abandon it
  // The completed quest is paid before it starts over, so its 50 badges aren't lost.
  player->quests.startGlobalMission(1);
  EXPECT_EQ(player->getSetting("badges"), 101);
}

// A prize that the player already has would be worth nothing.
TEST(TaskPrizes, AreNewToTheWinner) {
  TestPlayer player([](Dictionary& dict) {
    dict.research = TestPlayer::list<dict::Research>(
        {{.type = 3, .price = 5}, {.type = 1}, {.type = 3}, {.type = 1, .price = 7}});
    dict.big_quests =
        TestPlayer::list<dict::BigQuest>({{.prize_type = dict::BigQuest::research, .prize_number = 1},
                                          {.prize_type = dict::BigQuest::thirdReward},
                                          {.prize_type = dict::BigQuest::research, .prize_number = 4}});
  });
  player->army.researches.add({.dict_research_id = 4});  // ordered, but not finished
  // The prizes expected one after another for each quest. Research moves from the named one to the
  // same type, then to another type, and ends with the named one's price in coins. Rewards stay at
  // 4 once 3 is owned.
  const std::vector<Goods> expected[] = {
      {{Goods::research, 1, 1}, {Goods::research, 1, 3}, {Goods::research, 1, 2}, {Goods::balance, 5}},
      {{Goods::reward, 1, 3}, {Goods::reward, 1, 4}, {Goods::reward, 1, 4}},
      {{Goods::balance, 7}}};
  // All quests use the same player. Quest 3 gives 7 coins because research 4 is ordered and quest
  // 1 has handed out the others.
  for (int quest = 1; quest <= 3; ++quest)
    for (const Goods& prize : expected[quest - 1]) {
      EXPECT_EQ(player->quests.prizeOf(player->dict.big_quests[quest]), GoodsList{prize});
      // The prize must really be credited, or the next round would be offered the same one.
      EXPECT_TRUE(player->wallet.settle({{}, {prize}}));
    }
}

TEST_F(BigQuests, ShareOnePeriodAmongPremiumQuests) {
  const auto premium = [&] { return player->quests.premium_quests.newest().progress; };
  // Creates the row of the premium quest, without which newest() would have nothing to show.
  player->quests.checkGlobalMissionCompleted();
  player->quests.updateGlobalMission(1, 2);
  EXPECT_EQ(premium(), 50);
  // For wars the number is an identity: war 71 counts once however often it is reported, and one
  // of two wars leaves the objective unfinished.
  player->quests.updateGlobalMission(3, 71);
  player->quests.updateGlobalMission(3, 71);  // the same war again
  EXPECT_EQ(premium(), 50);
  player->quests.updateGlobalMission(3, 72);
  EXPECT_EQ(premium(), 100);
  player.time += 31 * DAY;
  player->quests.updateGlobalMission(1, 1);
  EXPECT_EQ(premium(), 100);  // its prize is waiting
  EXPECT_FALSE(player->quests.takeGlobalMissionPrize(2));
  // The prize was refused a moment ago although the quest is complete. Running premium time is the
  // missing condition.
  player->setSetting("premium_end", player.time + 1);
  EXPECT_TRUE(player->quests.takeGlobalMissionPrize(2));
  EXPECT_EQ(player->generals.gadgets.newest().count, 2);
  // Taking the prize moves the progress from 100 to 101, which marks it as paid.
  EXPECT_EQ(premium(), 101);
}

TEST_F(BigQuests, AreOpenedAndClosedByEvents) {
  EXPECT_TRUE(player->quests.isQuestAvailable(2).isAvailable);  // its last second
  EXPECT_EQ(player->quests.isQuestAvailable(2).eventId, 1);
  EXPECT_EQ(player->quests.isQuestAvailable(1).eventId, 0);
  // The event includes its final second, so one more second closes quest 2.
  ++player.time;
  EXPECT_FALSE(player->quests.isQuestAvailable(2).isAvailable);
  EXPECT_TRUE(player->quests.isQuestAvailable(1).isAvailable);
}

TEST_F(BigQuests, AnnounceEventsOnceADay) {
  EXPECT_EQ(player->quests.announceEvent(), 0);  // the player is still in the tutorial
  player->setSetting("current_mission", 5);
  player.time -= 7 * DAY;
  // Each visit gives the time since the first one and the event expected. Later visits stay silent
  // until two days have passed, when five days remain.
  const std::pair<Time, int> visits[] = {
      {0, 1}, {3600, 0}, {DAY, 0}, {2 * DAY, 1}, {3 * DAY, 0}};  // announced again 5 days before its end
  const Time start = player.time;
  for (const auto& [after, event] : visits) {
    player.time = start + after;
    EXPECT_EQ(player->quests.announceEvent(), event) << after;
  }
  // Progress 100 means completed but not yet paid. That is worth an announcement even though the
  // last visit had none, but again only one.
  player->quests.premium_quests.add({.big_quest_id = 2, .progress = 100});
  EXPECT_EQ(player->quests.announceEvent(), 1);  // a prize is waiting
  EXPECT_EQ(player->quests.announceEvent(), 0);
}

// Offers refer to products by position: product_id = 3 is tanksandmedals200. Offer 2 has dates,
// offers 4, 5 and 3 follow by sort, and offer 5 waits for mission 9.
struct Offers : testing::Test {
  TestPlayer player{[](Dictionary& dict) {
    dict.products =
        TestPlayer::list<dict::Product>({{.name = "tanksandmedals20"},
                                         {.name = "tanksandmedals50"},
                                         {.name = "tanksandmedals200"},
                                         {.name = "subscr7d_tanks"},
                                         {.name = "subscr30d_tanks"},
                                         {.name = "subscr60d_tanks"},
                                         {.name = "ready_army"},
                                         {.name = "prem_general"},
                                         {.name = "t", .tag = "units_shop", .purchase_id = "heavytanks"}});
    dict.special_offer = TestPlayer::list<dict::SpecialOffer>(
        {{.type = 1, .unit_id = 2, .unit_number = 5},
         {.type = 8, .date_start = "10.11.2023", .date_end = "14.11.2023"},
         {.type = 3, .sort = 4},
         {.type = 1, .product_id = 3, .sort = 2},
         {.type = 1, .sort = 3, .mission = 9}});
  }};
};

TEST_F(Offers, ShowDatedOnesBeforeTheSeries) {
  player.time = 1'699'900'000;  // 13 November
  EXPECT_EQ(player->offers.special_offers.find(player->offers.addNextSpecialOffer())->offer_id, 2);
  // This leads past 14 November, so the dated offer no longer takes precedence.
  player.time += 2 * DAY;
  const std::array chain = {4, 3};  // 5 isn't unlocked
  for (int offer : chain)
    EXPECT_EQ(player->offers.special_offers.find(player->offers.addNextSpecialOffer())->offer_id, offer);
  // Both offers were added without moving the clock. The second one therefore starts a day from
  // now and ends a day later.
  EXPECT_EQ(player->offers.special_offers.newest().time_start, player.time + DAY);
  EXPECT_EQ(player->offers.special_offers.newest().time_end, player.time + 2 * DAY);
  int again = 0;
  // Calls may return 0 for a while. The limit of 20 attempts makes the loop end in any case.
  for (int i = 0; i < 20 && !again; ++i) again = player->offers.addNextSpecialOffer();
  EXPECT_EQ(player->offers.special_offers.find(again)->offer_id, 1);
}

TEST_F(Offers, GrowWithThePurchases) {
  // The product depends on the purchases made: offer 1 grows at 3 and 4, offer 3 at 4 and 5. Offer
  // 4 has a fixed product, which applies from the first purchase on.
  struct {
    int offer, bought;
    const char* product;
  } cases[] = {{1, 0, "tanksandmedals20"}, {1, 3, "tanksandmedals50"}, {1, 4, "tanksandmedals200"},
               {3, 0, "subscr7d_tanks"},   {3, 4, "subscr30d_tanks"},  {3, 5, "subscr60d_tanks"},
               {4, 0, "tanksandmedals200"}};
  for (const auto& [offer, bought, product] : cases) {
    player->offers.special_offers.add({.offer_id = offer});
    player->setSetting("pches", bought);
    EXPECT_EQ(player->offers.getCurrentSpecialOffer()->product.name, product) << offer << " " << bought;
  }
  // Offer 4 was the last one in the loop. Offer 1 is added again because it is the one with 5
  // units.
  player->offers.special_offers.add({.offer_id = 1});
  EXPECT_EQ(player->offers.getCurrentSpecialOffer()->product.units_num, std::vector{5});
  player->setSetting("premium_end", player.time + 1);
  EXPECT_EQ(player->offers.purchaseKey(*player->offers.getProduct("t")), "heavytanksdisco");
  // Premium time is over by one second, so the plain key returns.
  player.time += 2;
  EXPECT_EQ(player->offers.purchaseKey(*player->offers.getProduct("t")), "heavytanks");
}

TEST_F(Offers, ReactToRepeatedDefeats) {
  player->offers.special_offers.add(
      {.offer_id = 1, .time_start = player.time, .time_end = player.time + 2 * DAY});
  EXPECT_EQ(player->offers.defineSpecialOffer(false)->type, 1);
  player->setSetting("online_loses_in_row", 3);
  const auto offer = player->offers.defineSpecialOffer(false);
  EXPECT_EQ(offer->type, 103);
  EXPECT_EQ(offer->product.units_id.size(), offer->army.size());
  player.time += 1800;
  const auto later = player->offers.defineSpecialOffer(false);
  // Half an hour later it must be the same offer: same end, same units. A new draw on each call
  // would show a different army.
  EXPECT_EQ(later->time_end, offer->time_end);
  EXPECT_EQ(later->product.units_id, offer->product.units_id);
  player.time += 1800;
  // It is over, and doesn't return while the player keeps losing.
  EXPECT_FALSE(player->offers.defineSpecialOffer(false));
  // The ordinary offer has been running all along, but it returns only when the count of defeats
  // is reset.
  player->setSetting("online_loses_in_row", 0);
  EXPECT_EQ(player->offers.defineSpecialOffer(false)->type, 1);
}

TEST(DailyBonus, HasAPrizeForEachOfSeventyDays) {
  TestPlayer player;
  // The day follows from count % 70 + 1, so the series starts again after day 70. The bonus
  // becomes active only after more than a full day.
  struct {
    int count;
    Time ago;
    int day;
    bool isActive;
  } cases[] = {{4, 25 * 3600, 5, true},
               {4, 3600, 5, false},
               {4, DAY, 5, false},
               {69, DAY + 1, 70, true},
               {70, 0, 1, false}};
  for (const auto& [count, ago, day, isActive] : cases) {
    player->setSetting("daily_bonus_count", count);
    player->setSetting("daily_bonus_last", player.time - ago);
    const player::Offers::DailyBonus bonus = player->offers.getDailyBonusStatus();
    EXPECT_EQ(bonus.day, day);
    EXPECT_EQ(bonus.isActive, isActive);
    // The time left may be negative: 25 hours after the last bonus it is -3600.
    EXPECT_EQ(bonus.timeLeft, DAY - ago);
  }
}

// Opens the real database for all three editions, so it needs data/main.db under the working
// directory. Tables that don't match the sizes used in the code fail here first.
TEST(Dictionary, ContainsWhatTheRulesNeed) {
  for (int party : {1, 2, 3}) {
    const core::Edition& edition = core::edition(party);
    const Dictionary dict("data/main.db", edition, party == 1 ? "ru" : "en");
    EXPECT_EQ(dict.missions.size(), edition.maxMission);
    EXPECT_EQ(dict.units.size(), core::UNITS);
    EXPECT_FALSE(dict.buildings[edition.hqId].name.text.empty());
    EXPECT_EQ(dict.units[1].body_dimension_points.size(), 16u);
    EXPECT_EQ(dict.units[0].id, 0);
    // A level beyond the table gives the last row, whose id equals the number of rows.
    EXPECT_EQ(dict.headquarters.level(999).id, dict.headquarters.size());
  }
  // A missing file must be an error, not an empty dictionary.
  EXPECT_THROW(Dictionary("data/none.db", core::edition(1), "en"), std::exception);
}

}
}
