/*
 * Checks how money and goods enter and leave a player's wallet, and how prizes and products turn
 * into lists of goods. Each test builds its own TestPlayer, so it starts from the same amounts and
 * the same small dictionary. The wallet tests compare the amounts after a refused step with those
 * before it, because a refusal must leave no trace.
 */
#include <gtest/gtest.h>

#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/prizes.h"
#include "player/wallet.h"
#include "tests/player/test_player.h"

namespace player {
namespace {

TEST(Wallet, PaysAndCreditsAllOrNothing) {
  TestPlayer player;
  // A new player has 150 coins, so 151 is one too many. The negative price is refused too, since
  // paying it would add coins.
  EXPECT_FALSE(player->wallet.charge({151, Currency::balance}));
  EXPECT_FALSE(player->wallet.charge({-5, Currency::balance}));
  EXPECT_EQ(player->wallet.missing({151, Currency::balance}), 1);
  EXPECT_TRUE(player->wallet.charge({150, Currency::balance}));
  EXPECT_EQ(player->wallet.amount(Currency::balance), 0);

  // The dictionary has only units 1 to 3. Steel comes first in the list, yet it must stay at 120
  // when unit 99 fails.
  EXPECT_FALSE(player->wallet.credit({{Goods::steel, 10}, {Goods::unit, 5, 99}}));
  EXPECT_EQ(player->wallet.amount(Currency::steel), 120);

  EXPECT_TRUE(player->wallet.credit({{Goods::steel, 10},
                                     {Goods::unit, 5, 2},
                                     {Goods::gadget, 3, 1},
                                     {Goods::general, 24, 14},
                                     {Goods::buildingParts, 13, 6},
                                     {Goods::research, 1, 2},
                                     {Goods::missionPack, 1, 2}}));
  EXPECT_EQ(player->wallet.amount(Currency::steel), 130);
  EXPECT_EQ(player->army.units.size(), 5);
  EXPECT_EQ(player->army.units.newest().status, Unit::ready);
  EXPECT_EQ(player->generals.gadgets.newest().count, 3);
  EXPECT_EQ(player->generals.generals.newest().dict_general_id, 14);
  // 13 parts make two buildings of 6 parts each, and one part is left over.
  EXPECT_EQ(player->homeBase.stockOf(6).count, 2);
  EXPECT_EQ(player->homeBase.stockOf(6).parts, 1);
  EXPECT_EQ(player->army.researches.newest().status, Research::done);
  EXPECT_EQ(player->getSetting("mission_pack2"), 1);

  EXPECT_TRUE(player->homeBase.takeFromStock(6) && player->homeBase.takeFromStock(6));
  EXPECT_FALSE(player->homeBase.takeFromStock(6));  // never below 0
}

TEST(Wallet, UndoesADealThatFails) {
  TestPlayer player;
  Wallet& wallet = player->wallet;
  // Read before the first deal, because the later checks are relative to these amounts.
  const std::int64_t coins = wallet.amount(Currency::balance), steel = wallet.amount(Currency::steel);
  const Deal deal{{50, Currency::balance}, {{Goods::steel, 7}, {Goods::unit, 2, 1}}};
  // The deal itself is affordable; only the action's false makes it fail. The count of 2 units at
  // the end of the test shows that no units were left from this attempt.
  EXPECT_FALSE(wallet.settle(deal, [] { return false; }))
      << "a deal must fail if the action that belongs to it fails";
  EXPECT_FALSE(wallet.charge({int(coins) + 9, Currency::balance}));
  EXPECT_FALSE(wallet.credit({{Goods::unit, 1, 999}}));
  EXPECT_EQ(wallet.amount(Currency::balance), coins);
  EXPECT_EQ(wallet.amount(Currency::steel), steel);

  EXPECT_TRUE(wallet.settle(deal));
  EXPECT_EQ(wallet.amount(Currency::balance), coins - 50);
  EXPECT_EQ(wallet.amount(Currency::steel), steel + 7);
  EXPECT_EQ(player->army.units.size(), 2);
}

TEST(Wallet, GivesGoodsToAPlayerInDebt) {
  TestPlayer player;
  Wallet& wallet = player->wallet;
  const int coins = int(wallet.amount(Currency::balance));
  // Unlike charge(), credit() takes a negative amount and may go below zero, here to -30. The 10
  // coins that follow bring it to -20.
  EXPECT_TRUE(wallet.credit({{Goods::balance, -coins - 30}}))
      << "the operator must be able to take back more coins than the player has";
  EXPECT_TRUE(wallet.credit({{Goods::balance, 10}, {Goods::steel, 5}}));
  EXPECT_EQ(wallet.amount(Currency::balance), -20);
  // The debt counts as missing too: 5 - (-20) = 25.
  EXPECT_EQ(wallet.missing({5, Currency::balance}), 25);
}

TEST(Wallet, DrawsFromPrizeTables) {
  using core::PrizeItem;
  TestPlayer player;
  const core::Prizes prizes = {{.kind = PrizeItem::badge, .num = 7},
                               {.kind = PrizeItem::gadget, .num = 2, .type = 3},
                               {.kind = PrizeItem::unit, .num = 1, .type = 99},  // no unit has this type
                               {.kind = PrizeItem::rare_tank, .num = 3, .rare = {6}},
                               {.kind = PrizeItem::remote}};
  // Five prizes give only three goods: the unit of unknown type and the remote add nothing, and
  // the rare tank becomes a unit. The extra horns are placed last.
  const GoodsList goods = drawPrizes(*player.player, prizes, {{Goods::horns, 4}});
  ASSERT_EQ(goods.size(), 4u);
  EXPECT_EQ(goods[0], (Goods{Goods::badges, 7}));
  // The prize names gadget type 3, but the goods name the dictionary row with that type, which is
  // row 2.
  EXPECT_EQ(goods[1], (Goods{Goods::gadget, 2, 2}));
  EXPECT_EQ(goods[2].kind, Goods::unit);
  EXPECT_EQ(goods[3], (Goods{Goods::horns, 4}));
}

TEST(Wallet, ListsTheGoodsOfAProduct) {
  TestPlayer player;
  const dict::Product both{.name = "hq_and_extension_2", .tag = "building_and_extension", .coins = 5};
  EXPECT_EQ(player->offers.goodsOf(both),
            (GoodsList{{Goods::balance, 5}, {Goods::building, 1, 1}, {Goods::baseExtension, 2}}));
}

}
}
