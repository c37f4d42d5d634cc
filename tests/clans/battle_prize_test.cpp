#include "clans/battle_prize.h"

#include <gtest/gtest.h>

#include "../kit/game.h"
#include "core/constants.h"

// The better the headquarters, the more a prize is worth; whoever has none still gets something.
TEST(BattlePrize, TheWheelIsFullAtEveryLevel) {
  for (const int level : {0, 1, 4, 5, 12, 30}) {
    kit::Game game;
    if (level > 0) game.data.buildings.add({.dict_building_id = game.data.edition.hqId, .level = level});
    for (int i = 0; i < 50; ++i) {
      const data::GoodsList wheel = clans::drawBattlePrizes(game.data);
      ASSERT_EQ(wheel.size(), kit::PrizeWheel::CARDS);
      for (const data::Goods& prize : wheel) {
        EXPECT_GT(prize.number, 0) << level;
        if (prize.kind == data::Goods::unit) {
          EXPECT_TRUE(game.data.dict.units.find(prize.id)) << prize.id;
        }
      }
    }
  }
}
