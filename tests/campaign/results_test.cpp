#include "campaign/results.h"

#include <gtest/gtest.h>

#include "battlefield/open_battle.h"
#include "core/format.h"
#include "core/units.h"
#include "tests/kit/game.h"

// Two thumbs tap at once: while the window closes, the question whether to give up the army mustn't appear.
TEST(Results, KeepTheArmyForAnotherTry) {
  constexpr engine::Vec CONTINUE{543, 576}, AGAIN{823, 576};
  for (const bool isAgain : {true, false}) {
    kit::Game game(1);
    game.player.setSetting("no_tutorial", 1);
    game.player.setSetting("loses_show", 1);
    battle::Outcome outcome;
    outcome.survivors = {{core::unit::T_26, 3}};
    campaign::showDefeat(game.context, game.app, {.mission = 5}, outcome);
    game.run(2000);
    if (isAgain) game.tap(AGAIN);
    game.run(50);
    game.tap(CONTINUE);
    game.run(2000);
    EXPECT_EQ(game.shows(game.texts["not_now"]) != nullptr, !isAgain);
  }
}

// After every fifth defeat, the window sells calls for reinforcements.
TEST(Results, CountTheCallsThatWereJustBought) {
  kit::Game game(1);
  game.player.setSetting("no_tutorial", 1);
  game.player.setSetting("loses_show", 5);
  campaign::showDefeat(game.context, game.app, {.mission = 5}, {});
  game.run(1000);
  game.player.addSettingValue("backups_left", 10);
  game.app.bus.send(battlefield::ReinforcementsBought{});
  game.run(100);
  std::string words = core::fill(game.texts["free_backups"], "##1", "15");
  std::erase(words, '@');
  EXPECT_TRUE(game.shows(words));
}
