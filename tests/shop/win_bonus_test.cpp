#include "shop/win_bonus.h"

#include <gtest/gtest.h>

#include "../kit/game.h"
#include "core/constants.h"

TEST(WinBonus, IsATrainsShareOfSteelAndTwiceThatWithPremium) {
  for (const bool isPremium : {false, true}) {
    kit::Game game;
    kit::Payments payments{game.app, game.context};
    shop::Provider provider{game.app, game.context, payments};
    EXPECT_EQ(shop::WinBonusWindow::amount(game.data), 0) << "no station";
    game.data.buildings.add({.dict_building_id = core::RAILWAY_STATION, .level = 1});
    game.data.setSetting("net_reward", 1);
    if (isPremium) game.data.setSetting("premium_end", game.data.now() + 100);
    const int bonus = shop::WinBonusWindow::amount(game.data);
    ASSERT_GT(bonus, 0);
    const auto before = game.data.getSetting("steel");
    game.stage.add<shop::WinBonusWindow>(game.context, provider);
    EXPECT_EQ(game.data.getSetting("steel"), before + bonus * (isPremium ? 2 : 1));
    EXPECT_EQ(game.data.getSetting("net_reward"), 0);
  }
}
