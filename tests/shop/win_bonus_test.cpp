#include <gtest/gtest.h>

#include "core/constants.h"
#include "player/home_base.h"
#include "player/player.h"
#include "shop/bonuses.h"
#include "tests/kit/game.h"

TEST(Bonuses, GiveTheSteelOfOneTrainForAVictoryAndTwiceThatWithPremium) {
  for (const bool isPremium : {false, true}) {
    kit::Game game;
    shop::Bonuses bonuses(game.app, game.context);
    EXPECT_EQ(bonuses.takeWinBonus(), 0) << "there must be no bonus without a railway station";
    game.player.homeBase.buildings.add({.dict_building_id = core::RAILWAY_STATION, .level = 1});
    game.player.setSetting("net_reward", 1);
    if (isPremium) game.player.setSetting("premium_end", game.player.now() + 100);
    const auto before = game.player.getSetting("steel");
    const int bonus = *bonuses.takeWinBonus();
    ASSERT_GT(bonus, 0);
    EXPECT_EQ(game.player.getSetting("steel"), before + bonus * (isPremium ? 2 : 1));
    EXPECT_EQ(game.player.getSetting("net_reward"), 0);
  }
}
