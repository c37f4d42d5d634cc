/*
 * Draws the wheel of battle prizes with 50 seeds at each of several levels, and checks that it is
 * full and that its prizes can be given.
 */
#include <gtest/gtest.h>

#include "clans/battle_prize.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"
#include "tests/kit/game.h"

// Level 0: the player has no headquarters.
TEST(BattlePrizeWindow, FillsItsWheelAtEveryLevelOfTheHeadquarters) {
  for (const int level : {0, 1, 4, 5, 12, 30}) {
    kit::Game game;
    if (level > 0)
      game.player.homeBase.buildings.add({.dict_building_id = game.player.edition.hqId, .level = level});
    for (std::uint64_t seed = 1; seed <= 50; ++seed) {
      const store::GoodsList wheel = clans::drawBattlePrizes(game.player, seed);
      ASSERT_EQ(wheel.size(), kit::PrizeWheel::CARDS);
      for (const store::Goods& prize : wheel) {
        EXPECT_GT(prize.number, 0) << level;
        if (prize.kind == store::Goods::unit) {
          // A unit's id must be in the dictionary. Other kinds are checked only for a positive
          // number.
          EXPECT_TRUE(game.player.dict.units.find(prize.id)) << prize.id;
        }
      }
    }
  }
}
