/*
 * Runs complete games against a real server over HTTP and checks what both sides hold afterwards.
 * Each test gets a server with its own temporary data folder, and one or two `Machine` objects
 * that talk to it. A request only starts when it is sent: `await` then runs frames until the
 * callback has filled an optional. Some tests also open the server's database or files directly,
 * to prepare a case or to see what was stored.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/files.h"
#include "engine/testgame.h"
#include "net/client.h"
#include "player/estate.h"
#include "player/player.h"
#include "server/actions.h"
#include "server/server.h"
#include "store/dictionary.h"

namespace {

using net::Outcome;
using nlohmann::json;

// Owns a new temporary folder and deletes it with its contents at the end, also when a test fails.
struct Folder {
  Folder() {
    std::string name = (std::filesystem::temp_directory_path() / "server-test-XXXXXX").string();
    // `mkdtemp` overwrites the six X in place, so it needs a writable string, and `path` can be
    // set only afterwards.
    if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder");
    path = name;
  }
  ~Folder() { std::filesystem::remove_all(path); }
  std::filesystem::path path;
};

// A whole game, but for its window, that speaks to a real server.
struct Machine {
  // With id 0 the player isn't registered yet. Tests that don't deal with registration pass
  // `FIRST_PLAYER` or the number after it instead.
  explicit Machine(const net::Access& access, std::int64_t id = 0)
      : http(engine::makeHttp()),
        app(ports()),
        player({.now = [this] { return outside.clock.epoch(); }}, {}),
        texts("assets/texts", "en", "US"),
        client(app, player, texts, access) {
    outside.clock.start = std::time(nullptr);
    player.setSetting("id", id);
  }
  // Takes the ports of the test game but puts the real HTTP transport in place of its own. The
  // constructor calls this to build `app`, when only `outside` and `http` exist, so it must not
  // use other members. The values are matched by position and must keep the order of `Ports`.
  engine::Ports ports() {
    const engine::Ports& p = outside.app.ports();
    return {p.clock,   p.log,   *http,   p.sockets, p.system, p.screen,
            p.speaker, p.store, p.phone, p.folders, p.device};
  }
  // Frames until `outcome` has come.
  template <class T>
  void await(const std::optional<T>& outcome) {
    // The sleep gives the network real time to answer, while the game's clock moves by 1 a frame.
    // 5000 frames of at least 1 ms make a limit of 5 s or more.
    for (int frame = 0; !outcome && frame < 5000; ++frame) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      outside.clock.time += 1;
      app.frame();
    }
    // A failed `ASSERT_TRUE` leaves only this function, and the caller goes on. That is why `ask`
    // has a fallback for an outcome that never came.
    ASSERT_TRUE(outcome);
  }
  Outcome ask(const std::function<void(net::Client::Done)>& start) {
    std::optional<Outcome> outcome;
    start([&](Outcome came) { outcome = came; });
    await(outcome);
    return outcome.value_or(Outcome::failed);
  }
  Outcome ask(const char* action, std::string parameters = {}) {
    // `done` is copied into the callback, because the answer arrives after this lambda has
    // returned.
    return ask([&](auto done) {
      client.sendServerRequest(client, action, parameters, [done](const net::Answer& a) { done(a.outcome); });
    });
  }

  // The order of these members matters: `app` is built from `outside` and `http`, and `client`
  // from `app`, `player` and `texts`. They are destroyed in reverse, so `client` goes first.
  engine::TestGame outside;
  std::unique_ptr<engine::HttpTransport> http;
  engine::App app;
  player::Player player;
  core::Texts texts;
  net::Client client;
};

// `folder` must stay before `server`, which keeps its data there: so it exists earlier and is
// deleted later.
struct Servers : testing::Test {
  Folder folder;
  server::Server server{{.data = folder.path, .access = {.requestKey = "a", .deliveryKey = "b"}}};
};

TEST_F(Servers, TwoGamesAtOneServer) {
  Machine ann(server.access()), bob(server.access());
  EXPECT_EQ(ann.ask("launch"), Outcome::refused);  // not registered
  for (Machine* game : {&ann, &bob}) {
    EXPECT_EQ(game->ask([&](auto done) { game->client.registerUser(done); }), Outcome::value);
    EXPECT_EQ(game->ask([&](auto done) { game->client.updateMyData(done); }), Outcome::value);
    EXPECT_EQ(game->player.getSetting("top_bonus_last"), 0);
  }
  EXPECT_EQ(ann.player.getSetting("id"), server::FIRST_PLAYER);
  EXPECT_EQ(bob.player.getSetting("id"), server::FIRST_PLAYER + 1);

  // A second connection to the database that the running server uses, with a clock that stands at
  // 0.
  server::World world(folder.path / "server.db", [] { return 0; });
  server::addDelivery(world, bob.player.getSetting("id"), {{"badges", 7}});
  for (int start = 0; start < 2; ++start)  // it comes once
    for (Machine* game : {&ann, &bob}) game->ask([&](auto done) { game->client.checkDelivery(done); });
  // Both start with 1 badge. Bob's 7 make 8; a delivery given out twice would make 15.
  EXPECT_EQ(ann.player.getSetting("badges"), 1);
  EXPECT_EQ(bob.player.getSetting("badges"), 8);

  // Of the six values, 60, 90000 and 120 are kept; the empty one, "x" and -5 are dropped. As 60
  // itself isn't above 60, a count of 3 also shows that `due` isn't just the value sent.
  ann.ask("addMultipleUserNotifications", "notification=play&timeVals=60,,x,90000,-5,120");
  EXPECT_EQ(world.number("SELECT count(*) FROM reminders WHERE due > 60"), 3);
  bob.ask("clearUserNotifications");
  // Bob's request must leave Ann's reminders alone.
  EXPECT_EQ(world.number("SELECT count(*) FROM reminders"), 3);
  ann.ask("clearUserNotifications");
  EXPECT_EQ(world.number("SELECT count(*) FROM reminders"), 0);

  // The value waits at the server until Ann's next `updateMyData` fetches it.
  world.tell(ann.player.getSetting("id"), "stars", 9);
  ann.ask([&](auto done) { ann.client.updateMyData(done); });
  EXPECT_EQ(ann.player.getSetting("stars"), 9);
}

TEST_F(Servers, GivesGoodNamesOnce) {
  Machine ann(server.access(), server::FIRST_PLAYER), bob(server.access(), server::FIRST_PLAYER + 1);
  // Returns the server's verdict: 1 for accepted, 0 for a bad name, -1 for one in use. The other
  // numbers tell failures apart: 9 for an answer without a result, 8 for a failed request, 7 for
  // no answer in time.
  const auto rename = [](Machine& game, std::string_view name) {
    std::optional<int> result;
    game.client.sendServerRequest(
        game.client, "renameRequest", net::Form().add("new_name", name).text(),
        [&](const net::Answer& answer) { result = answer ? answer.body.value("result", 9) : 8; });
    game.await(result);
    return result.value_or(7);
  };
  bob.ask("launch");
  // Among these are names that are too short, have spaces at an end or two in a row, contain a
  // line break, broken UTF-8 or the right-to-left override U+202E, or are too long with 21
  // letters.
  for (const char* bad : {"", "ab", "   ", " Ann", "Ann ", "A  nn", "@Ann@", "An##1", "A\nnn", "\xC3nn\xC3",
                          "\xE2\x80\xAEnnA", "abcdefghijklmnopqrstu"})
    EXPECT_EQ(rename(ann, bad), 0) << bad;
  EXPECT_EQ(rename(ann, "Анна-Мария"), 1);
  EXPECT_EQ(rename(bob, "Анна-Мария"), -1);
  EXPECT_EQ(rename(ann, "O'Neill"), 1);
  // Names that differ only in case count as the same.
  EXPECT_EQ(rename(bob, "o'neill"), -1);
  // Renaming changes the name at the server; the game keeps the old one until it updates its data.
  EXPECT_EQ(ann.player.getText("username"), "Commander");
  ann.ask([&](auto done) { ann.client.updateMyData(done); });
  EXPECT_EQ(ann.player.getText("username"), "O'Neill");
}

TEST_F(Servers, BackupComesBackOnAnotherMachine) {
  Machine old(server.access(), server::FIRST_PLAYER), fresh(server.access(), server::FIRST_PLAYER + 1);
  // Quotes and an accented letter check that the name survives the whole way to the server and
  // back as a login.
  old.player.setSetting("username", "Ann \"the\" Éclair");
  old.player.setSetting("balance", 777);
  old.player.estate.buildings.add({.dict_building_id = 1, .level = 3});
  EXPECT_EQ(old.ask("saveGame", "gamedata={}"), Outcome::refused);  // no password yet
  EXPECT_EQ(old.ask("setPassword", "password=secret"), Outcome::value);
  EXPECT_EQ(old.ask([&](auto done) { old.client.updateMyData(done); }), Outcome::value);
  EXPECT_EQ(old.ask([&](auto done) { old.client.saveGameBackup(done); }), Outcome::value);

  const auto load = [&](std::string_view login, std::string_view password) {
    return fresh.ask([&](auto done) { fresh.client.loadGameBackup(login, password, done); });
  };
  const std::string name = old.player.getText("username");
  EXPECT_EQ(load(name, "guess"), Outcome::refused);
  // A login that looks like SQL must be compared as plain text, and so match nobody.
  EXPECT_EQ(load("' OR 1=1 --", "secret"), Outcome::refused);
  // The refused attempts must leave the game as it was, with the 150 it started with.
  EXPECT_EQ(fresh.player.getSetting("balance"), 150);
  EXPECT_EQ(load(name, "secret"), Outcome::value);
  EXPECT_EQ(fresh.player.getSetting("balance"), 777);
  // The backup brings its owner's id along, so the new machine goes on as the same player.
  EXPECT_EQ(fresh.player.getSetting("id"), server::FIRST_PLAYER);

  // SQLite may still hold the latest changes in the write-ahead log, so both files are searched
  // for the plain password. The log may be absent.
  const auto stored = engine::readFile(folder.path / "server.db"),
             log = engine::readFile(folder.path / "server.db-wal");
  EXPECT_EQ((*stored + log.value_or("")).find("secret"), std::string::npos);
}

TEST_F(Servers, FilesComeWholeOrNotAtAll) {
  const auto maps = folder.path / "static/local_maps";
  engine::writeFile(maps / "good.level", "return {}");
  engine::writeFile(maps / "bad.level", "<html>");
  // Lies one folder above the maps, where "../secret" would lead if the server followed it.
  engine::writeFile(folder.path / "static/secret.level", "return {}");
  server::Server files({.data = folder.path, .access = server.access()});
  Machine game(files.access(), server::FIRST_PLAYER);
  // The client asks this function whether a download is a level, so "<html>" is turned down
  // although the server delivers it.
  game.client.isLevel = [](std::string_view text) { return text.starts_with("return"); };
  const auto caches = game.app.ports().folders.caches;
  for (const auto& [level, isGood] :
       {std::pair("good", true), {"bad", false}, {"none", false}, {"../secret", false}}) {
    SCOPED_TRACE(level);
    std::optional<bool> found;
    game.client.getSingleLevel(game.client, level, [&](bool isThere) { found = isThere; });
    game.await(found);
    EXPECT_EQ(found, isGood);
    EXPECT_EQ(std::filesystem::exists(caches / (std::string(level) + ".level")), isGood);
  }
  // Neither finished nor rejected downloads may leave a temporary file behind.
  EXPECT_TRUE(std::filesystem::is_empty(game.app.ports().folders.temporary));
}

TEST_F(Servers, OneRewardADay) {
  Machine game(server.access(), server::FIRST_PLAYER);
  // Gives -1 if the field is missing, which none of the checks below expects.
  const auto ask = [&](const char* action, const char* field) {
    std::optional<json> answer;
    game.client.sendServerRequest(game.client, action, {},
                                  [&](const net::Answer& came) { answer = came.body; });
    game.await(answer);
    return answer->value(field, -1);
  };
  EXPECT_EQ(ask("checkDailyReward", "time_left"), 0);
  EXPECT_EQ(ask("getDailyReward", "result"), 1);
  EXPECT_EQ(ask("getDailyReward", "result"), 0);
  // A day has 86,400 s, so the test may take almost 400 s before this fails.
  EXPECT_GT(ask("checkDailyReward", "time_left"), 86'000);
}

TEST_F(Servers, GiftsAndCodesGoToOnePlayer) {
  Machine ann(server.access(), server::FIRST_PLAYER), bob(server.access(), server::FIRST_PLAYER + 1);
  const auto ask = [](Machine& game, const char* action, std::string parameters) {
    std::optional<json> answer;
    game.client.sendServerRequest(game.client, action, std::move(parameters),
                                  [&](const net::Answer& came) { answer = came.body; });
    game.await(answer);
    return answer.value_or(nullptr);
  };
  // Gifts are addressed by name, so both must have told the server theirs first. Eve never did,
  // and a gift to her gets 0.
  for (Machine* game : {&ann, &bob}) {
    game->player.setSetting("username", game == &ann ? "Ann" : "Bob");
    game->ask("launch");
  }
  const std::string gift = R"(present_data={"gadget_id":1,"unit_id":5,"general_id":28}&target_name=)";
  EXPECT_EQ(ask(ann, "sendPresent", gift + "Eve")["result"], 0);
  EXPECT_EQ(ask(ann, "sendPresent", gift + "Bob")["result"], 1);
  EXPECT_TRUE(ask(ann, "checkPresents", {}).empty());
  const json waiting = ask(bob, "checkPresents", {});
  ASSERT_EQ(waiting.size(), 1);
  EXPECT_EQ(waiting[0]["unit_id"], 5);
  EXPECT_EQ(waiting[0]["sender_info"]["name"], "Ann");
  const std::string id = "present_id=" + waiting[0]["id"].dump();
  // Only the receiver can take the gift, and only once. Ann's attempt must not use it up.
  EXPECT_EQ(ask(ann, "getPresent", id)["result"], 0);
  EXPECT_EQ(ask(bob, "getPresent", id)["result"], 1);
  EXPECT_EQ(ask(bob, "getPresent", id)["result"], 0);

  // The new code starts with status 1 and has to go through 2 to reach 3.
  const std::string code =
      "code=" +
      ask(ann, "genPromo", "target_id=1&status=1&prefix=YUB&prize_id=1&prize_number=30&time=60")["code"]
          .get<std::string>();
  EXPECT_EQ(ask(bob, "checkPromo", code)["prize_count"], 30);
  EXPECT_EQ(ask(bob, "updatePromo", code + "&status=3")["is_valid"], 0);  // not active yet
  EXPECT_EQ(ask(bob, "updatePromo", code + "&status=2")["is_valid"], 1);
  EXPECT_EQ(ask(ann, "checkPromo", code)["status"], 2);
  // Bob took the code to status 2, so Ann can't finish it, but he can.
  EXPECT_EQ(ask(ann, "updatePromo", code + "&status=3")["is_valid"], 0);
  EXPECT_EQ(ask(bob, "updatePromo", code + "&status=3")["is_valid"], 1);
  EXPECT_EQ(ask(bob, "checkPromo", code)["status"], 3);
  EXPECT_EQ(ask(bob, "checkPromo", "code=x")["is_valid"], 0);
}

TEST_F(Servers, StrangersAreTurnedAway) {
  net::Access guessed = server.access();
  guessed.requestKey = "guess";
  Machine stranger(guessed, server::FIRST_PLAYER);
  EXPECT_EQ(stranger.ask("launch"), Outcome::refused);
  Machine player(server.access(), server::FIRST_PLAYER);
  EXPECT_EQ(player.ask("launch"), Outcome::value);
  EXPECT_EQ(player.ask("getClanRatings"), Outcome::refused);  // not offered
  // A request of 30 MB must fail, and the launch after it shows that the server still works.
  EXPECT_EQ(player.ask("launch", "a=" + std::string(30'000'000, 'x')), Outcome::failed);
  EXPECT_EQ(player.ask("launch"), Outcome::value);
}

}
