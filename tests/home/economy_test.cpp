/*
 * Checks how a player's home base changes with time and with the player's commands: production,
 * research, upgrades, oil, trains, gifts, prices and building limits. Each test sets up rows in
 * the player's tables, moves the clock by assigning player.time, and then calls secondPassed() or
 * minutePassed(), which bring the rows up to that time. Without such a call an order has no start
 * or end yet. The commands in namespace home work on the same player, so a test reads their
 * effects from the same tables and settings. Buildings have to be placed before the work that
 * names them by id.
 */
#include <gtest/gtest.h>

#include "core/constants.h"
#include "core/lessons.h"
#include "engine/owner.h"
#include "home/deals.h"
#include "home/economy.h"
#include "home/factories.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/prizes.h"
#include "player/quests.h"
#include "store/dictionary.h"
#include "tests/player/test_player.h"

using player::TestPlayer;

namespace {

constexpr int TANK_FACTORY = 5, LABORATORY = 4, OIL_RIG = 6, STATION = 7, TANK = 2;

// A player of edition 1. A tank is built in a minute, and a train arrives after ten minutes. An oil rig of
// level 1 has three barrels.
struct Economy : testing::Test {
  TestPlayer player{[](store::Dictionary& dict) {
    // Ids in the dictionary start at 1 and the list at 0, hence the subtraction.
    dict.units.list[TANK - 1].build_time = 60;
    dict.units.list[TANK - 1].build_price = 7;
    dict.units.list[TANK - 1].resource_type = 1;
    dict.research.list[0].time = dict.research.list[1].time = 100;
    // The odd cargo of 101 makes rounding visible: an even split gives 50 steel and 51 soldiers.
    dict.railway =
        TestPlayer::list<store::dict::Railway>({{.resource_total_count = 101, .arrival_time = 600}});
    // One row for each level of the rig. Level 1 shares 100 among three barrels, as 33, 33 and 34;
    // level 2 shares 200 between two, 100 each.
    dict.pump_price = TestPlayer::list<store::dict::PumpPrice>(
        {{.barrel_number = 3, .oil_store_limit = 100, .oil_fill_speed = 2.5, .limit_up = 300},
         {.barrel_number = 2, .oil_store_limit = 200, .oil_fill_speed = 5, .limit_up = 400}});
  }};
  engine::Bus bus;
  home::Economy economy{*player.player, bus};

  int place(int kind, int level = 1) {
    return player->homeBase.buildings.add(
        {.dict_building_id = kind, .level = level, .position = {0, 0, "20-9"}});
  }
  // Adds the row directly, without price or check of the room. Tests of those rules use
  // home::orderUnits instead.
  int order(int unit, int factory) {
    return player->army.units.add({.dict_unit_id = unit, .building_id = factory});
  }
  const player::Unit& unit(int id) { return *player->army.units.find(id); }
};

}

TEST_F(Economy, BuildsUnitsOneAfterAnotherAlsoWhileThePlayerIsAway) {
  const int factory = place(TANK_FACTORY);
  const int first = order(TANK, factory), second = order(TANK, factory), third = order(TANK, factory);
  const player::Time start = player.time;
  // One call plans the whole queue: the tanks get 0 to 60, 60 to 120 and 120 to 180 seconds from
  // the start.
  economy.secondPassed();
  EXPECT_EQ(unit(first).time_end, start + 60);
  EXPECT_EQ(unit(third).time_start, start + 120);

  // A second factory takes the next order. Cancelling removes the last order and pays it back.
  const int other = place(TANK_FACTORY);
  // Names the first factory, but that one has a queue and the other is free, so planning moves the
  // order there.
  const int fourth = order(TANK, factory);
  economy.secondPassed();
  EXPECT_EQ(unit(fourth).building_id, other);
  const auto steel = player->getSetting("steel");
  // Takes the kind of unit, not the id of an order. The steel comes back at the price in the
  // dictionary, 7, although order() charged nothing.
  EXPECT_TRUE(home::cancelUnit(*player.player, TANK));
  EXPECT_EQ(player->army.units.find(fourth), nullptr);
  EXPECT_EQ(player->getSetting("steel"), steel + 7);

  // One call has to finish the whole queue, however long the player was away.
  player.time += 100'000;
  economy.secondPassed();
  for (int id : {first, second, third}) EXPECT_EQ(unit(id).status, player::Unit::produced);
  EXPECT_FALSE(home::cancelUnit(*player.player, TANK));
}

TEST_F(Economy, StartsQueuedResearchWhenItsLaboratoryIsFree) {
  const int laboratory = place(LABORATORY);
  player->army.researches.add({.dict_research_id = 1, .building_id = laboratory});
  player->army.researches.add({.dict_research_id = 2, .building_id = laboratory});
  // Neither further call may start the second research, since the laboratory is still busy with
  // the first for 100 seconds.
  for (int i = 0; i < 2; ++i) economy.secondPassed();
  EXPECT_EQ(player->army.researches.find(2)->status, player::Research::queued);
  // The first research ended 4900 seconds ago. Unlike the units, which are planned in advance, the
  // second starts only now, so the time away does not count for it.
  player.time += 5000;
  economy.secondPassed();
  EXPECT_EQ(player->army.researches.find(1)->status, player::Research::done);
  EXPECT_EQ(player->army.researches.find(2)->time_start, player.time)
      << "queued research must start now, not in the past";
  ASSERT_TRUE(economy.speedUpResearch(2));
  EXPECT_EQ(player->army.researches.find(2)->status, player::Research::done);
  // Each finished research adds its id and a space, whether it ended by itself or was sped up. The
  // text is stored with the player, so it outlasts the running game.
  EXPECT_EQ(player->getText("research_news"), "1 2 ") << "the player must be told, also after a crash";
}

TEST_F(Economy, SpendsAHornOnlyOnWorkThatStillRuns) {
  const int factory = place(TANK_FACTORY);
  const std::int64_t horns = player->getSetting("horns");
  // An end in the future alone is not work: the status must say that the building is being
  // upgraded. The next update changes only that, and the horn is accepted.
  player->homeBase.buildings.update(factory,
                                    [&](player::Building& row) { row.time_end = player.time + 500; });
  EXPECT_FALSE(economy.speedUpBuilding(factory)) << "a horn must not be spent on a building without work";
  player->homeBase.buildings.update(factory,
                                    [&](player::Building& row) { row.status = player::Building::upgrading; });
  EXPECT_TRUE(economy.speedUpBuilding(factory));
  EXPECT_FALSE(economy.speedUpBuilding(factory)) << "a second tap must not spend another horn";
  const int research = player->army.researches.add(
      {.dict_research_id = 1, .status = player::Research::running, .time_end = player.time + 1});
  EXPECT_FALSE(economy.speedUpResearch(research))
      << "a horn must not be spent on research that ends in a second";
  // Of all the attempts above just one succeeded, so exactly one horn is gone.
  EXPECT_EQ(player->getSetting("horns"), horns - 1);
  // With no horns left the call must fail and also leave the arrival as it was.
  player->setSetting("horns", 0);
  player->setSetting("track1_arrival", player.time + 500);
  EXPECT_FALSE(economy.speedUpTrain(1));
  EXPECT_EQ(player->getSetting("track1_arrival"), player.time + 500);
}

// The player orders something under the first date, starts the game under the second one, and then under the
// right one.
TEST_F(Economy, LetsNobodyWaitForAWrongDate) {
  constexpr player::Time DAY = 86'400, YEAR = 365 * DAY;
  // Offsets from the right time. {3600, 0} orders with the clock an hour ahead; {0, -3600} orders
  // at the right time and then starts once with the clock an hour behind.
  constexpr std::pair<player::Time, player::Time> DATES[] = {
      {3600, 0}, {DAY, 0}, {YEAR, 0}, {0, -3600}, {0, -DAY}, {0, -YEAR}, {0, -27 * YEAR}, {YEAR, -27 * YEAR}};
  const int factory = place(TANK_FACTORY), laboratory = place(LABORATORY), gifts = place(core::GIFT_BUILDING);
  player::Time right = 1'800'000'000;  // January 2027
  for (const auto& [ordered, seen] : DATES) {
    SCOPED_TRACE(testing::PrintToString(ordered) + ' ' + testing::PrintToString(seen));
    // Stands for a start of the game: the clock jumps, and the first second passes under the new
    // time.
    const auto start = [&](player::Time time) {
      player.time = time;
      economy.secondPassed();
    };
    start(right + ordered);
    order(TANK, factory);
    // Second in the queue, so its end also shows that the orders behind a corrected one are
    // corrected: two tanks of 60 seconds may take at most 120.
    const int tank = order(TANK, factory);
    const int research = player->army.researches.add({.dict_research_id = 1, .building_id = laboratory});
    player->homeBase.buildings.update(factory,
                                      [&](player::Building& row) { row.setUpgrading(player.time, 600); });
    // Clears the gift of the round before, so that the next second begins a new wait under the
    // date being tested.
    player->homeBase.buildings.update(gifts,
                                      [](player::Building& row) { row.time_end = row.dict_resource_id = 0; });
    player->setSetting("track1_arrival", player.time + 600);
    player->setSetting("last_daily_reward", player.time);
    player->quests.quests_local.add({.quest_id = 1, .time_end = player.time + DAY});
    player->offers.special_offers.add({.time_start = player.time, .time_end = player.time + DAY});
    player->offers.promo.add({.date = player.time});
    ASSERT_TRUE(player->generals.rentGeneral(14, 24));
    // A rented general is the exception: the end of the service is remembered here and must come
    // out of all the clock changes unaltered.
    const player::Time service = player->generals.generals_enabled.newest().time_end;
    economy.secondPassed();
    // First the start under the second date, then the one under the right date. The checks below
    // hold for the time after both.
    for (const player::Time time : {right + seen, right}) start(time);

    // The general rule of these checks: seen from the right time, nothing may take longer than if
    // it had been ordered just now.
    EXPECT_LE(unit(tank).time_end, right + 120);
    EXPECT_LE(player->army.researches.find(research)->time_end, right + 100);
    EXPECT_LE(player->homeBase.buildings.find(factory)->time_end, right + 600);
    EXPECT_LE(player->homeBase.buildings.find(gifts)->time_end, right + DAY);
    EXPECT_LE(player->getSetting("track1_arrival"), right + 600);
    EXPECT_LE(player->getSetting("last_daily_reward"), right);
    // A promo row stores its start, not its end, so the day is added to make it comparable.
    for (const player::Time end :
         {player->quests.quests_local.newest().time_end, player->offers.special_offers.newest().time_end,
          player->offers.promo.newest().date + DAY})
      EXPECT_LE(end, right + DAY);
    EXPECT_EQ(player->generals.generals_enabled.newest().time_end, service);
    // The longest wait of a round is a day, so after two days the factory, the laboratory and the
    // rest are free for the next one.
    right += 2 * DAY;
  }
}

TEST_F(Economy, FillsTheEmptiestBarrelUntilAllAreFull) {
  const int rig = place(OIL_RIG);
  // place() adds only the building, so the barrels have to be created separately.
  ASSERT_TRUE(player->homeBase.createBarrels(rig));
  ASSERT_EQ(player->homeBase.barrels.size(), 3);
  EXPECT_EQ(player->homeBase.barrels.find(3)->capacity, 34);
  player->setSetting("last_barrel_fill", player.time);
  // Already 20 seconds bring one portion of 3, and it goes into barrel 1. The next three minutes
  // bring three more, to barrels 2, 3 and again 1, which leaves 6 in barrel 1 and 3 in barrel 3.
  player.time += 20;
  economy.minutePassed();
  EXPECT_EQ(player->homeBase.barrels.find(1)->value, 3);
  player.time += 60 * 3;
  economy.minutePassed();
  EXPECT_EQ(player->homeBase.barrels.find(1)->value, 6);
  EXPECT_EQ(player->homeBase.barrels.find(3)->value, 3);
  player.time += 1'000'000;
  // Placed after the clock has moved, and still filled by the same call: the time since
  // last_barrel_fill counts for both rigs.
  const int young = place(OIL_RIG);  // both rigs fill at the same time
  ASSERT_TRUE(player->homeBase.createBarrels(young));
  economy.minutePassed();
  for (const player::Barrel& barrel : player->homeBase.barrels) EXPECT_EQ(barrel.value, barrel.capacity);
  EXPECT_EQ(player->getSetting("last_barrel_fill"), player.time);

  // An upgrade ended while the player was away: it adds one level, and its larger barrels keep their oil.
  player->homeBase.buildings.update(rig, [&](player::Building& building) {
    building.status = player::Building::upgrading;
    building.time_end = player.time - 500;
  });
  economy.secondPassed();
  EXPECT_EQ(player->homeBase.buildings.find(rig)->level, 2);
  EXPECT_EQ(player->homeBase.barrels.find(1)->capacity, 100);
  // Barrel 1 was full with its old capacity of 33, and the new capacity of 100 must not add or
  // take any oil.
  EXPECT_EQ(player->homeBase.barrels.find(1)->value, 33);
}

TEST_F(Economy, DeliversTheCargoThatThePlayerHasChosen) {
  // The share is in thousandths: 700 of 1000 parts of 101 are 70.7 and give 71, 300 give 30.3 and
  // so 30, and the 50.5 of an even split give 50.
  for (const auto& [percent, steel] : {std::pair{500, 50}, {700, 71}, {300, 30}})
    EXPECT_EQ(home::Economy::split(101, percent).steel, steel);

  place(STATION);
  player->setSetting("track1_arrival", player.time);
  // The treasury is full, so all 50 steel of the train would be lost.
  player->setSetting("steel", player->homeBase.treasuryLimit());
  economy.secondPassed();
  EXPECT_EQ(player->getSetting("track1_arrived"), 1);
  const auto soldiers = player->getSetting("soldiers");
  EXPECT_FALSE(economy.unloadTrains());
  EXPECT_EQ(player->getSetting("track1_arrived"), 1)
      << "the cargo must stay on the train while the base has no room";
  EXPECT_FALSE(economy.speedUpTrain(1)) << "a horn must not be spent on a train that has arrived";
  // The argument is the loss that the player accepts. The loss here is exactly 50, so 49 refuses
  // and 50 unloads.
  EXPECT_FALSE(economy.unloadTrains(49));
  EXPECT_EQ(player->getSetting("track1_arrived"), 1)
      << "the train must not be unloaded if more is lost than the player agreed to";
  EXPECT_TRUE(economy.unloadTrains(50));
  EXPECT_EQ(player->getSetting("steel"), player->homeBase.treasuryLimit())
      << "the steel must not exceed its limit";
  // The soldiers get what the steel leaves over, 101 - 50, and have room even though the steel
  // does not.
  EXPECT_EQ(player->getSetting("soldiers"), soldiers + 51);
  // Unloading sends the train off again, with its full ten minutes from now.
  EXPECT_EQ(player->getSetting("track1_arrival"), player.time + 600);
  EXPECT_EQ(player->getSetting("track1_arrived"), 0);
}

TEST_F(Economy, GivesTheSteelOfOneTrainForAVictoryAndTwiceThatWithPremium) {
  EXPECT_EQ(economy.takeVictorySteel(), 0) << "there must be no steel without a railway station";
  place(STATION);
  // The second round runs with premium, which is set at the end of the first. The result stays 50
  // and only the steel added doubles, so a caller must not take the result for the whole gain.
  for (const int times : {1, 2}) {
    player->setSetting("net_reward", 1);
    const auto before = player->getSetting("steel");
    EXPECT_EQ(economy.takeVictorySteel(), 50);
    EXPECT_EQ(player->getSetting("steel"), before + 50 * times);
    EXPECT_EQ(player->getSetting("net_reward"), 0);
    player->setSetting("premium_end", player.time + 100);
  }
  // Each won battle adds to net_reward, and one call then pays for all of them.
  for (int battle = 1; battle <= 2; ++battle)
    ASSERT_TRUE(player::giveBattlePrizes(*player.player, {.isWon = true}));
  EXPECT_EQ(economy.takeVictorySteel(), 100) << "two victories before the next quiet moment at the base";
}

TEST_F(Economy, GivesEachGiftOnceADay) {
  constexpr player::Time DAY = 86'400;
  const int house = place(core::GIFT_BUILDING);
  // The first second after the building appears starts the wait for its gift.
  economy.secondPassed();
  player.time += DAY - 1, economy.secondPassed();
  EXPECT_FALSE(economy.takeGift(house));
  player.time += 1, economy.secondPassed();
  player.time += DAY, economy.secondPassed();  // the first gift waits, and no second one comes meanwhile
  EXPECT_TRUE(economy.takeGift(house));
  EXPECT_FALSE(economy.takeGift(house));
  ASSERT_EQ(player->generals.gadgets.size(), 1);
  EXPECT_EQ(player->generals.gadgets.newest().count, 1);
  // The new day counts from takeGift() itself, without any secondPassed() in between.
  player.time += DAY - 1, economy.secondPassed();
  EXPECT_FALSE(economy.takeGift(house)) << "the next gift must take a whole day again";
  player.time += 1, economy.secondPassed();
  EXPECT_TRUE(economy.takeGift(house));
}

TEST_F(Economy, LetsNoGiftChangeTheTimeOfAnUpgrade) {
  const int house = place(core::GIFT_BUILDING);
  economy.secondPassed();
  player.time += player::DAY;
  economy.secondPassed();
  // A gift and an upgrade share the row's time_end. Here the gift is ready before the upgrade
  // starts, and taking it must not put the date of the next gift over the end of the upgrade.
  player->homeBase.buildings.update(house,
                                    [&](auto& row) { row.setUpgrading(player.time, 3 * player::DAY); });
  EXPECT_TRUE(economy.takeGift(house));
  economy.secondPassed();
  EXPECT_EQ(player->homeBase.buildings.find(house)->time_end, player.time + 3 * player::DAY);
}

TEST_F(Economy, MovesTheWorkOfARemovedFactoryToAnother) {
  for (int i = 0; i < 5; ++i) place(OIL_RIG);  // the first buildings, which nobody can remove
  const int old = place(TANK_FACTORY);
  const int tank = order(TANK, old);
  economy.secondPassed();
  EXPECT_FALSE(home::removeBuilding(*player.player, old)) << "the player has no other tank factory";
  const int next = place(TANK_FACTORY);
  player.time += 30;
  // Gives the second factory work of its own. The tank moved there keeps its end all the same and
  // does not queue behind this order.
  order(TANK, next);
  economy.secondPassed();
  const player::Time end = unit(tank).time_end;
  EXPECT_TRUE(home::removeBuilding(*player.player, old));
  EXPECT_EQ(unit(tank).building_id, next);
  // The 30 seconds already spent on the tank are not lost: its end is the same as before the move.
  EXPECT_EQ(unit(tank).time_end, end);
}

TEST(Factories, BuildEachUnitByItsCountryAndEdition) {
  // The result depends on all three values: type 21 of country 3 has factory 28 in edition 1 but 3
  // in edition 3. A result of 0 means that no factory builds the unit.
  const auto kind = [](int type, int country, int edition) {
    store::dict::Unit unit;
    unit.type = type;
    unit.country = country;
    return home::factoryKind(unit, core::edition(edition));
  };
  EXPECT_EQ(kind(12, 1, 1), 5);
  EXPECT_EQ(kind(12, 2, 2), 31);
  EXPECT_EQ(kind(21, 3, 1), 28);
  EXPECT_EQ(kind(21, 3, 3), 3);
  EXPECT_EQ(kind(12, 3, 3), 38);
  EXPECT_EQ(kind(15, 3, 3), 34);
  EXPECT_EQ(kind(32, 1, 3), 36);
  EXPECT_EQ(kind(19, 3, 3), 0);
}

TEST_F(Economy, ChargesOrdersAndLimitsThemToTheFreeRoom) {
  player->setSetting("steel", 700);
  EXPECT_TRUE(home::orderUnits(*player.player, TANK, 20));
  EXPECT_EQ(player->getSetting("first_tank"), core::lesson::TANK_ORDERED)
      << "players who have ordered tanks need no lesson about the first tank";
  EXPECT_EQ(player->getSetting("steel"), 700 - 20 * 7);
  // There is room for 50 units, and ordered ones already count: 20 + 31 is one too many, 20 + 30
  // just fits. The 560 steel left would have paid for 31, so only the room speaks against it.
  EXPECT_FALSE(home::orderUnits(*player.player, TANK, 31));
  EXPECT_TRUE(home::orderUnits(*player.player, TANK, 30));  // exactly as many as there is room for
  player->setSetting("steel", 700 - 20 * 7);

  player->army.units.clear();
  player->army.addUnits(TANK, 3);
  // Sells what there is, 3 of the 5 asked for, and returns that number. Each brings 3 steel, half
  // of the price of 7 rounded down.
  EXPECT_EQ(home::sellUnits(*player.player, TANK, 5), 3);
  EXPECT_EQ(player->getSetting("steel"), 700 - 20 * 7 + 3 * 3);
  EXPECT_TRUE(player->army.units.empty());

  // The headquarters allow one upgrade at a time.
  place(1);
  const int rig = place(OIL_RIG);
  EXPECT_TRUE(home::startUpgrade(*player.player, rig));
  EXPECT_FALSE(home::startUpgrade(*player.player, rig));
  // The limit holds for the whole base, so a second rig has to wait as well.
  EXPECT_FALSE(home::startUpgrade(*player.player, place(OIL_RIG)));
}

// Several reasons apply at once, and each step adds a stronger one. From the strongest: prebuilt,
// then the limits by headquarters level and warehouse, then busy, then notEnough.
TEST_F(Economy, TellsTheStrongestReasonAgainstABuilding) {
  using home::Construction;
  player->setSetting("balance", 0);
  player->setSetting("steel", 0);
  const auto stateOf = [&](int kind) { return home::constructionOf(*player.player, kind).state; };
  EXPECT_EQ(stateOf(core::BARRACKS), Construction::hqLevelNeeded);
  place(core::SOVIET_HEADQUARTERS);
  EXPECT_EQ(stateOf(core::BARRACKS), Construction::notEnough);
  const int factory = place(TANK_FACTORY);
  player->homeBase.buildings.update(factory,
                                    [&](player::Building& row) { row.setUpgrading(player.time, 60); });
  EXPECT_EQ(stateOf(core::BARRACKS), Construction::busy);
  EXPECT_NE(stateOf(core::SOVIET_HEADQUARTERS), Construction::busy);
  place(core::BARRACKS);
  place(core::BARRACKS);
  // Two barracks are all that level 1 allows, and this outranks the running upgrade: waiting for
  // it would not help the player.
  EXPECT_EQ(stateOf(core::BARRACKS), Construction::hqLevelNeeded);
  EXPECT_EQ(home::constructionOf(*player.player, core::BARRACKS).hqLevel, 2);
  place(core::WAREHOUSE);
  EXPECT_EQ(stateOf(core::WAREHOUSE), Construction::warehouseLimit);
  for (const int kind : {core::BARRACKS, core::WAREHOUSE}) {
    // A building in stock wins even against the limits just shown, for both kinds.
    ASSERT_TRUE(player->homeBase.addToStock(kind, 1, 0));
    EXPECT_EQ(stateOf(kind), Construction::prebuilt);
  }
}

TEST_F(Economy, TakesABuildingFromTheStockBeforeItTakesMoney) {
  const store::Price price = player->homeBase.priceOf(core::ALLIED_FACTORY);
  // Enough steel for exactly one factory, with one more in stock. The first build uses the stock,
  // the second takes all the steel, and the third finds neither.
  player->setSetting("steel", price.amount);
  ASSERT_TRUE(player->homeBase.addToStock(core::ALLIED_FACTORY, 1, 0));
  for (const bool isPaid : {false, true}) {
    const int factory = home::build(*player.player, {.dict_building_id = core::ALLIED_FACTORY});
    ASSERT_TRUE(factory);
    EXPECT_EQ(player->getSetting("steel"), isPaid ? 0 : price.amount);
    EXPECT_EQ(player->homeBase.buildings.find(factory)->resource_count, isPaid)
        << "only a factory that was paid for with steel has closed levels";
  }
  EXPECT_FALSE(home::build(*player.player, {.dict_building_id = core::ALLIED_FACTORY}));
}

TEST_F(Economy, UnlocksUnitsOfThePlayersCountryByResearch) {
  // The player sees the dictionary as const, so the cast is needed to change it after the player
  // was created.
  auto& units = const_cast<store::Dictionary&>(player->dict).units.list;
  for (store::dict::Unit& unit : units) unit.research = {};
  units[0].country = units[1].country = 1;
  units[2].country = 2;
  // Unit 0 needs research 1 alone, and unit 2 does too but belongs to another country. Unit 1
  // needs both, so it joins the result once research 2 has a row.
  units[0].research = units[2].research = {1};
  units[1].research = {2, 1};
  EXPECT_EQ(home::unlockedBy(*player.player, 1).size(), 1u);
  player->army.researches.add({.dict_research_id = 2});  // research 2 is only ordered, not done
  EXPECT_EQ(home::unlockedBy(*player.player, 1).size(), 2u);
}
