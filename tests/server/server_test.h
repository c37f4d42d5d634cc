// Players on a server whose clock the test sets.
#pragma once
#include <gtest/gtest.h>

#include "server/actions.h"

// Requests go straight to `server::dispatch`, without a network. Except for the registration, the
// helpers go through `ask`, which adds what a client sends with each request.
struct ServerTest : testing::Test {
  // Day 0 of Unix time was a Thursday, and so is a day 2,800 whole weeks later. Three days before
  // it is a Monday at midnight, UTC.
  static constexpr std::int64_t MONDAY = 2'800 * 7 * server::DAY - 3 * server::DAY;
  std::int64_t now = MONDAY + 3600;
  // The database reads `now` through this function, so a test moves the server's time by a plain
  // assignment.
  server::ServerDatabase db{"", [this] { return now; }, "data/main.db"};

  struct Player {
    std::int64_t id = 0;
    std::string name;
    std::vector<std::int64_t> parcels;  // numbers of the parcels that the client reports as received
  };
  std::map<std::int64_t, Player> players;

  std::int64_t enrol(std::string name) {
    const std::int64_t id = server::dispatch(db, {"registerUser", 0, {}})["id"];
    // The entry must exist before the first `ask`, which takes the player's name from it.
    players[id] = {id, std::move(name), {}};
    EXPECT_EQ(ask(id, "renameRequest", {{"new_name", players[id].name}})["result"], 1);
    return id;
  }
  server::json ask(std::int64_t player, const char* action, net::FormFields fields = {}) {
    // `insert` keeps fields that the caller has passed, so a test can replace any of these
    // defaults. The list of parcels below is assigned, and so always comes from `players`.
    fields.insert({{"username", players[player].name},
                   {"game_party", "1"},
                   {"avatar", "4"},
                   {"country", "PL"},
                   {"rewards", "[2,4,4,99]"}});
    fields[std::string(net::PARCELS)] = server::json(players[player].parcels).dump();
    return server::dispatch(db, {action, player, fields});
  }
  bool does(std::int64_t player, const char* action, net::FormFields fields = {}) {
    const server::json answer = ask(player, action, std::move(fields));
    return answer.is_object() && answer.value("result", 0) == 1;
  }
  static std::string text(std::int64_t number) { return std::to_string(number); }

  // Fights a battle against a bot, even if `terms` names a player as the opponent.
  std::int64_t fight(std::int64_t player, bool isWon = true, net::FormFields terms = {}) {
    terms.insert({{"army", "{1,5,1,1,1}"}, {"try", "9"}});
    const std::int64_t battle = ask(player, "findOpponent", std::move(terms))["request_id"];
    EXPECT_EQ(ask(player, "getBattleData", {{"battle_id", text(battle)}})["status"], 1);
    // Each battle moves the clock on by five minutes. Tests that need an exact time set `now`
    // again afterwards.
    now += 300;
    ask(player, isWon ? "iWin" : "botFail", {{"battle_id", text(battle)}, {"kills", "[5,5,0]"}});
    return battle;
  }
  std::vector<std::int64_t> membersOf(std::int64_t clan) {
    std::vector<std::int64_t> ids;
    // The player with the lowest number asks, whether or not they belong to the clan.
    const server::json info = ask(players.begin()->first, "getClanFullInfo", {{"clan_id", text(clan)}});
    for (const server::json& one : info["members_list"]) ids.push_back(one["id"]);
    return ids;
  }
  std::int64_t clanOf(std::int64_t player) { return ask(player, "getMyData")["clan_id"]; }
};
