/*
 * Checks who can open a stored backup, which device may replace it, and that a lost row doesn't
 * free a player's id. Players are enrolled and send requests through ask, while db gives direct
 * access to the tables for states that requests refuse or can't create. Each backup holds a
 * telling number in its settings, so a loaded one shows where it came from. The order of calls is
 * part of the second test, because each save or load decides whether the other device may upload
 * next.
 */
#include <gtest/gtest.h>

#include "server/goods.h"
#include "tests/server/server_test.h"

namespace {

using server::json;
using StoredBackup = ServerTest;
using Registration = ServerTest;

TEST_F(StoredBackup, OpensOnlyForItsOwner) {
  // Max's name begins with Bob's id, so bob must be enrolled first. Ian gets no password and no
  // backup: he is the stranger who tries the logins of the others.
  const std::int64_t ann = enrol("Анна"), bob = enrol("Bob"), eve = enrol("Eve"), ian = enrol("Ian"),
                     max = enrol(text(bob) + " Max");
  for (const std::int64_t player : {ann, bob, eve, max}) {
    ask(player, "setPassword", {{"password", "1234"}});
    ask(player, "saveGame", {{"gamedata", R"({"settings": [)" + text(player) + "]}"}});
  }
  // Returns the number stored in the backup, which is its owner's id, or 0 if the server doesn't
  // hand one over.
  const auto load = [&](std::int64_t player, const std::string& login, const char* edition = "1") {
    const json answer =
        ask(player, "loadGame", {{"login", login}, {"password", "1234"}, {"game_party", edition}});
    return answer["result"] == 1 ? answer["save_data"]["settings"][0].get<std::int64_t>() : 0;
  };
  db.run("INSERT OR REPLACE INTO passwords (player, salt, digest) VALUES (?, 'salt', ?)", ann,
         "457b01a0f61697250083c598f7b8a8fdd35ab67d9b7c158e2cfb4718806b4ce0");
  // The login is in capitals while the name was registered as "Анна", so this also checks that
  // case is ignored outside ASCII.
  EXPECT_EQ(load(ian, "АННА"), ann) << "an old hash, made in fewer rounds, must open the backup";
  EXPECT_EQ(ask(eve, "renameRequest", {{"new_name", text(bob)}})["result"], -1)
      << "another player's id must not become a name";
  // The request above has just refused this name, so it is written directly. Now the same text is
  // Bob's id and Eve's name, and the id must win.
  db.run("UPDATE players SET folded = ? WHERE id = ?", text(bob), eve);  // named by an older server
  EXPECT_EQ(load(ian, text(bob)), bob) << "the player's id must also be a login";
  EXPECT_EQ(load(ian, text(bob) + " Max"), max) << "a name may begin with another player's id";
  EXPECT_EQ(load(ian, "Bob", "2"), 0) << "a backup of another edition must not be loaded";
  for (const auto& [password, edition] : {std::pair("1234", 1), {"1235", 0}})
    EXPECT_EQ(ask(ian, "loadGame", {{"login", "Bob"}, {"password", password}, {"game_party", "2"}})
                  .value("edition", 0),
              edition)
        << "only a player with the right password may learn the backup's edition";

  // Hostile backups: a purchase that is too long, and nesting that is too deep to copy.
  const std::string deep = std::string(1'000'000, '[') + std::string(1'000'000, ']');
  // The count covers the whole table, so the order matters: the oversized goods must leave it at
  // 0, and the deeply nested entry, whose goods are empty, must then raise it to 1.
  for (const auto& [goods, more, noted] :
       {std::tuple(std::string(20'000, '\0'), std::string("0"), 0), {"", deep, 1}}) {
    const std::string credited =
        R"([{"receipt": "a", "key": "b", "goods": )" + json(goods).dump() + R"(, "more": )" + more + "}]";
    // The value of this setting is JSON inside a string, so it is put together as text and escaped
    // by the outer dump.
    const json orders{{"var", "orders"}, {"text", R"({"credited": )" + credited + "}"}};
    ask(bob, "saveGame", {{"gamedata", json{{"settings", {bob, orders}}}.dump()}});
    EXPECT_EQ(db.number("SELECT count(*) FROM paid_goods"), noted);
  }

  // Before names had to be chosen, all players had the same one.
  for (const std::int64_t player : {bob, eve}) {
    db.run("UPDATE players SET is_named = 0 WHERE id = ?", player);
    players[player].name = "Commander";
    ask(player, "launch");
  }
  EXPECT_EQ(load(ian, "Commander"), 0) << "a name that two players have is no login";
  EXPECT_EQ(load(ian, text(bob)), bob);
  EXPECT_EQ(ask(ian, "findPlayer", {{"target_name", "Commander"}})["result"], 0)
      << "a name that two players have must find neither";
  EXPECT_EQ(ask(ian, "renameRequest", {{"new_name", "commander"}})["result"], -1)
      << "Ian must not get a name that other players still use";
}

// The player builds on the phone and presses "Save". When the tablet starts, it uploads its older game, which has as
// many battles, before the player can load the newer one.
TEST_F(StoredBackup, WaitsForLoadAfterSave) {
  const std::int64_t ann = enrol("Ann");
  // The battle count is the same by default, so it can't tell which game is newer. The number in
  // game marks the version that a device uploads.
  const auto on = [&](const char* device, const char* action, int game = 0, const char* battles = "5") {
    return ask(ann, action,
               {{"device", device},
                {"battles", battles},
                {"login", "Ann"},
                {"password", "1234"},
                {"gamedata", R"({"settings": [)" + text(game) + "]}"}});
  };
  // An accepted upload is answered with something other than a JSON object, while a blocked one
  // gets an object.
  const auto uploads = [&](const char* device, int game) {
    return !on(device, "saveGame", game).is_object();
  };
  const auto hasDelivery = [&](const char* device) {
    const net::FormFields fields{{"device", device}, {"battles", "5"}};
    return !server::nextDelivery(db, {"", ann, fields}, "key").empty();
  };
  server::addDelivery(db, ann, {{"badges", 7}});
  for (const char* device : {"tablet", "phone"}) {
    on(device, "setPassword");
    EXPECT_TRUE(uploads(device, 1));
  }
  on("tablet", "setPassword", 0, "4");  // this game is behind, so the phone's stays the saved one
  on("phone", "loadGame");              // only to see whether it works
  EXPECT_TRUE(uploads("phone", 2));
  EXPECT_FALSE(uploads("tablet", 1));
  EXPECT_FALSE(hasDelivery("tablet")) << "the goods would be lost when the player loads the newer game";
  // Getting 2 also proves that the tablet's refused upload of 1 hasn't overwritten the phone's
  // game.
  EXPECT_EQ(on("tablet", "loadGame")["save_data"]["settings"][0], 2);
  EXPECT_TRUE(hasDelivery("tablet"));
  EXPECT_TRUE(uploads("tablet", 3));
  EXPECT_TRUE(uploads("phone", 4)) << "the player goes on with the phone, and has saved nothing since";

  const std::int64_t bob = enrol("Bob");
  ask(bob, "setPassword", {{"password", "5678"}});
  ask(bob, "saveGame", {{"gamedata", R"({"settings": []})"}});
  // Saves on the phone again, which blocks the tablet until it loads a game.
  on("phone", "setPassword");
  EXPECT_FALSE(uploads("tablet", 5));
  ask(ann, "loadGame", {{"device", "tablet"}, {"login", "Bob"}, {"password", "5678"}});
  EXPECT_TRUE(uploads("tablet", 5)) << "Bob's game is about to replace it";
}

TEST_F(Registration, GivesNoIdTwiceAfterARestore) {
  now = 1'800'000'000;
  enrol("Ann");
  now += 60;
  const std::int64_t bob = enrol("Bob");
  // Ann's row is now the last one, so an id taken as the highest row plus one could repeat Bob's.
  db.run("DELETE FROM players WHERE id = ?", bob);  // the copy is older than Bob's registration
  now += 60;
  const std::int64_t eve = enrol("Eve");
  EXPECT_NE(eve, bob) << "Eve must not get Bob's id, because the server would refuse Bob's secret";
  // With no rows left, nothing in this table tells which ids were given out, and yet the next one
  // must be higher than Eve's.
  db.run("DELETE FROM players");  // as if the server had lost its database
  now += 60;
  EXPECT_GT(enrol("Ian"), eve);
}

}
