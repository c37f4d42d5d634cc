/*
 * Plays duels by calling the server's actions directly, without a network or client. Each request
 * goes through `ask` to one `World`, whose time is the field `now`, so a test can move to the next
 * day by adding seconds. A battle starts with a search, whose `request_id` then identifies it in
 * later requests for its data or its result.
 */
#include <gtest/gtest.h>

#include "server/actions.h"
#include "server/rivals.h"

namespace {

using server::json;

struct Duels : testing::Test {
  std::int64_t now = 1'700'000'000;
  server::World world{"", [this] { return now; }, "data/main.db"};
  // Members are initialised in the order of their declaration. The ids come from `world`, and
  // `world` reads `now`, so neither may move below this line.
  const std::int64_t ann = enrol(), bob = enrol();

  std::int64_t enrol() { return server::act(world, {"registerUser", 0, {}})["id"]; }

  json ask(std::int64_t player, const char* action, net::Fields fields = {}) {
    fields.insert({{"username", player == ann ? "Ann" : "Bob"}, {"game_party", "1"}, {"avatar", "4"}});
    return server::act(world, {action, player, fields});
  }
};

TEST_F(Duels, AnArmyMeetsOneOfItsStrength) {
  const net::ArmyList own{{1, 5, true, 2, 3}, {1, 5, true, 4, 4}, {2, 31, false, 9, 9}, {3, 14, false, 1, 1}};
  const json search = ask(ann, "findOpponent", {{"army", net::writeArmy(own)}, {"general", "{\"level\":4}"}});
  ASSERT_EQ(search["fake_battle"], 1);
  const net::Fields battle{{"battle_id", search["request_id"].dump()}};
  EXPECT_TRUE(ask(bob, "getBattleData", battle).contains("refused")) << "not his battle";
  const json record = ask(ann, "getBattleData", battle);
  EXPECT_EQ(record, ask(ann, "getBattleData", battle)) << "asked twice, it is the same battle";
  EXPECT_EQ(net::readArmy(record["army1"].get<std::string>()), own);

  const auto enemy = net::readArmy(record["army2"].get<std::string>());
  ASSERT_TRUE(enemy && enemy->size() == own.size());
  for (std::size_t i = 0; i < own.size(); ++i) {
    const auto read = [&](const char* column, int unit) {
      return world.game->number("SELECT " + std::string(column) + " FROM units WHERE id = ?", unit);
    };
    // The integer division drops the last digit, so types 21 and 24 would match, but 21 and 31
    // wouldn't. Each enemy unit must match the own unit at the same index.
    EXPECT_EQ(read("type", (*enemy)[i].unit) / 10, read("type", own[i].unit) / 10);
    EXPECT_EQ(read("country", (*enemy)[i].unit), record["player_data2"]["party"]);
    EXPECT_LE(std::abs(read("build_price", (*enemy)[i].unit) - read("build_price", own[i].unit)), 6);
  }
  for (const char* broken : {"", "{1,2}", "{1,5,0,1,1}{", "{9,5,0,1,1}", "[{\"unitGroup\":1}]"})
    EXPECT_TRUE(ask(ann, "findOpponent", {{"army", broken}}).contains("refused")) << broken;
}

TEST_F(Duels, VictoriesCountOnceForListsAndQuests) {
  // Reports each battle three times: two victories and then a defeat. Only the first report may
  // count, so 20 calls must give 20 victories, not 40.
  const auto win = [&](std::int64_t player) {
    const json search = ask(player, "findOpponent", {{"army", "{1,5,1,1,1}"}});
    const net::Fields report{{"battle_id", search["request_id"].dump()}, {"kills", "[100,100,0]"}};
    for (int twice = 0; twice < 2; ++twice) ask(player, "iWin", report);
    ask(player, "botFail", report);
  };
  for (int i = 0; i < 20; ++i) win(ann);
  const json place = ask(ann, "getMyRating");
  EXPECT_EQ(place["wins_daily"], 20);
  EXPECT_EQ(place["rating_daily"], 1);
  EXPECT_EQ(ask(ann, "getRating", {{"type", "daily"}})[0]["name"], "Ann");
  EXPECT_EQ(ask(bob, "getMyRating")["wins_total"], 0);

  const json quests = ask(ann, "getMyQuests");
  ASSERT_EQ(quests.size(), 3u);
  const net::Fields first{{"quest_id", quests[0]["id"].dump()}};
  // The victories above must have completed this quest, otherwise the reward below would be
  // refused to Ann as well.
  EXPECT_EQ(quests[0]["mission_count_current"], quests[0]["mission_count"]);
  EXPECT_EQ(ask(bob, "getQuestReward", first)["result"], 0) << "he hasn't won";
  EXPECT_EQ(ask(ann, "getQuestReward", first)["reward_unit_id"], quests[0]["reward_id"]);
  EXPECT_EQ(ask(ann, "getQuestReward", first)["result"], 0) << "taken";
  EXPECT_EQ(ask(ann, "getMyQuests").size(), 2u);
  // A day later, the daily victories start at 0 again and the taken quest has been replaced, so
  // there are three once more.
  now += 86'400;
  EXPECT_EQ(ask(ann, "getMyQuests").size(), 3u);
  EXPECT_EQ(ask(ann, "getMyRating")["wins_daily"], 0);
}

}
