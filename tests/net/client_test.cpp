/*
 * Checks the client against a simulated server: signatures, accounts, cached answers, deliveries,
 * backups, repeated reports, downloads and the error log. A test prepares the answer for an
 * address, lets the client send, and calls run(), because callbacks get their answers only while
 * the game runs. An answer stays in force until the test sets another. The checks then read
 * game.requests for what was sent, game.log for complaints, and the player's settings for what was
 * stored. Status 0 stands for no answer at all.
 */
#include <gtest/gtest.h>

#include <set>

#include "api/battles.h"
#include "api/clans.h"
#include "api/goods.h"
#include "api/reports.h"
#include "engine/files.h"
#include "net/client_pack.h"
#include "net/credentials.h"
#include "net/error_log.h"
#include "net/expedited_request.h"
#include "player/army.h"
#include "player/device_data.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/unit_sheet.h"
#include "tests/net/player.h"

namespace {

// An answer to getMyData that the client accepts. The ends of wars are given in seconds from now,
// so 20 is stored as now + 20. The server time falls on 14 November 2023, the day with which the
// tests check signatures.
json refresh() {
  return {{"clan_war_start", 10},
          {"clan_war_end", 20},
          {"tournament_start", 0},
          {"top_bonus_last", -9e12},
          {"server_time", 1'700'000'000}};
}

TEST(Protocol, EncodesAndParsesForms) {
  // The underscore is encoded, too, and a line break is sent as CR LF. The accented letter gives
  // two bytes of UTF-8.
  EXPECT_EQ(net::urlEncode("a b&c=d_é\n"), "a+b%26c%3Dd%5F%C3%A9%0D%0A");
  // Empty parts between the signs & are skipped. If a name comes twice, the last value wins, so
  // lang is ru. The text must survive encoding and parsing unchanged.
  const auto fields =
      net::parseForm("&lang=en&" + net::Form().add("text", "a b&c=%").add("n", -5).text() + "&lang=ru&");
  ASSERT_TRUE(fields);
  EXPECT_EQ(*fields, (net::FormFields{{"lang", "ru"}, {"text", "a b&c=%"}, {"n", "-5"}}));
}

// Game and server may be built by different compilers. So the test compares the signatures with those that
// another program has computed.
TEST(Protocol, SignsFormsTheSameWithEachCompiler) {
  const std::string start = "&id=7&auth_number=1&auth_hash=", end = "&action=launch";
  const std::string form = start + "d249b0570d047c042ef99842ba9e806f" + end;
  // The form comes with an empty number and an empty hash, and signForm() fills in both at their
  // places.
  EXPECT_EQ(net::signForm("&id=7&auth_number=&auth_hash=" + end, "key", 1, "2024-12-31", 7), form);
  EXPECT_TRUE(net::isSigned(form, "key", "2024-12-31"));
  EXPECT_TRUE(net::isSigned(start + "6a59056c270947783e0262d829a4f114" + end, "key", "2024-12-31"))
      << "signatures of earlier clients must stay valid";
  // Only the last digit differs from the valid signature above.
  EXPECT_FALSE(net::isSigned(start + "6a59056c270947783e0262d829a4f115" + end, "key", "2024-12-31"));
}

TEST(Connection, SignsEachRequest) {
  Player player;
  player.client.send(api::SendStatsHelp{14});
  const auto fields = player.sent();
  const std::string sent = player.game.requests.back().body;
  // The signature depends on the key and the day, so the next day or a longer key makes it
  // invalid.
  EXPECT_TRUE(net::isSigned(sent, "key", "2023-11-14"));
  EXPECT_FALSE(net::isSigned(sent, "key", "2023-11-15"));
  EXPECT_FALSE(net::isSigned(sent, "key and secret", "2023-11-14"));
  for (const char* part : {"help_id=14", "action=sendStatsHelp", "&id=7124200", "auth_number=1"}) {
    std::string changed = sent;
    // Raises the last character of the part by one, so help_id=14 becomes help_id=15. The
    // signature must cover each of these fields, or a changed form would still count as signed.
    ++changed.at(changed.find(part) + std::string_view(part).size() - 1);
    EXPECT_FALSE(net::isSigned(changed, "key", "2023-11-14")) << part;
  }
  EXPECT_EQ(fields.at("norestore"), "10");

  player.client.send(api::FindOpponent{});
  EXPECT_EQ(player.sent().at("extra"), "1");
  EXPECT_FALSE(player.sent().contains("username")) << "this request must not contain the player's data";
  EXPECT_EQ(player.client.lastServerRequest(), "findOpponent");
}

// The server accepts the numbers of signatures only in rising order. If another device of this player has
// used a higher one, the request is sent again with a still higher one.
TEST(Connection, NumbersRequestsInRisingOrder) {
  Player player;
  // Compared as numbers, because as texts "9" would come after "10".
  const auto number = [&] { return std::stoll(player.sent().at("auth_number")); };
  player.client.send(api::Launch{});
  const std::int64_t first = number();
  player.client.send(api::Launch{});
  EXPECT_GT(number(), first);
  // The refusal tells the highest number used so far. While the game runs, the client must repeat
  // the request with a number above it.
  player.answers(R"({"refused":"an old signature","number":9000000000000})");
  player.client.send(api::Launch{});
  player.game.run(100);
  EXPECT_GT(number(), 9'000'000'000'000);
}

TEST(Account, RegistersAsSoonAsTheServerAnswers) {
  Player player;
  // An id of 0 means that the player isn't registered yet.
  player.player.setSetting("id", 0);
  player.answers("", 0);
  player.client.account.registerUser();
  // Neither silence nor a refusal may end the attempts. The client goes on by itself, so the test
  // calls registerUser() only once.
  player.game.run(30'000);
  player.answers(R"({"refused":"too many new players"})");
  player.game.run(60'000);
  EXPECT_EQ(player.player.getSetting("id"), 0);
  player.answers(R"({"id":7124160,"secret":"a"})");
  player.game.run(60'000);
  EXPECT_EQ(player.player.getSetting("id"), 7'124'160);
  // After the registration, the client asks for the player's data without being told to.
  EXPECT_EQ(player.client.lastServerRequest(), "getMyData");
  const std::size_t requests = player.game.requests.size();
  // Over three minutes of silence show that the attempts have stopped after the success.
  player.game.run(200'000);
  EXPECT_EQ(player.game.requests.size(), requests);
}

TEST(Account, LoadsAClanAgainAfterItHasRefusedThePlayer) {
  Player player;
  player.player.setSetting("clan_id_temp", 7);
  // Returns how many requests one question about the clan causes: 1 if it goes to the server, 0 if
  // a cached answer is used.
  const auto requestsForClan = [&] {
    const std::size_t before = player.game.requests.size();
    player.client.ask(player.client.account, api::GetClanFullInfo{7}, [](const auto&) {});
    player.game.run(100);
    return player.game.requests.size() - before;
  };
  player.answers(api::textOf(api::GetClanFullInfo::Answer{.id = 7}));
  EXPECT_EQ(requestsForClan(), 1u);
  EXPECT_EQ(requestsForClan(), 0u) << "the answer is cached";
  json refused = refresh();
  // The player's data now name no clan in clan_id_temp, where 7 was stored. This makes the cached
  // answer about clan 7 outdated.
  refused["clan_id_temp"] = 0;
  player.answers(refused.dump());
  player.client.account.getMyData();
  player.game.run(100);
  EXPECT_EQ(requestsForClan(), 1u);
}

// The player has an id and a secret on each server. The secret isn't among the player's data.
TEST(Connection, HasItsOwnCredentialsOnEachServer) {
  engine::TestGame game;
  // One start of the game on a device, connected to one server. Each visit has a new player, but
  // the device is shared, so what earlier visits stored there is found again.
  struct Visit {
    Visit(engine::TestGame& device, std::string server, std::int64_t id = 0)
        : player({.now = [&device] { return device.clock.epoch(); }}, dictionary()),
          texts("assets/texts", "en", "US") {
      // The id must be set before the client is created, because the client decides at its
      // creation whether this id belongs to its server.
      player.setSetting("id", id);
      client.emplace(
          device.app, player, texts,
          net::Access{.address = "http://server", .requestKey = "key", .server = std::move(server)});
    }
    player::Player player;
    core::Texts texts;
    // Optional, so that the constructor can create it after the id was set.
    std::optional<net::Client> client;
  };
  // Registers the visitor with the given answer. The secret must not get into a backup, so its
  // text is searched for there.
  const auto enrol = [&](Visit& visit, const char* answer) {
    game.answers["http://server" + std::string(net::GATEWAY)] = {200, answer};
    visit.client->account.registerUser();
    game.run(0);
    EXPECT_EQ(visit.player.makeBackup().dump().find("5ecret"), std::string::npos);
  };
  EXPECT_EQ(Visit(game, std::string(net::EMBEDDED_SERVER), 7'124'151).player.getSetting("id"), 7'124'151)
      << "players from before there were secrets must keep their id on the server inside the game";
  Visit common(game, "common", 7'124'151);
  EXPECT_EQ(common.player.getSetting("id"), 0)
      << "an id from the server inside the game must not be used on another server";
  enrol(common, R"({"id":7124160,"secret":"5ecret"})");
  EXPECT_EQ(common.player.getSetting("id"), 7'124'160);
  common.client->send(api::Launch{});
  // The key of a registered player is the common key followed by the secret.
  EXPECT_TRUE(net::isSigned(game.requests.back().body, "key5ecret", "2023-11-14"));
  // The id 5 has no credentials on this server, so the stored id replaces it. The third server has
  // no stored id, so the result there is 0.
  EXPECT_EQ(Visit(game, "common", 5).player.getSetting("id"), 7'124'160);
  EXPECT_EQ(Visit(game, "third", 5).player.getSetting("id"), 0);
  // Stores a second player's credentials for the same server. From then on, both ids are known
  // there and each is kept, instead of being replaced by the first one.
  EXPECT_TRUE(common.client->connection.credentialStore.prepare({7'124'170, "his"}));
  for (const std::int64_t loaded : {7'124'160, 7'124'170})
    EXPECT_EQ(Visit(game, "common", loaded).player.getSetting("id"), loaded);

  Visit own(game, std::string(net::EMBEDDED_SERVER));
  enrol(own, R"({"id":7124161,"secret":"5ecret"})");
  // Loads a backup of the player `loaded` on the common server while `replaced` is playing, and
  // returns the id with which the game would then start on the embedded server.
  const auto ownIdAfterLoading = [&](std::int64_t loaded, std::int64_t replaced) {
    const std::string answer = R"({"result":1,"save_data":{},"id":)" + std::to_string(loaded) + '}';
    game.answers["http://server" + std::string(net::GATEWAY)] = {200, answer};
    Visit visit(game, "common", replaced);
    visit.client->backup.loadGameBackup("Ann", "", [](net::Backup::Result, int) {});
    game.run(0);
    return Visit(game, std::string(net::EMBEDDED_SERVER), loaded).player.getSetting("id");
  };
  EXPECT_EQ(ownIdAfterLoading(7'124'170, 7'124'160), 0)
      << "a friend's game would replace the player's backup on the server inside the game";
  // Here the player returns from the other game to their own one, so their id on the embedded
  // server is valid again.
  EXPECT_EQ(ownIdAfterLoading(7'124'160, 7'124'170), 7'124'161);

  // The server no longer knows the player, so the game registers them again.
  game.answers["http://server" + std::string(net::GATEWAY)] = {403, R"({"refused":"unknown player"})"};
  common.client->send(api::Launch{});
  game.run(0);
  EXPECT_EQ(net::parseForm(game.requests.back().body)->at("action"), "registerUser");
}

// A request must lead to one call of its handler, whatever comes back, and to none if its owner is
// gone. Only a missing answer counts as an http_error, while every failed outcome is logged.
TEST(Client, AnswersEachRequestOnce) {
  struct {
    const char* what;
    int status;
    std::string body;
    Outcome outcome;
    int errors;  // counted in http_error
  } const cases[] = {{"a value", 200, "[1]", Outcome::value, 0},
                     {"nothing to say", 200, "null", Outcome::value, 0},
                     {"a refusal", 200, R"({"refused":"why"})", Outcome::refused, 0},
                     {"an error page", 502, "<html>", Outcome::failed, 0},
                     {"no answer", 0, "", Outcome::failed, 1},
                     {"endless depth", 200, std::string(500'000, '['), Outcome::failed, 0},
                     {"endless length", 200, '"' + std::string(2'000'000, 'x') + '"', Outcome::failed, 0}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Player player;
    player.answers(c.body, c.status);
    int calls = 0;
    engine::Owner window(player.game.app);
    // Optional, so that reset() can end this owner while its request is still on the way.
    std::optional<engine::Owner> closed(player.game.app);
    player.client.ask(window, api::Launch{}, [&](const api::Result<api::Launch>& answer) {
      ++calls;
      EXPECT_EQ(answer.outcome(), c.outcome);
    });
    player.client.ask(*closed, api::Launch{}, [&](const api::Result<api::Launch>&) { FAIL(); });
    closed.reset();
    // The handler must not run inside ask(), even if the answer is ready.
    EXPECT_EQ(calls, 0);
    player.game.run(100);
    EXPECT_EQ(calls, 1);
    // Two requests were sent. The one whose owner is gone counts as well, both here and in the
    // log.
    EXPECT_EQ(player.player.getSetting("http_error"), c.errors * 2);
    EXPECT_EQ(player.game.log.size(), c.outcome == Outcome::failed ? 2u : 0u);
  }

  // A change makes cached answers outdated, even if the window that has asked for the change is closed.
  Player player;
  player.answers("[]");
  engine::Owner page(player.game.app);
  std::optional<engine::Owner> closed(player.game.app);
  // Returns the number of all requests so far, so an unchanged number means that the cache has
  // answered.
  const auto look = [&] {
    player.client.ask(page, api::GetRating{}, [](const api::Result<api::GetRating>&) {});
    player.game.run(100);
    return player.game.requests.size();
  };
  EXPECT_EQ(look(), 1u);
  EXPECT_EQ(look(), 1u) << "the answer is cached";
  player.client.ask(*closed, api::BotFail{}, [](const api::Result<api::BotFail>&) { FAIL(); });
  closed.reset();
  player.game.run(100);
  // The three requests are the first rating, the change and the new rating.
  EXPECT_EQ(look(), 3u);

  Player stranger;
  stranger.player.setSetting("id", 0);
  Outcome outcome = Outcome::value;
  // Without an id there is nothing to ask for: the handler hears `unsent` and no request is made.
  stranger.client.updateMyData([&](Outcome got) { outcome = got; });
  stranger.game.run(0);
  EXPECT_EQ(outcome, Outcome::unsent);
  EXPECT_TRUE(stranger.game.requests.empty());
}

TEST(Account, StoresThePlayersDataFromTheServer) {
  Player player;
  json answer = refresh();
  // A number may come as a text, so "12" is stored as 12. A null leaves the stored clan 5 as it
  // is. The name is stored as username.
  answer.update({{"stars", "12"}, {"clan_id", nullptr}, {"lock_username", 1}, {"name", "Ann"}});
  player.answers(answer.dump());
  player.player.setSetting("clan_id", 5);
  player.client.updateMyData();
  player.game.run(0);
  const std::int64_t now = player.game.clock.epoch();
  EXPECT_EQ(player.player.getSetting("stars"), 12);
  EXPECT_EQ(player.player.getSetting("clan_id"), 5);
  EXPECT_EQ(player.player.getText("username"), "Ann");
  EXPECT_EQ(player.player.getSetting("clan_war_end"), now + 20);
  // A time of 0 stays 0 instead of becoming the present time. The huge negative time of refresh()
  // becomes 0 as well.
  EXPECT_EQ(player.player.getSetting("tournament_start"), 0);
  EXPECT_EQ(player.player.getSetting("top_bonus_last"), 0);
  EXPECT_EQ(player.client.lastServerRequest(), "getMyData");

  player.client.updateMyData();
  player.player.setSetting("id", 7'124'300);  // the answer is about the former id, so the client asks again
  answer["stars"] = 7;
  player.answers(answer.dump());
  player.game.run(10);
  EXPECT_EQ(player.player.getSetting("stars"), 7);

  // The server's clock is two days and two seconds behind the device. Times from the server must
  // be shifted by this difference: the bonus was taken 60 s before server_time, so it is stored as
  // 60 s before the device's time.
  answer["server_time"] = now - 172'802;
  answer["daily_bonus_last"] = now - 172'802 - 60;  // a minute ago
  player.answers(answer.dump());
  player.client.updateMyData();
  player.game.run(0);
  // One second of tolerance allows for rounding.
  EXPECT_NEAR(player.player.getSetting("daily_bonus_last"), player.game.clock.epoch() - 60, 1);
  EXPECT_EQ(player.client.lastServerRequest(), "iWantBan");
}

// An invalid answer changes nothing, and leaves one line in the log.
TEST(Client, IgnoresInvalidAnswers) {
  // Returns the record as text, with one field replaced or, if the value is `absent`, removed.
  const auto with = [](json record, const char* name, json value) {
    if (value.is_discarded())
      record.erase(name);
    else
      record[name] = std::move(value);
    return record.dump();
  };
  // A discarded value marks a field to remove. Null wouldn't do, because it is a value that an
  // answer may contain.
  const json absent(json::value_t::discarded);
  const json gift = {{"building_id", 6}, {"parts", 3}, {"text", "x"}};
  const auto delivery = [](json goods) {
    json parcel{{"badges", 1}, {"balance", 2},           {"steel", 0},      {"soldiers", 0},
                {"horns", 0},  {"units", json::array()}, {"general_id", 0}, {"general_hours", 0}};
    // The hash covers the amounts 1, 2, 0, 0 and 0 and the player's id. `goods` is merged
    // afterwards, so a case can change an amount and leave the hash as it was. Units aren't part
    // of it, which is why the last delivery below is accepted with the same hash.
    parcel["hash"] = net::deliveryHash("parcels", "12000", {7'124'200, 0, 0});
    parcel.update(goods);
    return parcel.dump();
  };
  using Ask = void (*)(net::Client&);
  const Ask update = [](net::Client& client) { client.updateMyData(); };
  const Ask gifts = [](net::Client& client) { client.deliveries.checkGifts({}); };
  const Ask goods = [](net::Client& client) { client.deliveries.checkDelivery(); };
  const Ask restore = [](net::Client& client) { client.backup.loadGameBackup("a", "b", [](auto...) {}); };
  const Ask enrol = [](net::Client& client) { client.account.registerUser(); };
  // Each case pairs a request with an answer that has one fault, such as a missing field, a wrong
  // type, an unknown building, a negative number or an excessive length.
  const std::pair<Ask, std::string> cases[] = {
      {update, "[]"},
      {update, with(refresh(), "server_time", absent)},
      {update, with(refresh(), "stars", json::object())},
      {update, with(refresh(), "stars", 1e300)},
      {update, with(refresh(), "name", std::string(5000, 'x'))},
      {gifts, "[5]"},
      {gifts, '[' + with(gift, "building_id", 9999) + ']'},
      {gifts, '[' + with(gift, "parts", -3) + ']'},
      {goods, delivery({{"hash", "0123456789abc"}})},
      {goods, delivery({{"balance", 3}})},
      {goods, delivery({{"units", {5}}})},
      {goods, delivery({{"units", {5}}, {"units_multiplier", 2'000'000}})},
      {restore, R"({"result":1,"id":7,"save_data":{"settings":[],"buildings":[{"level":"x"}]}})"},
      {restore, R"({"result":1,"id":7,"save_data":5})"},
      {enrol, R"({"id":"many"})"},
      {enrol, R"({"id":1})"},
      {enrol, with({{"id", 7'124'201}}, "logo", std::string(20'000, 'x'))},
  };
  for (const auto& [ask, body] : cases) {
    SCOPED_TRACE(body.substr(0, 200));
    Player player;
    player.answers(body);
    // Deliveries are asked for at an address of their own, so the same body is set there as well.
    player.answers(body, 200, net::DELIVERY);
    // Takes all of the player's data, so that even a partly stored answer is noticed.
    const std::string before = player.everything();
    ask(player.client);
    player.game.run(0);
    EXPECT_EQ(player.everything(), before);
    EXPECT_EQ(player.game.log.size(), 1u) << json(player.game.log);
  }

  Player player;  // the game skips unknown goods, but credits the others
  player.answers(
      delivery(
          {{"units", {5, 9999, 6}}, {"units_multiplier", 3}, {"gadgets", {-1}}, {"mission_packs", {7, 2}}}),
      200, net::DELIVERY);
  player.client.deliveries.checkDelivery();
  player.game.run(0);
  // The two known units, each three times, make 6. The unknown unit 9999 adds nothing.
  EXPECT_EQ(player.player.army.units.size(), 6);
  EXPECT_EQ(player.player.getSetting("balance"), 152);
  EXPECT_EQ(player.player.getSetting("mission_pack2"), 1);
}

TEST(PictureDownloads, DownloadsEachAvatarOnce) {
  // The last three digits of the id name three folders, and the file name has at least three
  // digits: 42 gives 0/4/2 and avatar042, 12345 gives 3/4/5 and avatar12345.
  struct {
    std::int64_t player;
    const char* place;
  } const cases[] = {
      {7, "0/0/7/avatar007.jpg"}, {42, "0/4/2/avatar042.jpg"}, {12345, "3/4/5/avatar12345.jpg"}};
  for (const auto& [id, place] : cases) {
    Player player;
    std::vector<std::string> got;
    const auto ask = [&] {
      player.client.pictures.getAvatar(player.client, id,
                                       [&](const auto& file) { got.push_back(file.filename()); });
      player.game.run(0);
    };
    // A failed download gives an empty path and isn't remembered, so the next call asks the server
    // again. The third call finds the stored file, which makes two requests in all.
    player.answers("", 404, "/static/orbek/" + std::string(place));
    ask();
    player.answers("picture", 200, "/static/orbek/" + std::string(place));
    ask();
    ask();
    const std::string file = std::to_string(id) + ".jpg";
    EXPECT_EQ(got, (std::vector<std::string>{"", file, file}));
    EXPECT_EQ(player.game.requests.size(), 2u);
  }
}

TEST(Backup, IsDoneForTodayOnlyWhenTheServerHasIt) {
  Player player;
  player.player.setSetting("is_password_set", 1);
  bool isTold = false;
  player.client.listen<net::FirstBackup>([&](const net::FirstBackup&) { isTold = true; });
  // The backup gets no answer, so its date must stay 0 and a later call must try again.
  player.answers("", 0);
  player.client.backup.doAutosave();
  player.game.run(0);
  EXPECT_EQ(player.player.getSetting("last_save_date"), 0);
  player.answers(R"({"result":1})");
  auto requests = player.game.requests.size();
  player.client.backup.doAutosave();
  player.client.backup.doAutosave();  // sends nothing while the first backup is being sent
  // The increment keeps the new total for the check at the end.
  EXPECT_EQ(player.game.requests.size(), ++requests);
  player.game.run(0);
  // The date is stored as one number made of year, month and day.
  EXPECT_EQ(player.player.getSetting("last_save_date"), 20231114);
  EXPECT_TRUE(isTold);
  player.client.backup.doAutosave();  // sends nothing, because today's backup is stored
  player.client.send(api::NewClan{1, "x"});
  // One more request is the clan's and the other is a backup, which is sent although today's is
  // already stored.
  EXPECT_EQ(player.game.requests.size(), requests + 2);  // a backup goes before a change of clan
}

// Otherwise, damage to the disk would cost the player the backup, too: the older game would replace it.
TEST(Backup, IsNeverNewerThanTheCopyOnTheDisk) {
  // Returns the balance that is left after the database was destroyed. The first player keeps a
  // copy, takes the steps and is closed at the end of its block. Then the file is overwritten, so
  // the second player has only the copy to start from.
  const auto balanceAfterDamage = [](const std::function<void(Player&)>& steps) {
    engine::TestGame other;  // its folder is deleted after the test
    const auto file = other.app.ports().folders.documents / "general.db";
    {
      Player player({}, file);
      // The copy is made before the steps. If a step doesn't renew it, the older balance comes
      // back and the test fails.
      player.player.keepCopy();
      steps(player);
    }
    EXPECT_TRUE(engine::writeFile(file, "no database"));
    return Player({}, file).player.getSetting("balance");
  };
  EXPECT_EQ(balanceAfterDamage([](Player& player) {
              player.player.setSetting("is_password_set", 1);
              player.player.setSetting("balance", 2500);
              // The result of 2500 shows that saving a backup also renews the copy, without
              // waiting for an answer.
              player.client.backup.saveGameBackup();
            }),
            2500);
  // The same must hold after a backup was loaded: the balance of 500 comes from it.
  EXPECT_EQ(balanceAfterDamage([](Player& player) {
              player.answers(*engine::readFile("tests/net/corpus/backup.json"));
              player.client.backup.loadGameBackup("me", "secret", [](auto...) {});
              player.game.run(10);
            }),
            500);
}

TEST(Backup, KeepsTheClanOnlyIfItIsOfTheSamePlayer) {
  // The backup has no clan. If it belongs to player 7, who is playing, clan 5 stays. If it belongs
  // to player 8, clan 5 is dropped.
  for (const int owner : {7, 8}) {
    Player player;
    player.player.setSetting("id", 7);
    player.player.setSetting("clan_id", 5);
    player.answers(R"({"result":1,"save_data":{"settings":[{"var":"clan_id","int":0}]},"id":)" +
                   std::to_string(owner) + '}');
    player.client.backup.loadGameBackup("me", "secret", [](auto...) {});
    player.game.run(10);
    EXPECT_EQ(player.player.getSetting("clan_id"), owner == 7 ? 5 : 0);
  }
}

// A backup that was sent before a purchase lacks the purchase. Before the game loads another backup, it must
// send one with all purchases.
TEST(Backup, IsSentAgainAfterAPurchase) {
  Player player;
  player.player.setSetting("is_password_set", 1);
  player.answers(R"({"result":1})");
  player.client.backup.saveGameBackup();
  // Resetting the date while the backup is on its way marks that backup as outdated. When its
  // answer arrives, it must not set the date again.
  player.player.setSetting("last_save_date", 0);
  player.game.run(0);
  EXPECT_EQ(player.player.getSetting("last_save_date"), 0);

  std::string asked;
  player.game.requests.clear();
  player.client.backup.loadGameBackup("me", "secret", [](auto...) {});
  player.game.run(10);
  // The first loading has already sent a backup and nothing was bought since, so the second one
  // sends none.
  player.client.backup.loadGameBackup("me", "secret", [](auto...) {});
  player.game.run(10);
  for (const engine::HttpRequest& request : player.game.requests)
    asked += net::parseForm(request.body)->at("action") + ' ';
  EXPECT_EQ(asked, "saveGame loadGame loadGame ");
}

TEST(ExpeditedRequest, IsRepeatedUntilAnAnswerComes) {
  struct {
    // With 99, no attempt succeeds. The request is then given up after the seventh and the handler
    // hears "no" once.
    int goodFrom;  // the first attempt that gets a good answer
    std::size_t sends;
    const char* heard;
  } const cases[] = {{1, 1, "yes"}, {2, 2, "yes"}, {7, 7, "yes"}, {99, 7, "no"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.goodFrom);
    engine::TestGame game;
    engine::Owner owner(game.app);
    std::string heard;
    // An answer with an error status counts like no answer and leads to another attempt.
    game.answers["http://a/"] = {502, "<html>", ""};
    if (c.goodFrom == 1) game.answers["http://a/"] = {200, "yes", ""};
    net::expeditedRequest(owner, {.url = "http://a/"}, [&](const engine::HttpAnswer& answer) {
      heard += answer.status == 200 ? answer.body : "no";
    });
    // The times at which attempts are due. Each pause is 1.2 times as long as the one before:
    // 6000, 7200, 8640 and so on. The last entry only gives an eighth attempt the time to show up.
    const double waits[] = {0, 6000, 13'200, 21'840, 32'208, 44'650, 59'580, 90'000};
    for (std::size_t i = 0; i + 1 < std::size(waits); ++i) {
      game.run(50);
      EXPECT_EQ(game.requests.size(), std::min(i + 1, c.sends));
      // The attempt i + 1 has just been counted, so the good answer is set for the one after it.
      // With goodFrom at 2, this happens in the first round.
      if (int(i) + 2 == c.goodFrom) game.answers["http://a/"] = {200, "yes", ""};
      // The 50 ms that have already passed are subtracted, so each round begins at the time in the
      // list.
      game.run(waits[i + 1] - waits[i] - 50);
    }
    EXPECT_EQ(heard, c.heard);
    EXPECT_EQ(game.requests.size(), c.sends);
  }
}

// If the server doesn't answer a report of a victory, the report is sent again with a new signature.
TEST(PendingReports, AreRepeatedUntilTheServerAnswers) {
  Player player;
  std::set<std::string> signatures;
  // Counts the reports of the victory since the start and collects their signature numbers. A set
  // drops repeated numbers, so at the end its size shows whether each report was signed anew.
  const auto told = [&] {
    int times = 0;
    for (const engine::HttpRequest& request : player.game.requests)
      if (const auto form = *net::parseForm(request.body); form.at("action") == "iWin")
        ++times, signatures.insert(form.at("auth_number"));
    return times;
  };
  player.answers("", 0);
  player.client.send(api::IWin{.battle = 5});
  // The second report is due after 6000 ms, the third after 13,200 ms. The two runs end at 6500
  // and 14,000 ms.
  player.game.run(6500);
  EXPECT_EQ(told(), 2);
  player.answers("<html>");  // the login page of a hotel's network
  player.game.run(7500);
  EXPECT_EQ(told(), 3);
  // An empty answer with status 200 is accepted, unlike the page of HTML. So the fourth report is
  // the last, although a minute follows.
  player.answers("");
  player.game.run(60'000);
  EXPECT_EQ(told(), 4);
  EXPECT_EQ(signatures.size(), 4u);
}

TEST(PendingReports, ArriveEvenIfThePlayerStaysAtTheBase) {
  Player player;
  player.answers("", 0);
  player.client.send(api::GetPaidPremium{{30, "receipt"}});
  // Five minutes without an answer are longer than one series of attempts, so the report must be
  // kept for later.
  player.game.run(300'000);
  player.game.requests.clear();
  player.answers(R"({"result":1})");
  // Nothing is sent or asked by the test here, so the report has to come up by itself. It must
  // arrive once and then be forgotten.
  player.game.run(300'000);
  int orders = 0;
  // The comparison adds 1 for each matching request.
  for (const engine::HttpRequest& request : player.game.requests)
    orders += net::parseForm(request.body)->at("action") == "getPremium";
  EXPECT_EQ(orders, 1);
}

TEST(PendingReports, MakeTheRankingsLoadAgainWhenTheyArriveLate) {
  Player player;
  player.answers("", 0);
  player.client.send(api::IWin{.battle = 5});
  // The seventh and last attempt of a series comes after about 60 s, so after 100 s the report is
  // only waiting.
  player.game.run(100'000);
  player.answers("[]");
  const auto look = [&] {
    // Cleared here, so the result counts the requests of one look only.
    player.game.requests.clear();
    player.client.ask(player.client, api::GetRating{}, [](const api::Result<api::GetRating>&) {});
    player.game.run(100);
    return player.game.requests.size();
  };
  EXPECT_EQ(look(), 1u);
  EXPECT_EQ(look(), 0u) << "the answer is cached";
  // During this minute the waiting report arrives. It changes the rankings, so the cached answer
  // may not be used any more.
  player.game.run(60'000);
  EXPECT_EQ(look(), 1u);
}

TEST(PendingReports, AreRepeatedOnceAfterARestart) {
  for (const int status : {0, 404, 502}) {  // the server hasn't counted the victory
    Player player;
    player.answers("", status);
    player.client.send(api::IWin{.battle = 5});
    // Long enough for the series of attempts to end without success.
    player.game.run(100'000);
    player.answers(refresh().dump());
    // Three starts of the game. The report belongs to the server with the empty name, so the first
    // start, on another server, must not send it. The second delivers it and the third has nothing
    // left to send.
    const struct {
      const char* server;
      int told;
    } runs[] = {{"another", 0}, {"", 1}, {"", 0}};
    for (const auto& run : runs) {
      // A second client on the same player's data takes the place of a restarted game.
      net::Client client(player.game.app, player.player, player.texts,
                         {.address = "http://server", .requestKey = "key", .server = run.server});
      // Set again after the client was created, because a client may replace an id that has no
      // credentials on its server.
      player.player.setSetting("id", 7'124'200);
      player.game.requests.clear();
      client.updateMyData();
      player.game.run(1000);
      EXPECT_EQ(std::ranges::count_if(player.game.requests,
                                      [](const engine::HttpRequest& request) {
                                        return net::parseForm(request.body)->at("action") == "iWin";
                                      }),
                run.told);
    }
  }
}

TEST(PictureDownloads, AcceptsOnlyValidPictures) {
  Player player;
  const store::dict::Unit& unit = *player.player.dict.units.find(5);
  const auto& images = player.player.deviceData.cached_images;
  const int id = images.find(&player::CachedImage::local_id, unit.id)->id;
  const auto file = player.game.app.ports().folders.caches / ("assets_images_vehicles_" + unit.pic + ".png");
  // The first eight bytes are the signature with which a PNG file begins.
  const std::string picture = "\x89PNG\r\n\x1a\n...";
  // The page comes first, with status 200. It must neither be stored nor marked as downloaded, so
  // that the real picture can still be fetched afterwards.
  for (const auto& [body, isSound] : {std::pair<std::string, bool>{"<html>", false}, {picture, true}}) {
    player.answers(body, 200, std::string(net::STATIC) + "/images/vehicles/" + unit.pic + ".png");
    player.client.pictures.downloadSheetImageFromServer(id);
    player.game.run(0);
    EXPECT_EQ(images.find(id)->downloaded, int(isSound));
    EXPECT_EQ(std::filesystem::exists(file), isSound);
  }
}

TEST(PictureDownloads, RequestsEachMissingPictureOnce) {
  Player player;
  engine::App& app = player.game.app;
  const std::string picture = "\x89PNG\r\n\x1a\n...", images = std::string(net::STATIC) + "/images/";
  player.answers(picture, 200, images + "maps/far.png");
  for (int i = 0; i < 2; ++i) app.pictures.size("maps/far"), app.stage().add<engine::Picture>("maps/far");
  player.game.run(100);
  EXPECT_TRUE(app.pictures.exists("maps/far"));

  // Pictures of units are downloaded five at a time. A missing one is requested only once.
  store::Dictionary renamed = dictionary();
  // New names turn the pictures of all units into missing ones.
  for (auto& unit : renamed.units.list) unit.pic += "-new";
  player.player.replaceDictionary(renamed);
  player.game.requests.clear();
  player.client.pictures.downloadSomeSheets();
  EXPECT_EQ(player.game.requests.size(), 5u);
  player.game.log.clear();
  const std::string& first = renamed.units.list.front().pic;
  // The download of this picture is still running, so showing it must not log an error yet.
  app.stage().add<engine::Picture>(store::unitSheet(first));
  EXPECT_EQ(json(player.game.log), json::array()) << "a picture isn't missing while it is being downloaded";
  // No answer was set for these pictures, so their downloads fail now and the error is logged.
  player.game.run(1000);
  EXPECT_NE(json(player.game.log).dump().find("Failed to find image: vehicles/" + first), std::string::npos)
      << "a picture whose download has failed is missing";
  std::set<std::string> urls;
  // insert() tells in `second` whether the address is new. A picture that was requested twice
  // would give false.
  for (const auto& request : player.game.requests)
    EXPECT_TRUE(urls.insert(request.url).second) << request.url;
}

// Paths for an older map of a mission would lead through houses and water of the current one.
TEST(LevelDownloads, RemovesPathCachesOfOlderMaps) {
  Player player;
  auto& device = player.player.deviceData;
  const auto file = player.game.app.ports().folders.caches /
                    ("cache" + player.player.dict.missionsOf(false).find(1)->map_id + ".txt");
  // The file must exist before the call. Otherwise, the check at the end would pass although
  // nothing was removed.
  ASSERT_TRUE(engine::writeFile(file, "{}"));
  device.level_caches.add({.level_id = 1, .pack_type = 1, .version = player.game.app.ports().device.version});
  player.client.getMissionPathCache(1, false);
  player.game.run(1000);
  EXPECT_FALSE(std::filesystem::exists(file));
}

TEST(ClientPack, RejectsInvalidIndexes) {
  // An entry holds the path of the picture, the name of its file and its size.
  const net::PackIndex index{{"../assets/images/a/b.png", "assets_images_a_b.png", 3}};
  const std::string sound = net::writePackIndex(index);
  EXPECT_EQ(net::readPackIndex(sound), index);
  // Each pair damages the valid index in one place: a file name without the usual beginning, a
  // path that leaves the folder, a negative size, a missing field and broken JSON.
  for (const auto& [from, to] : std::initializer_list<std::pair<const char*, const char*>>{
           {"assets_images_a_b.png", "general.db"},
           {"assets_images_a_b.png", "assets_/../../general.db"},
           {":3", ":-1"},
           {"target", "goal"},
           {"]", ""}}) {
    std::string wrong = sound;
    // Replaces the first occurrence only, so the rest of the index stays valid.
    wrong.replace(wrong.find(from), std::strlen(from), to);
    EXPECT_FALSE(net::readPackIndex(wrong)) << wrong;
  }
  // An index without entries is rejected, although it is valid JSON.
  EXPECT_FALSE(net::readPackIndex("[]"));
}

TEST(ErrorLog, ReportsErrorsOfThisVersionOnce) {
  // Each record ends with a comma, as in the log, so joined records become a list once brackets
  // are put around them.
  const std::string
      record = R"({"errorMessage":"a","stackTrace":"f","lastServerRequest":[],"appVersion":"test"},)",
      older = R"({"errorMessage":"b","appVersion":"0"},)";
  // In a mixed log, the record of the other version is left out, so two of three are reported. A
  // record that was cut off at the end is dropped without losing the complete one before it.
  const struct {
    std::string log;
    int reported;  // -1: nothing is sent
  } cases[] = {{"", -1},
               {"12,;", -1},
               {record, 1},
               {older, 1},
               {record + older + record, 2},
               {record + record.substr(0, 20), 1},
               {"{{{ broken", 1}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.log);
    engine::TestGame game;
    const auto file = game.app.ports().folders.documents / "errnew.log";
    engine::writeFile(file, c.log);
    net::ErrorLog errors(game.app);
    const auto report = errors.createReport();
    ASSERT_EQ(report.has_value(), c.reported >= 0);
    // Without a report, there is nothing to parse or send.
    if (!report) continue;
    EXPECT_EQ(json::parse(*report).size(), std::size_t(c.reported));

    game.answers["http://server/error_handler_new.php"] = {200, "1", ""};
    errors.sendReport("http://server");
    // Written after the report was sent but before its answer arrives. The answer must remove only
    // what the report contained.
    errors.write("meanwhile", "");
    game.run(0);
    EXPECT_EQ(json::parse(*errors.createReport()).size(), 1u);  // only the error that wasn't in the report
  }
}

TEST(ErrorLog, LeavesOutWhereTheGameLies) {
  engine::TestGame game;
  net::ErrorLog errors(game.app);
  // The full path of the folder differs between devices, so the log shortens it to ../documents
  // and keeps the file's name.
  errors.write("can't write to " + (game.app.ports().folders.documents / "general.db").string(), "");
  EXPECT_EQ(json::parse(*errors.createReport())[0]["errorMessage"], "can't write to ../documents/general.db");
}

TEST(ErrorLog, ReportsCrashesOfThisVersion) {
  engine::TestGame game;
  const auto file = game.app.ports().folders.documents / "crash.txt";
  // The first line is the version and the second the kind of crash. The first text is of another
  // version and the second has no crash, so only the third is reported.
  for (const auto& [text, isTold] :
       {std::pair{"old\nAborted\nf\n", false}, {"test", false}, {"test\nAborted\nf\n", true}}) {
    engine::writeFile(file, text);
    const auto report = net::ErrorLog(game.app).createReport();
    ASSERT_EQ(report.has_value(), isTold);
    // The file is deleted in each case, even without a report, so an old crash isn't looked at
    // again.
    EXPECT_FALSE(std::filesystem::exists(file));
    if (report) {
      EXPECT_EQ(json::parse(*report)[0]["errorMessage"], "Crash: Aborted");
    }
  }
}

}
