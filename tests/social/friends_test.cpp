#include "social/friends.h"

#include <gtest/gtest.h>

#include "base/open_base.h"
#include "tests/kit/game.h"

TEST(Invitations, DoNotFollowThePlayerIntoABattle) {
  struct Elsewhere {};
  struct Empty : engine::Scene {
    Empty(engine::Parent parent, const Elsewhere&) : Scene(parent) {}
    Empty(engine::Parent parent, const base::OpenBase&) : Scene(parent) {}
  };
  kit::Game game;
  game.app.scenes.add<Elsewhere, Empty>("battle");
  game.app.scenes.add<base::OpenBase, Empty>("base");
  game.server.answers["declineInvite"] = {{"result", 1}};
  const auto refuse = [&] {
    game.run(100);
    social::showInvite(game.context, game.app, {.id = 1, .other = {.id = 2, .name = "Ann"}});
    game.run(1000);
    game.press(game.texts["cancel"], 2000);
    return game.server.count("getNewInvites");
  };
  game.app.scenes.go(Elsewhere{});
  EXPECT_EQ(refuse(), 0) << "the refusal arrived late, and the next invitation would cover the battle";
  game.app.scenes.go(base::OpenBase{});
  EXPECT_EQ(refuse(), 1);
  game.server.answers["getNewInvites"] = {
      {{"id", 2}, {"type", "in"}, {"friend", {{"id", 3}, {"name", "Bob"}}}}};
  game.server.delay = 1500;
  refuse();
  game.app.scenes.go(Elsewhere{});
  game.run(3000);
  EXPECT_FALSE(game.shows(game.texts["cancel"])) << "the next invitation arrived late";
  game.app.scenes.go(base::OpenBase{});
  game.run(3000);
  EXPECT_TRUE(game.shows(game.texts["cancel"]));
}
