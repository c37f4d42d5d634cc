#include <gtest/gtest.h>

#include "clans/award_claims.h"
#include "kit/payments.h"
#include "player/device_data.h"
#include "player/wallet.h"
#include "shop/checkout.h"
#include "tests/kit/game.h"

namespace {

using api::GetTournamentInfo;

// Contains the stages `left` and `left` + 1, as indexes of STAGES. Player 7 has won all stages before `lost`.
GetTournamentInfo::Answer cup(std::int64_t id, int left, int lost) {
  GetTournamentInfo::Answer answer{.id = id};
  for (auto* stage : {&answer.left, &answer.centre}) {
    const int number = stage == &answer.left ? left : left + 1;
    *stage = api::CupStage{.name = std::string(api::STAGES[std::size_t(number)])};
    (*stage)->pairs = {{.player1 = number > lost ? 9 : 7, .player2 = 8, .winner = number < lost ? 7 : 8}};
  }
  return answer;
}

}

TEST(AwardClaims, RewardsEachWonStageOnce) {
  kit::Game game;
  game.player.setSetting("id", 7);
  game.player.setSetting("tournament_id", 1);
  const struct {
    std::int64_t cup;
    int left, lost, rewarded;
  } VISITS[] = {{1, 5, 5, 0}, {1, 5, 6, 6}, {1, 5, 6, 0}, {1, 5, 7, 7}, {1, 5, 7, 0}, {2, 5, 6, 0}};
  for (const auto& visit : VISITS)
    EXPECT_EQ(clans::AwardClaims::takeStage(game.player, cup(visit.cup, visit.left, visit.lost)),
              visit.rewarded);
  game.player.setSetting("tournament_id", 2);
  EXPECT_EQ(clans::AwardClaims::takeStage(game.player, cup(2, 5, 6)), 6)
      << "the stages of a new cup must be rewarded again";
  game.player.setSetting("tournament_id", 3);
  for (const int rewarded : {7, 8, 0})  // after the cup, each visit rewards one missed stage
    EXPECT_EQ(clans::AwardClaims::takeStage(game.player, cup(2, 7, 8)), rewarded);
}

TEST(AwardClaims, LosesNoPrizeByAWrongDateOrAnotherServer) {
  kit::Game games[3];  // the second player gets their first prize while the server's date is wrong
  // A former version stored cup 90 for two players while the server's date was wrong. At the third player's
  // first visit, the date is still wrong.
  for (const int i : {0, 2}) games[i].player.setSetting("last_tournament_id", 90);
  const struct {
    const char* server;
    std::int64_t now, cup;
    int last, rewarded, game = 0;
  } VISITS[] = {{"own", 9, 8, 6, 0},     {"own", 9, 9, 6, 6},      {"own", 9, 9, 6, 0},
                {"friends", 9, 9, 7, 6}, {"friends", 9, 9, 7, 7},  {"friends", 9, 9, 7, 0},
                {"own", 80, 80, 6, 6},   {"own", 9, 9, 6, 0},      {"own", 10, 10, 6, 6},
                {"own", 80, 80, 6, 6},   {"own", 80, 80, 6, 6, 1}, {"own", 9, 9, 5, 0, 1},
                {"own", 10, 9, 6, 6, 1}, {"own", 90, 89, 6, 0, 2}, {"own", 9, 9, 6, 6, 2}};
  for (const auto& visit : VISITS) {
    player::Player& player = games[visit.game].player;
    player.deviceData.server = visit.server;
    player.setSetting("tournament_id", visit.now);
    EXPECT_EQ(clans::AwardClaims::takeStage(player, {.id = visit.now, .won = {{{visit.cup, 6, visit.last}}}}),
              visit.rewarded)
        << &visit - VISITS;
  }
}

TEST(AwardClaims, RepeatsNoPrizeWhenTheServerBeginsToListWonStages) {
  kit::Game game;
  game.player.setSetting("id", 7);
  game.player.setSetting("tournament_id", 1);
  for (const int rewarded : {6, 0})
    EXPECT_EQ(clans::AwardClaims::takeStage(game.player, cup(1, 5, 6)), rewarded);
  for (const int rewarded : {7, 0})
    EXPECT_EQ(clans::AwardClaims::takeStage(game.player, {.id = 1, .won = {{{1, 6, 7}}}}), rewarded);
}

// The cup of one server has more stages than the cup of the other. The player has won none.
TEST(AwardClaims, RewardsNoUnwonStageWhenServersHaveCupsOfDifferentSize) {
  kit::Game game;
  game.player.setSetting("id", 7);
  game.player.setSetting("tournament_id", 9);
  for (const int first : {3, 5}) {
    game.player.deviceData.server = std::to_string(first);
    GetTournamentInfo::Answer shown = cup(9, first, first);
    shown.won.emplace();
    EXPECT_EQ(clans::AwardClaims::takeStage(game.player, shown), 0) << first;
  }
}

// Former versions noted one cup for all servers.
TEST(AwardClaims, NeitherRepeatsNorLosesAPrizeOnTheFirstVisitToAnotherServer) {
  struct Visit {
    const char* server;
    std::vector<GetTournamentInfo::Answer::Won> won;
    int rewarded;
  };
  const struct {
    int former;  // the cup whose stage 6 was rewarded; 0: a new player
    std::vector<Visit> visits;
  } PLAYERS[] = {
      {8,
       {{"friends", {{9, 6, 6}}, 6}, {"own", {{7, 6, 8}, {8, 6, 6}}, 0}, {"own", {{7, 6, 8}, {8, 6, 7}}, 7}}},
      {8, {{"own", {{7, 6, 8}, {8, 6, 6}}, 0}, {"friends", {{8, 6, 6}}, 6}, {"own", {{8, 6, 6}}, 0}}},
      {0, {{"friends", {}, 0}, {"own", {{8, 6, 6}, {9, 6, 7}}, 6}, {"own", {{8, 6, 6}, {9, 6, 7}}, 6}}},
  };
  for (const auto& [former, visits] : PLAYERS) {
    kit::Game game;
    game.player.setSetting("last_tournament_id", former);
    game.player.setSetting("tournament_round_award", former ? 6 : 0);
    game.player.setSetting("tournament_id", 9);
    for (const Visit& visit : visits) {
      game.player.deviceData.server = visit.server;
      GetTournamentInfo::Answer shown = cup(9, 7, 0);
      shown.won = visit.won;
      EXPECT_EQ(clans::AwardClaims::takeStage(game.player, shown), visit.rewarded)
          << former << ' ' << &visit - visits.data();
    }
  }
}

TEST(AwardClaims, PaysAnAwardThatArrivesAfterTheWindowWasClosed) {
  kit::Game game;
  kit::Payments payments{game.app, game.context};
  shop::Checkout checkout{game.app, game.context, payments};
  clans::AwardClaims awardClaims{game.app, game.context, checkout};
  game.server.answers["checkRewardsNew"] = {
      {"rewards", {{{"prize_unit_type", 4}}}}, {"battle_type", 1}, {"clan_place", 2}};
  const auto claim = [&] {
    const auto before = game.player.wallet.amount(store::Currency::badges);
    auto& view = game.stage.add<engine::Group>();
    awardClaims.ask(view);
    view.remove();
    game.run(200);
    return game.player.wallet.amount(store::Currency::badges) - before;
  };
  game.server.answers["getRewardNew"] = {{"result", 0}};
  EXPECT_EQ(claim(), 0);
  game.server.answers["getRewardNew"] = {{"result", 1}};
  EXPECT_GT(claim(), 0);
}
