/*
 * Checks that the end of a request to join a clan is announced when the clan refused it, but not
 * when the player withdrew it.
 */
#include "clans/membership_notices.h"

#include <gtest/gtest.h>

#include "base/open_base.h"
#include "tests/kit/game.h"

namespace {
struct Home : engine::Scene {
  Home(engine::Parent parent, const base::OpenBase&) : Scene(parent) {}
};
}

TEST(MembershipNotices, TellOfARefusalButNotOfTheOwnWithdrawal) {
  for (const bool isWithdrawn : {false, true}) {
    kit::Game game;
    game.app.scenes.add<base::OpenBase, Home>("base");
    game.app.scenes.go(base::OpenBase{});
    game.player.setSetting("clan_id_temp", 11);
    clans::MembershipNotices notices(game.app, game.context);
    // The mark must be set before the 0, as it alone tells a withdrawal from a refusal.
    if (isWithdrawn) game.player.setSetting("clan_id_temp", notices.WITHDRAWN);
    game.player.setSetting("clan_id_temp", 0);  // a near server answers in the same frame
    game.run(3000);
    EXPECT_EQ(!game.shows(game.texts["clan_refused"]), isWithdrawn);
  }
}
