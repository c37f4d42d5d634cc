#include <gtest/gtest.h>

#include "core/constants.h"
#include "player/home_base.h"
#include "player/player.h"
#include "shop/win_bonus.h"
#include "tests/kit/game.h"

TEST(WinBonusWindow, GivesTheSteelOfOneTrainAndTwiceThatWithPremium) {
  for (const bool isPremium : {false, true}) {
    kit::Game game;
    kit::Payments payments{game.app, game.context};
    shop::Checkout checkout{game.app, game.context, payments};
    EXPECT_EQ(shop::WinBonusWindow::amount(game.player), 0)
        << "there must be no bonus without a railway station";
    game.player.homeBase.buildings.add({.dict_building_id = core::RAILWAY_STATION, .level = 1});
    game.player.setSetting("net_reward", 1);
    if (isPremium) game.player.setSetting("premium_end", game.player.now() + 100);
    const int bonus = shop::WinBonusWindow::amount(game.player);
    ASSERT_GT(bonus, 0);
    const auto before = game.player.getSetting("steel");
    game.stage.add<shop::WinBonusWindow>(game.context, checkout);
    EXPECT_EQ(game.player.getSetting("steel"), before + bonus * (isPremium ? 2 : 1));
    EXPECT_EQ(game.player.getSetting("net_reward"), 0);
  }
}
