/*
 * Checks that founding a clan costs 5 badges only once it is certain that the clan exists. The
 * form sends its request through Founding, which takes the price when the server agrees. If no
 * answer comes, the price stays owed until the player arrives at the base, where the clan and the
 * server are compared with those of the request.
 */
#include <gtest/gtest.h>

#include "base/open_base.h"
#include "clans/founding_form.h"
#include "player/device_data.h"
#include "tests/kit/game.h"

TEST(FoundingForm, TakesThePriceOnlyWhenTheServerHasFoundedTheClan) {
  kit::Game game;
  game.player.setSetting("badges", 12);
  bool isFounded = false;
  clans::Founding founding(game.app, game.context);
  // The last argument receives a question and what to do on a yes. It agrees at once, so each
  // press goes on without a further tap.
  auto& form = game.stage.add<clans::FoundingForm>(
      game.context, founding, engine::Vec{420, 596}, [&] { isFounded = true; },
      [](const std::string&, const std::function<void()>& yes) { yes(); });
  form.place(game.stage.centre());
  const auto found = [&] { game.press("Create a clan"); };
  found();
  EXPECT_EQ(game.server.count("newClan"), 0) << "a clan without a name must not be sent to the server";
  game.press("gui/translate/flags/coat/1");
  game.press("gui/kit/input");
  game.type("Foxes");
  game.server.answers["newClan"] = {{"result", 0}};
  found();
  EXPECT_EQ(game.server.asked.back(), "newClan?flag=1&name=Foxes");
  // A refusal must leave all 12 badges, and the later success leaves 7.
  EXPECT_EQ(game.player.getSetting("badges"), 12);
  EXPECT_FALSE(isFounded);
  game.press("Try again");
  game.server.answers["newClan"] = {{"result", 1}};
  found();
  EXPECT_EQ(game.player.getSetting("badges"), 7);
  EXPECT_TRUE(isFounded);
}

// The answer of the server got lost. At the base the player's clan tells whether it was founded.
TEST(Founding, TakesAnOwedPriceOnlyIfTheClanWasFounded) {
  const struct {
    int clan;
    const char* server;
    int left;
  } STARTS[] = {{7, "own", 12}, {8, "own", 7}, {8, "friends", 12}};
  for (const auto& [clan, server, left] : STARTS) {
    kit::Game game;
    game.player.deviceData.server = "own";
    game.player.setSetting("badges", 12);
    game.player.setSetting("clan_id", 7);
    game.player.setSetting("player_leadership", 1);
    clans::Founding founding(game.app, game.context);
    founding.foundClan({3, "Foxes"}, [](const auto&) {});  // no answer comes
    game.run(100);
    // Clan 7 was the player's clan when they asked, so finding it again means that nothing was
    // founded.
    game.player.setSetting("clan_id", clan);
    game.player.deviceData.server = server;
    game.app.bus.send(base::ArrivedHome{});
    EXPECT_EQ(game.player.getSetting("badges"), left);
  }
}
