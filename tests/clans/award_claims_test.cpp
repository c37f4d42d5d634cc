/*
 * Checks two duties of AwardClaims: which won stage of a cup is rewarded on a visit, and how an
 * award for a battle is claimed, paid and shown. The server's answers are set before each claim,
 * and the game must run before their effect can be seen. Payment doesn't depend on the view that
 * asked, but the congratulation needs a fitting place to appear.
 */
#include <gtest/gtest.h>

#include "base/open_base.h"
#include "clans/award_claims.h"
#include "kit/payments.h"
#include "player/wallet.h"
#include "shop/checkout.h"
#include "tests/kit/game.h"

TEST(AwardClaims, RewardsEachWonStageOnce) {
  kit::Game game;
  // Each entry of `won` holds a cup, its first won stage and its last. {1, 6, 8} thus means stages
  // 6, 7 and 8 of cup 1. The result is the rewarded stage, or 0 for none.
  const struct {
    std::vector<api::GetTournamentInfo::Answer::Won> won;
    int rewarded;
    std::int64_t cup = 2;  // the current one
  } VISITS[] = {{{}, 0},
                {{{1, 6, 6}}, 6},
                {{{1, 6, 6}}, 0},
                {{{1, 6, 8}, {2, 5, 5}}, 7},  // missed stages are rewarded one by one, the oldest cup first
                {{{1, 6, 8}, {2, 5, 5}}, 8},
                {{{1, 6, 8}, {2, 5, 5}}, 5},
                {{{1, 6, 8}, {2, 5, 5}}, 0},
                {{{1, 6, 6}}, 6, 1}};  // the date was ahead
  // All visits share one player, so each result depends on what earlier visits have noted.
  for (const auto& visit : VISITS) {
    game.player.setSetting("tournament_id", visit.cup);
    EXPECT_EQ(clans::AwardClaims::takeStage(game.player, {.won = visit.won}), visit.rewarded)
        << &visit - VISITS;
  }
}

namespace {
struct Base : engine::Scene {
  Base(engine::Parent parent, const base::OpenBase&) : Scene(parent) {}
};
}

TEST(AwardClaims, PaysAnAwardAtOnceButShowsItAtTheBase) {
  kit::Game game;
  kit::Payments payments{game.app, game.context};
  shop::Checkout checkout{game.app, game.context, payments};
  clans::AwardClaims awardClaims{game.app, game.context, checkout};
  game.server.answers["checkRewardsNew"] = {
      {"rewards", {{{"prize_unit_type", 4}}}}, {"battle_type", 1}, {"clan_place", 2}};
  const auto claim = [&] {
    const auto before = game.player.wallet.amount(store::Currency::badges);
    auto& view = game.stage.add<engine::Group>();
    awardClaims.claimNext(view);
    // The view is gone before the server's answer arrives, so the payment can't rely on it.
    view.remove();
    game.run(200);
    return game.player.wallet.amount(store::Currency::badges) - before;
  };
  game.server.answers["getRewardNew"] = {{"result", 0}};
  EXPECT_EQ(claim(), 0);
  game.server.answers["getRewardNew"] = {{"result", 1}};
  EXPECT_GT(claim(), 0);
  game.run(3000);
  EXPECT_FALSE(game.shows(game.texts["congratulations"])) << "the player has gone to a battle";
  game.app.scenes.add<base::OpenBase, Base>("base");
  game.app.scenes.go(base::OpenBase{});
  game.run(3000);
  EXPECT_TRUE(game.shows(game.texts["congratulations"]));
}

// The price of premium time appears where the lobby has its button for a battle.
TEST(AwardClaims, SellNothingToAFingerOnItsWayToTheLobbysButton) {
  constexpr engine::Vec BUTTON{949, 662};
  kit::Game game;
  kit::Payments payments{game.app, game.context};
  shop::Checkout checkout{game.app, game.context, payments};
  clans::AwardClaims awardClaims{game.app, game.context, checkout};
  game.server.answers["checkRewardsNew"] = {
      {"rewards", {{{"prize_unit_type", 4}}}}, {"battle_type", 1}, {"clan_place", 2}};
  game.server.answers["getRewardNew"] = {{"result", 1}};
  awardClaims.claimNext(game.stage.add<engine::Group>());
  game.run(1200);
  ASSERT_TRUE(game.shows(game.texts["congratulations"]));
  // The first tap comes soon after the window appears and must be ignored. The same tap a second
  // run later buys.
  game.tap(BUTTON);
  game.run(1000);
  EXPECT_FALSE(payments.isBuying());
  game.tap(BUTTON);
  game.run(1000);
  EXPECT_TRUE(payments.isBuying());
}
