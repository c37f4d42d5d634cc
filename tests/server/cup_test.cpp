#include <gtest/gtest.h>

#include "server/schedule.h"
#include "tests/server/server_test.h"

namespace {

using server::DAY, server::json;
using Cup = ServerTest;
using BattleOfTheBest = ServerTest;

TEST_F(Cup, AdvancesStageByStage) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), late = enrol("Late");
  EXPECT_EQ(ask(ann, "getMyData")["tournament_participation"], 1);
  for (const std::int64_t player : {ann, ann, bob})
    EXPECT_TRUE(does(player, "joinTournament", {{"tournamentID", "1"}}));
  const std::int64_t start = MONDAY + 2 * DAY, later = 600;
  now = start + later;
  EXPECT_FALSE(does(late, "joinTournament", {{"tournamentID", "1"}}));
  for (int stage = 1; stage <= 4; now = start + stage++ * DAY + later) {
    const json mine = ask(ann, "getMyData"), cup = ask(ann, "getTournamentInfo");
    ASSERT_EQ(mine["tournament_participation"], 2) << stage;
    const std::int64_t opponent = mine["opponent_id"];
    EXPECT_EQ(cup["target_id"], opponent);
    EXPECT_EQ(cup["group_1"]["slots"].size(), std::size_t(16 >> std::max(stage - 1, 1)));
    if (stage % 2 == 0) now = start + stage * DAY - 120;  // begun in time, won after the end
    fight(ann, true, {{"target_id", text(opponent)}});
    for (const std::int64_t player : {late, ann}) EXPECT_EQ(ask(player, "getMyData")["opponent_id"], 0);
  }
  const json cup = ask(bob, "getTournamentInfo");
  EXPECT_EQ(cup["group_2"]["stage_name"], "1/1");
  const json& final = cup["group_2"]["slots"][0];
  EXPECT_EQ(final["winner"], ann);
  const json& card = final[final["player_id1"] == ann ? "player_data1" : "player_data2"];
  EXPECT_EQ(card["rewards"], json({2, 4, 4})) << "medals that don't exist must be left out";
  EXPECT_EQ(ask(ann, "getMyData")["tournament_active"], 5);
  const json award = ask(ann, "checkRewardsNew");
  EXPECT_EQ(award["battle_type"], 4) << "Ann must get the champion's award";
  EXPECT_FALSE(award["rewards"].empty());
}

// After winning a battle, the player waits for the next stage. After the final, there is none.
TEST_F(Cup, EndsForTheWinnerOfTheFinal) {
  const std::int64_t ann = enrol("Ann");
  EXPECT_TRUE(does(ann, "joinTournament", {{"tournamentID", "1"}}));
  for (int stage = 1; stage <= 4; ++stage) {
    now = MONDAY + (stage + 1) * DAY;
    const auto opponent = ask(ann, "getMyData")["opponent_id"].get<std::int64_t>();
    fight(ann, true, {{"target_id", text(opponent)}});
    EXPECT_EQ(ask(ann, "getMyData")["tournament_active"], stage < 4 ? 3 : 5);
  }
}

// In the cup, Bob has beaten Ann's army, which a bot led. Bob and Ann can still meet in a duel.
TEST_F(Cup, LetsPairedFriendsMeet) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob");
  now = MONDAY + 2 * DAY;
  ask(ann, "launch");
  db.run("UPDATE cup_pairs SET player1 = ?, player2 = ? WHERE slot = 1", ann, bob);
  const auto challenge = [&](std::int64_t player, std::int64_t other, const char* meetsFriend = "1") {
    return ask(player, "findOpponent",
               {{"army", "{1,5,1,1,1}"}, {"target_id", text(other)}, {"meets_friend", meetsFriend}});
  };
  EXPECT_EQ(challenge(bob, ann)["fake_battle"], 0)
      << "Bob must wait for Ann, also before his battle for the cup";
  fight(bob, true, {{"target_id", text(ann)}});
  ask(ann, "launch");
  const json his = challenge(bob, ann);
  EXPECT_EQ(his["fake_battle"], 0);
  EXPECT_EQ(challenge(ann, bob)["request_id"], his["request_id"]);
  EXPECT_EQ(ask(ann, "getMyData")["opponent_id"], bob) << "Ann's battle for the cup must still be open";
  challenge(bob, ann);
  EXPECT_EQ(challenge(ann, bob, "0")["fake_battle"], 1)
      << "Bob's challenge must not keep Ann from her battle for the cup";
}

// On Fridays, a search without `target_id` is for the battle of the best. But with `meets_friend`, it also
// finds a waiting friend.
TEST_F(BattleOfTheBest, LetsFriendsMeet) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob");
  now = MONDAY + 4 * DAY;
  ask(ann, "launch");
  for (const bool meetsFriend : {true, false}) {
    const json his = ask(bob, "findOpponent", {{"army", "{1,5,1,1,1}"}, {"target_id", text(ann)}});
    const json hers =
        ask(ann, "findOpponent", {{"army", "{1,5,1,1,1}"}, {"meets_friend", text(meetsFriend)}});
    EXPECT_EQ(hers["request_id"] == his["request_id"], meetsFriend);
  }
}

TEST_F(Cup, GrowsWithTheNumberOfPlayers) {
  std::vector<std::int64_t> players;
  for (int i = 0; i < 20; ++i) {
    players.push_back(enrol("Player " + text(i)));
    EXPECT_TRUE(does(players.back(), "joinTournament", {{"tournamentID", "1"}}));
  }
  now = MONDAY + 2 * DAY;
  std::size_t shown = 0;
  for (const std::int64_t player : players) {
    EXPECT_EQ(ask(player, "getMyData")["tournament_participation"], 2);
    const json cup = ask(player, "getTournamentInfo");
    EXPECT_EQ(cup["group_1"]["stage_name"], "1/16");
    EXPECT_EQ(cup["group_1"]["slots"].size(), 8);
    for (const json& pair : cup["group_1"]["slots"])
      shown += pair["player_id1"] == player || pair["player_id2"] == player;
  }
  EXPECT_EQ(shown, players.size()) << "each player must find themselves in the cup";
  // Each stage lasts a day. After the last stage, players can apply for the next cup.
  for (int stage = 2; stage <= 5; ++stage) {
    now += DAY;
    const json mine = ask(players[0], "getMyData");
    EXPECT_EQ(mine["tournament_active"], stage < 5 ? 3 : 4);
    EXPECT_EQ(mine["tournament_start"], DAY);
  }
  now += DAY;
  EXPECT_EQ(ask(players[0], "getMyData")["tournament_active"], 1);
  EXPECT_GT(ask(players[0], "getTournamentInfo")["group_2"]["slots"].size(), 0u);
  EXPECT_TRUE(does(players[0], "joinTournament", {{"tournamentID", "1"}}));
}

// A cup starts on a Wednesday and lasts a day for each stage. Players have at least a day to apply for the
// next one.
TEST(Schedule, StartsEachCupAfterThePreviousOne) {
  const struct {
    int stages;
    std::int64_t days;  // from Monday to the next applications
  } cases[] = {{4, 7}, {5, 7}, {6, 8}, {7, 14}, {8, 14}};
  for (const auto& c : cases) {
    const std::int64_t week = 2800, monday = server::startOfWeek(week);
    const auto cup = [&](std::int64_t now) { return server::cupAt(now, week, c.stages); };
    EXPECT_EQ(cup(monday).nextApplications(), monday + c.days * DAY) << c.stages;
    EXPECT_EQ(cup(monday + 2 * DAY - 1).stage, 0);
    for (int stage = 1; stage <= c.stages + 1; ++stage)
      EXPECT_EQ(cup(monday + (stage + 1) * DAY).stage, stage);
  }
}

}
