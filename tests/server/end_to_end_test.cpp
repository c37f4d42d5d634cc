/*
 * Runs whole clients against real servers over local connections and checks what both sides have
 * stored afterwards. A `Machine` sends requests through its client and then runs frames until the
 * callback has delivered the outcome. Most tests take their server and its folder from `EndToEnd`,
 * and some open the same database file a second time, to prepare a state or to count rows while
 * the server runs. `TwoDevices` adds two clients that share one player's backup. Time has two
 * sources: the servers mostly use the real clock, while each client follows the clock of its
 * `TestGame`, which advances only when a test advances it.
 */
#include <gtest/gtest.h>
#include <httplib.h>

#include <chrono>
#include <fstream>
#include <thread>

#include "api/account.h"
#include "api/battles.h"
#include "api/friends.h"
#include "api/goods.h"
#include "api/polls.h"
#include "api/reports.h"
#include "core/constants.h"
#include "engine/devices.h"
#include "engine/files.h"
#include "engine/testgame.h"
#include "net/client.h"
#include "player/device_data.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/receipts.h"
#include "server/accounts.h"
#include "server/backups.h"
#include "server/certificate.h"
#include "server/goods.h"
#include "server/server.h"
#include "store/dictionary.h"
#include "store/repair.h"

namespace {

using net::Backup, net::Outcome;
using nlohmann::json;

// A new folder that disappears with its contents at the end of the test. `mkdtemp` replaces the
// six X in place, so it needs the buffer of a string that can be changed, and `path` must be taken
// after the call.
struct Folder {
  Folder() {
    std::string name = (std::filesystem::temp_directory_path() / "server-test-XXXXXX").string();
    if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder");
    path = name;
  }
  ~Folder() { std::filesystem::remove_all(path); }
  std::filesystem::path path;
};

// A whole client without a window, connected to a real server.
struct Machine {
  // The clock has to be set before the registration, because requests are signed with a date.
  // Without `isRegistered`, the client has no id yet, so a test can first change the clock or the
  // id, or watch the registration itself.
  explicit Machine(const net::Access& access, bool isRegistered = true)
      : http(engine::makeHttp()),
        app(ports()),
        player({.now = [this] { return outside.clock.epoch(); }}, {}),
        texts("assets/texts", "en", "US"),
        client(app, player, texts, access) {
    outside.clock.start = std::time(nullptr);
    // A bare `throw` passes on the exception that is being handled. Outside of a catch block, it
    // would end the program.
    app.onFault([](const std::string&, const std::string&) { throw; });  // as in a TestGame
    if (isRegistered) ask([&](auto done) { client.account.registerUser(done); });
  }
  std::int64_t id() const { return player.getSetting("id"); }
  // Takes all ports from the `TestGame` except the one for HTTP, which is real. The constructor
  // calls this while it initialises `app`, so `outside` and `http` must exist by then.
  engine::Ports ports() {
    const engine::Ports& p = outside.app.ports();
    return {p.clock,   p.log,      *http,   p.sockets, p.system, p.screen,
            p.speaker, p.appStore, p.phone, p.folders, p.device};
  }
  // Runs frames until `outcome` has a value.
  template <class T>
  void await(const std::optional<T>& outcome) {
    // The server answers in real time from other threads, so each frame sleeps for a millisecond.
    // 5000 frames thus wait for at least five seconds before the test fails.
    for (int frame = 0; !outcome && frame < 5000; ++frame) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      outside.clock.time += 1;
      app.frame();
    }
    // This leaves only await(), not the test. Its callers therefore go on without a result and use
    // value_or() to return a failure.
    ASSERT_TRUE(outcome);
  }
  // For calls of the client that report just an outcome. `start` gets the callback and has to hand
  // it to the call that it makes.
  Outcome ask(const std::function<void(net::Done)>& start) {
    std::optional<Outcome> outcome;
    start([&](Outcome came) { outcome = came; });
    await(outcome);
    return outcome.value_or(Outcome::failed);
  }
  // The constraint keeps this overload to request types, which have a `NAME`. Without it, a lambda
  // would match here exactly and be preferred to the overload above, which needs a conversion to
  // `std::function`.
  template <class R>
    requires requires { R::NAME; }
  api::Result<R> ask(const R& request) {
    std::optional<api::Result<R>> answer;
    client.ask(client, request, [&](const api::Result<R>& came) { answer = came; });
    await(answer);
    return answer.value_or(api::Result<R>());
  }
  Outcome launch() { return ask(api::Launch{}).outcome(); }
  Backup::Result load(const std::string& login, const std::string& password) {
    std::optional<Backup::Result> result;
    client.backup.loadGameBackup(login, password, [&](Backup::Result came, int) { result = came; });
    await(result);
    return result.value_or(Backup::failed);
  }
  Backup::Result save(const std::string& password) {
    std::optional<Backup::Result> result;
    client.backup.saveWithPassword(password, [&](Backup::Result came) { result = came; });
    await(result);
    return result.value_or(Backup::failed);
  }

  // The order matters: `app` holds ports from `outside` and `http`, and `client` is built from
  // `app`, `player` and `texts`. As members are destroyed in reverse order, each one goes before
  // those it uses.
  engine::TestGame outside;
  std::unique_ptr<engine::HttpTransport> http;
  engine::App app;
  player::Player player;
  core::Texts texts;
  net::Client client;
};

// `folder` comes before `server`, so the server has ended before its files are deleted. The tests
// that sign requests by hand or start further servers repeat the key "a" from here.
struct EndToEnd : testing::Test {
  Folder folder;
  server::Server server{
      {.data = folder.path, .dictionary = "data/main.db", .access = {.requestKey = "a", .deliveryKey = "b"}}};
};

TEST_F(EndToEnd, RegistersPlayersAndStoresTheirData) {
  Machine ann(server.access(), false), bob(server.access(), false);
  EXPECT_EQ(ann.launch(), Outcome::unsent);  // not registered
  for (Machine* game : {&ann, &bob}) {
    // Starts a registration without waiting for it, so that the next one begins while it may still
    // be open. The count of players below shows that both together create a single account.
    game->client.account.registerUser();  // the player must still get only one id
    EXPECT_EQ(game->ask([&](auto done) { game->client.account.registerUser(done); }), Outcome::value);
    EXPECT_EQ(game->ask([&](auto done) { game->client.updateMyData(done); }), Outcome::value);
    EXPECT_EQ(game->player.getSetting("top_bonus_last"), 0);
  }
  EXPECT_GE(ann.player.getSetting("id"), server::FIRST_PLAYER);
  EXPECT_GT(bob.player.getSetting("id"), ann.player.getSetting("id"));

  // A second connection to the file that the server is using. Through it, the test does what an
  // operator would do while the server runs, and sees what the server has stored.
  server::ServerDatabase db(folder.path / "server.db", [] { return 0; }, "data/main.db");
  server::addDelivery(db, bob.player.getSetting("id"), {{"badges", 7}});
  for (int start = 0; start < 2; ++start)  // the medals must arrive only once
    for (Machine* game : {&ann, &bob})
      game->ask([&](auto done) { game->client.deliveries.checkDelivery(done); });
  // A new player has 1 medal. Ann keeps that, and Bob gets 7 more, which makes 8. If the second
  // check delivered the parcel again, he would have 15.
  EXPECT_EQ(ann.player.getSetting("badges"), 1);
  EXPECT_EQ(bob.player.getSetting("badges"), 8);

  EXPECT_EQ(db.number("SELECT count(*) FROM players"), 2);

  // A repeated receipt is the same purchase, reported again. Three reports with the receipts 1, 1
  // and 2 thus leave two rows.
  for (const char* receipt : {"1", "1", "2"}) ann.ask(api::LogPurchase{"store.medals10", receipt});
  EXPECT_EQ(db.number("SELECT count(*) FROM purchases"), 2);

  // Of the six entries, 60, 90000 and 120 count. The empty one, the x and the negative one are
  // skipped without spoiling the rest. The condition `due > 60` also shows that the delays were
  // added to the current time, as a bare 60 wouldn't pass.
  ann.ask(api::AddMultipleUserNotifications{"play", "60,,x,90000,-5,120"});
  EXPECT_EQ(db.number("SELECT count(*) FROM reminders WHERE due > 60"), 3);
  // Bob has no reminders. His request must leave Ann's three alone.
  bob.ask(api::ClearUserNotifications{});
  EXPECT_EQ(db.number("SELECT count(*) FROM reminders"), 3);
  ann.ask(api::ClearUserNotifications{});
  EXPECT_EQ(db.number("SELECT count(*) FROM reminders"), 0);

  // A value set on the server reaches the client only with the next updateMyData().
  db.setClientValue(ann.player.getSetting("id"), "stars", 9);
  ann.ask([&](auto done) { ann.client.updateMyData(done); });
  EXPECT_EQ(ann.player.getSetting("stars"), 9);
}

TEST_F(EndToEnd, LetsPlayersInviteAndChallengeEachOther) {
  Machine ann(server.access()), bob(server.access());
  ann.ask(api::RenameRequest{"Ann"});
  bob.ask(api::RenameRequest{"Bob"});
  using Sent = api::SendInvite::Answer;
  EXPECT_EQ(ann.ask(api::SendInvite{"Bob"})->result, Sent::sent);
  // The repeated invitation gets another answer and must not create a second entry, so Bob sees
  // exactly one below.
  EXPECT_EQ(ann.ask(api::SendInvite{"Bob"})->result, Sent::sentBefore);
  const auto invites = bob.ask(api::GetNewInvites{});
  ASSERT_TRUE(invites && invites->size() == 1);
  EXPECT_EQ(invites->front().other.id, ann.id());
  EXPECT_FALSE(invites->front().isOwn);

  const auto found = bob.ask(api::FindPlayer{"Ann"});
  ASSERT_TRUE(found);
  EXPECT_EQ(found->player, ann.id());
  const api::Army army{{.unit = 5}};
  const auto challenge = [&](Machine& from, std::int64_t target) {
    const auto battle = from.ask(api::FindOpponent{.army = army, .attempt = 9, .target = target});
    ASSERT_TRUE(battle);
    EXPECT_TRUE(from.ask(api::GetBattleData{battle->battle}));
    // Makes the battle a minute old before its victory is reported. The temporary database is
    // closed at the end of the statement, before the next request.
    server::ServerDatabase(folder.path / "server.db", [] {
      return 0;
    }).run("UPDATE meetings SET made = made - 60");
    EXPECT_TRUE(from.ask(api::IWin{.battle = battle->battle}));
  };
  challenge(ann, 0);  // stores Ann's army, which a bot leads against Bob
  challenge(bob, ann.id());
  // Only Bob's battle was aimed at a player. Ann's own battle, without a target, must not appear
  // among the duels.
  const auto duels = ann.ask(api::GetDuels{});
  ASSERT_TRUE(duels && duels->active.size() == 1);
  EXPECT_EQ(duels->active[0].enemyId, bob.id());
}

// The client often ends before it has stored the goods. The player still gets all goods, and each only once.
TEST_F(EndToEnd, DeliversGoodsExactlyOnce) {
  // The files of the client. They outlive each call of `play`, as the storage of a device outlives
  // a single run of the game.
  Folder home;
  engine::TestGame outside;
  outside.clock.start = std::time(nullptr);
  const engine::Ports& p = outside.app.ports();
  engine::Folders folders = p.folders;
  // Only the documents move to the folder of this test. `general.db` is stored in the same place,
  // so the next start continues with the settings and buildings of the last one.
  folders.documents = home.path;
  server::ServerDatabase db(folder.path / "server.db", [] { return 0; }, "data/main.db");
  static const store::Dictionary dictionary("data/main.db", core::edition(3), "en");

  struct Stand {
    std::int64_t id = 0, badges = 0;
    int pieces = 0;
  };
  // Runs the client for `frames` frames, and then ends it, even if requests are open.
  const auto play = [&](int frames) {
    // Everything from here on is local to one start. At the return, the client, the player and the
    // connection are destroyed, whatever requests are still waiting for an answer.
    const auto http = engine::makeHttp();
    engine::App app({p.clock, p.log, *http, p.sockets, p.system, p.screen, p.speaker, p.appStore, p.phone,
                     folders, p.device});
    player::Player player({.file = home.path / "general.db", .now = [&] { return outside.clock.epoch(); }},
                          dictionary);
    core::Texts texts("assets/texts", "en", "US");
    net::Client client(app, player, texts, server.access());
    const auto run = [&](int count) {
      for (int i = 0; i < count; ++i) {
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        outside.clock.time += 1;
        app.frame();
      }
    };
    // Just the first start registers. Later ones find the id in `general.db`; a new id would
    // belong to another player, for whom no goods are waiting.
    if (!player.getSetting("id")) {
      client.account.registerUser();
      while (!player.getSetting("id")) run(1);
    }
    client.deliveries.checkDelivery();
    client.deliveries.checkGifts({});
    // Here the medals are added by the callback, not by the server. If a start ends before the
    // callback runs, a later start must get the same reward again, but never after it was added.
    client.ask(client, api::GetDailyReward{}, [&](const api::Result<api::GetDailyReward>& reward) {
      if (reward && reward->isYes()) player.addSettingValue("badges", 100);
    });
    run(frames);
    Stand stand{player.getSetting("id"), player.getSetting("badges")};
    // Six parts make one building, so this sum doesn't depend on whether parts have been joined.
    // Ten gifts of one part can end as 1 building and 4 parts: 4 + 6 * 1 = 10.
    for (const player::BuildingStock& row : player.homeBase.prebuilded)
      stand.pieces += row.parts + 6 * row.count;
    return stand;
  };
  const std::int64_t id = play(0).id;
  for (int gift = 0; gift < 10; ++gift) {
    server::addDelivery(db, id, {{"badges", 1}});
    server::addGift(db, id, 6, 1, "");
  }
  // The fixed seed gives the same lengths in each run of the test, from 0 to 24 frames. How far
  // the requests get in that time still depends on the server.
  std::mt19937 dice(5);
  for (int start = 0; start < 60; ++start) play(int(dice() % 25));
  // The longer starts leave time to fetch what the short ones have not finished, and to confirm
  // it.
  for (int start = 0; start < 22; ++start) play(100);
  const Stand stand = play(100);
  // 1 medal from the beginning, 10 from the deliveries and 100 from the daily reward. A lost
  // parcel would make this smaller, a repeated one larger.
  EXPECT_EQ(stand.badges, 1 + 10 + 100);
  EXPECT_EQ(stand.pieces, 10);
  // Goods that have arrived must also be gone from the server, or they would be offered again at
  // each start.
  EXPECT_EQ(db.number("SELECT count(*) FROM parcels"), 0);
}

TEST_F(EndToEnd, AcceptsOnlyValidAndUniqueNames) {
  Machine ann(server.access()), bob(server.access());
  // The results are 1 for a new name, 0 for an invalid one and -1 for one that is taken. The 8
  // stands for no answer, so that it can't be mistaken for any of them.
  const auto rename = [](Machine& game, std::string_view name) {
    const auto answer = game.ask(api::RenameRequest{std::string(name)});
    return answer ? int(answer->result) : 8;
  };
  bob.launch();
  // The last name has 21 letters. The shortest length depends on the script: "ab" is too short
  // here, whereas the two Chinese characters of "王伟" are accepted below, but a single one isn't.
  for (const char* bad : {"", "ab", "   ", " Ann", "Ann ", "A  nn", "@Ann@", "An##1", "A\nnn", "☃☃☃☃", "กุุุกก",
                          "王", "\xC3nn\xC3", "\xE2\x80\xAEnnA", "abcdefghijklmnopqrstu"})
    EXPECT_EQ(rename(ann, bad), 0) << bad;
  EXPECT_EQ(rename(ann, "Анна-Мария"), 1);
  EXPECT_EQ(rename(bob, "Анна-Мария"), -1);
  for (const char* good : {"将军司令", "王伟", "ผู้บัญชาการ", "Đại tướng", "القائد", "사령관", "Νίκος"})
    EXPECT_EQ(rename(ann, good), 1) << good;
  EXPECT_EQ(rename(ann, "O'Neill"), 1);
  // Names that differ only in upper and lower case count as the same, because a player also logs
  // in with the name.
  EXPECT_EQ(rename(bob, "o'neill"), -1);
  // The new name is on the server only. The client shows its old one until it asks for its data.
  EXPECT_EQ(ann.player.getText("username"), "Commander");
  ann.ask([&](auto done) { ann.client.updateMyData(done); });
  EXPECT_EQ(ann.player.getText("username"), "O'Neill");
}

TEST_F(EndToEnd, RestoresABackupOnAnotherDevice) {
  Machine old(server.access()), fresh(server.access());
  old.player.setSetting("balance", 777);
  old.player.homeBase.buildings.add({.dict_building_id = 1, .level = 3});
  EXPECT_EQ(old.ask(api::SaveGame{"{}"}).outcome(), Outcome::refused);           // no password yet
  EXPECT_EQ(old.ask(api::SetPassword{"pa55word"}).outcome(), Outcome::refused);  // nor a name
  EXPECT_EQ(old.ask(api::RenameRequest{"Éclair"})->result, api::RenameRequest::Answer::given);
  // saveWithPassword() sets the password and then saves. It can succeed now because the player has
  // a name, which SetPassword lacked above.
  EXPECT_EQ(old.save("pa55word"), Backup::saved);

  const std::string name = old.player.getText("username");
  EXPECT_EQ(fresh.load(name, "guess"), Backup::wrongLogin);
  // The quotation mark must be treated as part of a name, not as part of an SQL statement.
  EXPECT_EQ(fresh.load("' OR 1=1 --", "pa55word"), Backup::wrongLogin);
  EXPECT_EQ(fresh.launch(), Outcome::value);
  // A new game starts with 150 coins. The two failed logins must not have changed it.
  EXPECT_EQ(fresh.player.getSetting("balance"), 150);
  EXPECT_NE(fresh.ask(api::GetMyRating{})->name, name);
  const auto identity = fresh.app.ports().folders.documents / "identity3.json";
  std::filesystem::remove(identity);
  // A folder that isn't empty takes the place of the file with the credentials, so that neither
  // writing nor renaming can put a file there.
  std::filesystem::create_directories(identity / "full");  // the new credentials can't be stored
  EXPECT_EQ(fresh.load("éclair", "pa55word"), Backup::diskFull);
  // If the credentials can't be stored, the game must stay as it was. Otherwise the device would
  // have one player's game under the other player's id.
  EXPECT_EQ(fresh.player.getSetting("balance"), 150);
  std::filesystem::remove_all(identity);
  // The name was given as "Éclair", so ignoring case has to work for letters beyond ASCII too.
  EXPECT_EQ(fresh.load("éclair", "pa55word"), Backup::loaded);
  EXPECT_EQ(fresh.ask(api::GetMyRating{})->name, name);
  EXPECT_EQ(fresh.player.getSetting("balance"), 777);
  EXPECT_EQ(fresh.id(), old.id());
  EXPECT_EQ(fresh.launch(), Outcome::value);  // the secret came along
  // Loading the backup elsewhere must not lock out the first device. Both now use the same player
  // in turn.
  EXPECT_EQ(old.launch(), Outcome::value);
  EXPECT_EQ(fresh.launch(), Outcome::value);

  // The player has bought medals, so `last_save_date` is 0. Then loadGameBackup() saves the game before it
  // loads a backup.
  const auto medals = old.player.getSetting("badges") + 1000;
  // These medals exist only on this device. The load below brings them back only if the game was
  // saved first, and the other device then gets them as well.
  old.player.setSetting("badges", medals);
  old.player.setSetting("last_save_date", 0);
  EXPECT_EQ(old.load("éclair", "pa55word"), Backup::loaded);
  EXPECT_EQ(old.player.getSetting("badges"), medals);
  EXPECT_EQ(fresh.load("éclair", "pa55word"), Backup::loaded);
  EXPECT_EQ(fresh.player.getSetting("badges"), medals);

  // SQLite can keep recent changes in the `-wal` file until it moves them to the database. Both
  // must be searched for the password, which must not be stored as plain text.
  const auto stored = engine::readFile(folder.path / "server.db"),
             log = engine::readFile(folder.path / "server.db-wal");
  EXPECT_EQ((*stored + log.value_or("")).find("pa55word"), std::string::npos);
}

// A player with a phone and a tablet. Both devices use the same backup on the server.
struct TwoDevices : EndToEnd {
  // Each device first registers as its own player. The tablet becomes the phone's player only when
  // it loads the backup with that name and password.
  Machine phone{server.access()}, tablet{server.access()};

  TwoDevices() {
    phone.ask(api::RenameRequest{"Foxy"});
    phone.ask(api::SetPassword{"pa55word"});
  }
  // Sets `is_password_set` by hand, as TwoDevices() sent the password in a plain request and not
  // through the client's own function. The number of battles tells the server which game is
  // further ahead.
  static void save(Machine& from, int battles, int coins, Outcome outcome = Outcome::value) {
    from.player.setSetting("is_password_set", 1);
    from.player.setSetting("battles", battles);
    from.player.setSetting("balance", coins);
    EXPECT_EQ(from.ask([&](auto done) { from.client.backup.saveGameBackup(done); }), outcome);
  }
  // Returns the coins of the loaded game.
  static std::int64_t load(Machine& to) {
    EXPECT_EQ(to.load("Foxy", "pa55word"), Backup::loaded);
    return to.player.getSetting("balance");
  }
  // Stores purchases whose goods the device has already received.
  static void buy(Machine& on, const std::vector<std::pair<std::string, std::string>>& receiptsAndKeys) {
    json orders;
    for (const auto& [receipt, key] : receiptsAndKeys)
      orders["credited"].push_back({{"receipt", receipt}, {"key", key}, {"goods", ""}});
    on.player.settings.setJson("orders", orders);
    on.player.setSetting("last_save_date", 0);
  }
  // The purchases whose goods the loaded game still lacks.
  static auto owed(Machine& on) { return player::receipts::owed(on.player.settings.getJson("orders")); }
};

// An old phone uploads its old game before the player can load the newer one from the tablet.
TEST_F(TwoDevices, DoNotReplaceABackupByAnOlderGame) {
  save(phone, 5, 100);
  // From here on, the tablet continues the phone's game. With its 9 battles, it leaves the phone's
  // 5 behind.
  EXPECT_EQ(load(tablet), 100);
  save(tablet, 9, 200);
  save(phone, 5, 101, Outcome::refused);
  save(phone, 4, 102, Outcome::refused);  // an even older one
  // A gift waits until the newer game is loaded. Otherwise it would be lost with the old one.
  server::ServerDatabase db(folder.path / "server.db", [] { return std::time(nullptr); });
  // The phone still has the older game here, so its 1 medal must stay 1. Only after it has loaded
  // the backup does it get the 7, which makes 8.
  server::addDelivery(db, phone.id(), {{"badges", 7}});
  const auto badges = [&] {
    phone.ask([&](auto done) { phone.client.deliveries.checkDelivery(done); });
    return phone.player.getSetting("badges");
  };
  EXPECT_EQ(badges(), 1);
  EXPECT_EQ(load(phone), 200);
  EXPECT_EQ(badges(), 8);
  // Having loaded the newer game once doesn't help the phone: its 5 or 6 battles are still fewer
  // than the 9 of the backup.
  save(phone, 5, 103, Outcome::refused);
  save(phone, 6, 104, Outcome::refused);
  EXPECT_EQ(load(tablet), 200);
  // An equal number of battles is enough to replace the backup.
  save(phone, 9, 300);
  EXPECT_EQ(load(tablet), 300);
  // A player who has forgotten the password can set another one, also on the device with the older game.
  save(tablet, 10, 400);
  // The save is refused, because the phone has 9 battles and the backup 10. The password has
  // changed nevertheless, as the next load shows.
  EXPECT_EQ(phone.save("n3w"), Backup::serverIsAhead);
  EXPECT_EQ(phone.load("Foxy", "n3w"), Backup::loaded);
}

// A friend loads their game on the phone. Then the phone's owner goes on where they stopped, not at the last backup.
TEST_F(TwoDevices, SaveTheGameThatAFriendReplaces) {
  save(phone, 5, 100);
  tablet.ask(api::RenameRequest{"Wolf"});
  tablet.ask(api::SetPassword{"w0lf"});
  save(tablet, 1, 300);
  // The backup of this game still says 100. Loading Wolf's game has to save the 150 first, so that
  // the last line finds them and not the 100.
  phone.player.setSetting("balance", 150);
  EXPECT_EQ(phone.load("Wolf", "w0lf"), Backup::loaded);
  EXPECT_EQ(phone.player.getSetting("balance"), 300);
  EXPECT_EQ(load(phone), 150);
}

// The tablet's backup lacks the phone's purchase. Each device that loads this backup gets the purchase, too. It
// also keeps its own purchases, even if it has no backup.
TEST_F(TwoDevices, ShareTheirPurchases) {
  // The tablet loads the backup before the phone makes its purchase. So when it saves with the
  // same number of battles, it replaces the phone's backup by one that knows nothing of the
  // purchase.
  save(phone, 9, 300);
  load(tablet);
  const std::string proof(2000, 'a');  // some stores give long receipts
  buy(phone, {{proof, "medals50"}});
  save(phone, 9, 300);
  save(tablet, 9, 300);
  Machine fresh(server.access());
  // This device has its own purchase and no backup to merge it with.
  buy(fresh, {{"b", "medals50"}});
  const auto receiptsAfterLoading = [](Machine& on) {
    load(on);
    std::string receipts;
    for (const auto& purchase : owed(on)) receipts += purchase.receipt;
    return receipts;
  };
  // The phone already has this receipt and gets it from the server again. It must still be listed
  // only once, hence the comparison with exactly one `proof`.
  for (Machine* device : {&phone, &tablet}) EXPECT_EQ(receiptsAfterLoading(*device), proof);
  // The purchases from the server come first, then the device's own.
  EXPECT_EQ(receiptsAfterLoading(fresh), proof + "b");
}

TEST_F(EndToEnd, DownloadsLevelsCompletelyOrNotAtAll) {
  const auto maps = folder.path / "static/local_maps";
  engine::writeFile(maps / "good.level", "return {}");
  engine::writeFile(maps / "bad.level", "<html>");
  // Lies one folder above the levels. The name "../secret" would lead there if the server followed
  // it.
  engine::writeFile(folder.path / "static/secret.level", "return {}");
  server::Server files({.data = folder.path, .access = {.requestKey = "a", .deliveryKey = "b"}});
  Machine game(files.access());
  // The client checks the text before it accepts a level, so "bad" is refused although the server
  // delivers it.
  game.client.levels.isLevel = [](std::string_view text) { return text.starts_with("return"); };
  const auto caches = game.app.ports().folders.caches;
  engine::writeFile(caches / "good.level", "return { old = true }");  // has changed on the server since
  for (const auto& [level, isGood] :
       {std::pair("good", true), {"bad", false}, {"none", false}, {"../secret", false}}) {
    SCOPED_TRACE(level);
    std::optional<bool> found;
    game.client.getMissionLevel(game.client, level, [&](bool isThere) { found = isThere; });
    game.await(found);
    EXPECT_EQ(found, isGood);
    // A file that was refused must not stay in the cache, where it would pass for a good level the
    // next time.
    EXPECT_EQ(std::filesystem::exists(caches / (std::string(level) + ".level")), isGood);
  }
  EXPECT_EQ(engine::readFile(caches / "good.level"), "return {}");
  // No part of a download may be left over, whether it succeeded or not.
  EXPECT_TRUE(std::filesystem::is_empty(game.app.ports().folders.temporary));
}

TEST_F(EndToEnd, StoresAPictureForEachPlayer) {
  Machine ann(server.access()), bob(server.access());
  const std::string picture = "\xff\xd8\xff and so on";
  // Returns whether the server has accepted the bytes. The file has the same name each time, so
  // only its content can decide.
  const auto send = [&](std::string_view bytes) {
    const auto file = ann.app.ports().folders.caches / "avatar.jpg";
    engine::writeFile(file, bytes);
    std::optional<bool> taken;
    ann.client.uploads.sendAvatar(ann.client, file, [&](bool isTaken) { taken = isTaken; });
    ann.await(taken);
    return taken.value_or(false);
  };
  EXPECT_FALSE(send("<html>"));
  EXPECT_TRUE(send(picture));
  std::optional<std::filesystem::path> seen;
  bob.client.pictures.getAvatar(bob.client, ann.id(), [&](const auto& file) { seen = file; });
  bob.await(seen);
  // Bob's client must receive the same bytes that Ann's client has sent.
  EXPECT_EQ(engine::readFile(seen.value_or("")), picture);
}

TEST_F(EndToEnd, AcceptsPathCachesOnlyFromDevelopers) {
  server::Server open(
      {.data = folder.path,
       .access = {.requestKey = "a", .deliveryKey = "b", .tester = server::FIRST_PLAYER, .server = "S"},
       .now = [] { return 0; }});  // so the first new player gets the id FIRST_PLAYER
  // The order is important: `developer` registers first and so gets the id that `tester` names.
  Machine developer(open.access()), other(open.access());
  const auto& folders = developer.app.ports().folders;
  const auto send = [&](Machine& from, const std::string& name, std::string_view bytes) {
    const auto file = folders.temporary / name;
    engine::writeFile(file, bytes);
    std::optional<bool> taken;
    from.client.sendPathCache(from.client, file, 3, [&](bool isTaken) { taken = isTaken; });
    from.await(taken);
    return taken.value_or(false);
  };
  // Each refused upload breaks one rule: the sender, the missing number in the name, the space in
  // the name, the first letters of the content and the size, which is 2 bytes more than 25 MiB.
  EXPECT_FALSE(send(other, "cachemap_1.zip", "PK1"));
  EXPECT_FALSE(send(developer, "cache.zip", "PK1"));
  EXPECT_FALSE(send(developer, "cachemap .zip", "PK1"));
  EXPECT_FALSE(send(developer, "cachemap_1.zip", "<html>"));
  EXPECT_FALSE(send(developer, "cachemap_1.zip", "PK" + std::string(25 << 20, 'x')));
  EXPECT_TRUE(send(developer, "cachemap_1.zip", "PK1"));

  httplib::Client line(open.access().address);
  const auto served = line.Get(std::string(net::STATIC) + "/maps_cache/cachemap_1.zip");
  ASSERT_TRUE(served);
  EXPECT_EQ(served->body, "PK1");
  // Sends an upload without the client's signature. The name and type are those of the accepted
  // file, so only the sender can be the reason for the 403.
  const auto stranger =
      line.Post(std::string(net::UPLOAD), {{"filename", "cachemap_1.zip"}, {"mapType", "3"}}, "PK2",
                "application/octet-stream");
  ASSERT_TRUE(stranger);
  EXPECT_EQ(stranger->status, 403);
}

TEST_F(EndToEnd, GivesOneRewardADay) {
  Machine game(server.access());
  EXPECT_EQ(game.ask(api::CheckDailyReward{})->timeLeft, 0);
  EXPECT_TRUE(game.ask(api::GetDailyReward{})->isYes());
  EXPECT_FALSE(game.ask(api::GetDailyReward{})->isYes());
  // Having been 0 before, the time left must now exceed 19 hours.
  EXPECT_GT(game.ask(api::CheckDailyReward{})->timeLeft, 19 * 3600);
}

TEST_F(EndToEnd, GivesAGiftOrCodeToOnePlayerOnly) {
  Machine ann(server.access()), bob(server.access());
  for (Machine* game : {&ann, &bob}) {
    // The name is set in the client only. The launch tells it to the server, which needs it to
    // find the receiver of a gift.
    game->player.setSetting("username", game == &ann ? "Ann" : "Bob");
    game->launch();
  }
  // The second number is the unit. Both gifts agree in everything else, so unit 24 must be the
  // reason for the refusal.
  const api::PresentGoods gift{1, 4, 28}, unsold{1, 24, 28};
  EXPECT_FALSE(ann.ask(api::SendPresent{unsold, "Bob"})->isYes())
      << "a unit that the shop doesn't sell can't be a gift";
  EXPECT_FALSE(ann.ask(api::SendPresent{gift, "Eve"})->isYes());
  EXPECT_TRUE(ann.ask(api::SendPresent{gift, "Bob"})->isYes());
  EXPECT_TRUE(ann.ask(api::CheckPresents{})->empty());
  const auto waiting = bob.ask(api::CheckPresents{});
  ASSERT_EQ(waiting->size(), 1);
  EXPECT_EQ(waiting->front().goods.unit, 4);
  EXPECT_EQ(waiting->front().sender.name, "Ann");
  const api::GetPresent take{waiting->front().id};
  // Ann knows the number of the gift, but it belongs to Bob. Her attempt must not use it up
  // either, since he takes it next.
  EXPECT_FALSE(ann.ask(take)->isYes());
  EXPECT_TRUE(bob.ask(take)->isYes());
  EXPECT_FALSE(bob.ask(take)->isYes());
  EXPECT_TRUE(bob.ask(api::CheckPresents{})->empty());

  const api::GenPromo month{.target = 1, .prefix = "YUB", .prize = 1, .amount = 30, .time = 60};
  // The same request twice gives two codes. The second one is kept for the case in which nobody
  // activates it first.
  const std::string code = ann.ask(month)->code, other = ann.ask(month)->code;
  const api::UpdatePromo activate{code, api::UpdatePromo::active}, close{code, api::UpdatePromo::closed};
  EXPECT_EQ(bob.ask(api::CheckPromo{code})->amount, 30);
  EXPECT_TRUE(bob.ask(activate)->isValid);
  // Status 2 means that the code is active, and 3 below that it is closed. Only the player who has
  // activated a code can close it.
  EXPECT_EQ(ann.ask(api::CheckPromo{code})->status, 2);
  EXPECT_FALSE(ann.ask(close)->isValid);
  EXPECT_TRUE(bob.ask(close)->isValid);
  EXPECT_EQ(bob.ask(api::CheckPromo{code})->status, 3);
  EXPECT_TRUE(bob.ask(api::UpdatePromo{other, api::UpdatePromo::closed})->isValid)
      << "a server that continues from an old copy may not know that Bob has activated the code";
  // Bob's request has closed the code, although he never activated it. After that, it no longer
  // works for Ann.
  EXPECT_FALSE(ann.ask(api::UpdatePromo{other, api::UpdatePromo::closed})->isValid);
  EXPECT_FALSE(bob.ask(api::CheckPromo{"x"})->exists);
}

// A request that the client can send like any other, but whose action the server doesn't offer.
struct Unheard {
  static constexpr std::string_view NAME = "unheard";
  using Answer = api::Nothing;
};
TEST_F(EndToEnd, RefusesWrongSignatures) {
  net::Access guessed = server.access();
  guessed.requestKey = "guess";
  Machine stranger(guessed);
  // The registration in the constructor was signed with the wrong key, so the client has no id.
  EXPECT_EQ(stranger.id(), 0);
  Machine player(server.access()), thief(server.access());
  EXPECT_EQ(player.launch(), Outcome::value);
  EXPECT_EQ(player.ask(Unheard{}).outcome(), Outcome::refused);  // not offered
  // 30 million characters are too much for one request. It fails without a proper refusal, and the
  // next launch shows that client and server go on normally.
  EXPECT_EQ(player.ask(api::SaveGame{std::string(30'000'000, 'x')}).outcome(), Outcome::failed);
  EXPECT_EQ(player.launch(), Outcome::value);
  const std::int64_t own = thief.id();
  thief.player.setSetting("id", player.id());  // the secret is still the thief's own
  EXPECT_EQ(thief.ask(api::RenameRequest{"Thief"}).outcome(), Outcome::refused);
  thief.player.setSetting("id", own);
  // The refusal under the wrong id must not have cost the client its own account.
  EXPECT_EQ(thief.ask(api::RenameRequest{"Thief"}).outcome(), Outcome::value);
}

TEST_F(EndToEnd, ReturnsEachReminderOnce) {
  Machine ann(server.access()), bob(server.access());
  // Ann's reminder is due at once and Bob's in 500 seconds, so only hers may be returned.
  ann.ask(api::AddUserNotification{"The cup begins", 0});
  bob.ask(api::AddUserNotification{"The cup begins", 500});
  const auto due = server.takeReminders();
  ASSERT_EQ(due.size(), 1u);
  EXPECT_EQ(due[0].player, ann.id());
  EXPECT_EQ(due[0].text, "The cup begins");
  // takeReminders() also removes what it returns, otherwise Ann would get the same message again
  // and again.
  EXPECT_TRUE(server.takeReminders().empty());
}

// An attacker sends a recorded request again.
TEST_F(EndToEnd, RefusesReplayedRequests) {
  // Goes round `net::Client`, so that a test can choose the number of each request. An answer that
  // isn't JSON gives a discarded value instead of an exception.
  const auto post = [&](const std::string& form) {
    httplib::Client line(server.access().address);
    const auto answer = line.Post(std::string(net::GATEWAY), form, "application/x-www-form-urlencoded");
    return answer ? json::parse(answer->body, nullptr, false) : json();
  };
  const std::string date = net::isoDate(std::time(nullptr));
  // There is no secret yet, so the key "a" alone signs this request. Later ones are signed with
  // the key followed by the account's secret.
  const json account =
      post(net::signForm("&id=0&auth_number=&auth_hash=&action=registerUser", "a", 1, date, 0));
  const std::int64_t id = account.value("id", 0);
  const auto remind = [&](int number) {
    return post(net::signForm("&id=" + std::to_string(id) + "&auth_number=&auth_hash=" +
                                  "&action=addUserNotification&notification=x&timeVal=0&Type=1",
                              "a" + account.value("secret", ""), number, date, id));
  };
  // In the first round, the numbers are new and accepted even out of order: 97 may come after 100.
  // In the second round, the same three are refused.
  for (const bool isRepeated : {false, true})
    for (const int number : {100, 97, 130}) EXPECT_EQ(remind(number).contains("refused"), isRepeated);
  store::Database kept(folder.path / "server.db", store::Database::readOnly);
  // The refused repetitions have stored nothing.
  EXPECT_EQ(kept.number("SELECT count(*) FROM reminders"), 3);
  // Pushes the highest number to 239. Then 130, which was used, and 150, which wasn't, are both
  // too old. The refusal names 239, from which a client can continue.
  for (int number = 200; number < 240; ++number) remind(number);
  for (const int number : {130, 150})
    EXPECT_EQ(remind(number)["number"], 239) << "a request with an old number must be refused";
}

TEST_F(EndToEnd, HeedsBansAndNewPasswordsWhileItRuns) {
  Machine ann(server.access());
  const std::int64_t id = ann.id();
  ann.ask(api::RenameRequest{"Ann"});
  // The client's load gets the password in this hashed form too, so `load` below does the same
  // with each password, also with the one that resetPassword() returns.
  ann.ask(api::SetPassword{engine::md5Hex("first")});
  ann.ask([&](auto done) { ann.client.updateMyData(done); });
  ASSERT_EQ(ann.ask([&](auto done) { ann.client.backup.saveGameBackup(done); }), Outcome::value);
  const auto load = [&](const std::string& password) {
    // Uses a new client for each attempt, so that loading can't change Ann's own client.
    return Machine(server.access()).load("Ann", engine::md5Hex(password)) == Backup::loaded;
  };

  // The commands change the file through their own connection. The running server must notice this
  // at the next request, without a restart.
  server::ServerDatabase db(folder.path / "server.db", [] { return 0; }, "data/main.db");
  std::string newPassword;
  // The rows build on each other: the ban is lifted by the second command, and the third one
  // replaces the password. `newPassword` is captured by reference, so the checks after the third
  // command already use the new one.
  const struct {
    const char* name;
    std::function<void()> run;
    Outcome play;
    bool loadsWithOld, loadsWithNew;
  } commands[] = {
      {"ban", [&] { setBanned(db, id, true); }, Outcome::refused, false, false},
      {"unban", [&] { setBanned(db, id, false); }, Outcome::value, true, false},
      {"new password", [&] { newPassword = resetPassword(db, id); }, Outcome::value, false, true}};
  for (const auto& command : commands) {
    command.run();
    EXPECT_EQ(ann.launch(), command.play) << command.name;
    ann.ask([&](auto done) { ann.client.updateMyData(done); });
    // A banned client must still learn of the ban, although its launch is refused.
    EXPECT_EQ(ann.player.getSetting("is_banned"), command.play == Outcome::refused) << command.name;
    EXPECT_EQ(load("first"), command.loadsWithOld) << command.name;
    EXPECT_EQ(load(newPassword), command.loadsWithNew) << command.name;
  }
  EXPECT_EQ(ann.id(), id);  // a banned client keeps its id
}

// The server no longer knows Ann, so her client registers her again. Later, the server refuses the report
// that she sent with her old id. The client mustn't register her a second time.
TEST_F(EndToEnd, RegistersAnUnknownPlayerAgainOnce) {
  Machine ann(server.access()), bob(server.access());
  server::ServerDatabase db(folder.path / "server.db", [] { return 0; }, "data/main.db");
  db.run("DELETE FROM players WHERE id = ?", ann.id());
  // Leaves the report waiting under the old id, while the launch makes the client notice that this
  // id is unknown.
  ann.client.send(api::IWin{.battle = 5});
  EXPECT_EQ(ann.launch(), Outcome::refused);
  // Moves the client's clock on by 80 seconds in less than a second of real time, enough for it to
  // register and to repeat the waiting report.
  for (int second = 0; second < 80; ++second) {
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    ann.outside.clock.time += 1000;
    ann.app.frame();
  }
  EXPECT_EQ(ann.launch(), Outcome::value);
  // Deleting Ann left only Bob. One new registration makes 2, a second one would make 3.
  EXPECT_EQ(db.number("SELECT count(*) FROM players"), 2);
}

TEST_F(EndToEnd, AcceptsClientsWithAWrongDate) {
  for (const int days : {10, -400}) {
    Machine player(server.access(), false);
    // The wrong date is set before the registration, so the very first request already has it. One
    // date lies ahead of the server's, the other more than a year behind.
    player.outside.clock.start += days * 86'400;
    int told = 0;
    player.client.listen<net::WrongClock>([&](const net::WrongClock&) { ++told; });
    EXPECT_EQ(player.ask([&](auto done) { player.client.account.registerUser(done); }), Outcome::value);
    EXPECT_EQ(player.launch(), Outcome::value);
    // The player is told once, not at each request.
    EXPECT_EQ(told, 1);
    player.outside.clock.start -= days * 86'400;  // the clock was corrected
    // The client had adapted to the wrong clock. It must give this up when the clock is right
    // again, or it would now be wrong by the same number of days.
    EXPECT_EQ(player.launch(), Outcome::value);
  }
}

// This server names another date in each answer.
TEST(ServerDate, StopsFollowingAServerWithRandomDates) {
  httplib::Server liar;
  // Atomic, because the handler runs in the threads of the server while the test reads it.
  std::atomic<int> asked = 0;
  liar.Post(".*", [&](const httplib::Request&, httplib::Response& answer) {
    // Each answer is 10 days later than the one before. A client that corrects its date is
    // therefore wrong again with its next request.
    const json refusal{{"refused", net::WRONG_SIGNATURE}, {"date", net::isoDate(++asked * 10 * 86'400)}};
    answer.set_content(refusal.dump(), "application/json");
  });
  const int port = liar.bind_to_any_port("127.0.0.1");
  std::thread thread([&] { liar.listen_after_bind(); });
  while (!liar.is_running()) std::this_thread::yield();
  Machine player({.address = "http://127.0.0.1:" + std::to_string(port), .requestKey = "a"}, false);
  // Nobody can register with this server, so the client gets an id by hand.
  player.player.setSetting("id", server::FIRST_PLAYER);
  std::optional<Outcome> outcome;
  player.client.ask(player.client, api::Launch{},
                    [&](const api::Result<api::Launch>& came) { outcome = came.outcome(); });
  player.await(outcome);
  EXPECT_EQ(outcome, Outcome::refused);
  // The client may try again a few times with a new date, but then has to accept the refusal.
  EXPECT_LE(asked, 4);
  // The thread returns only after stop(), so join() must come second.
  liar.stop();
  thread.join();
}

// Incomplete requests on 400 connections don't delay other clients.
TEST_F(EndToEnd, AnswersQuicklyInSpiteOfSlowClients) {
  const auto sockets = engine::makeSockets();
  std::vector<std::unique_ptr<engine::Socket>> lines;
  const int port = std::stoi(server.access().address.substr(server.access().address.rfind(':') + 1));
  // Opens all connections first and waits for them afterwards, so they are established side by
  // side.
  for (int i = 0; i < 400; ++i) lines.push_back(sockets->connect("127.0.0.1", port));
  for (int i = 0; i < 400; ++i) {
    while (lines[std::size_t(i)]->state() == engine::Socket::connecting) std::this_thread::yield();
    // Half of the requests announce 100 bytes and send 3. The others stop within the first word.
    // The server has to wait for more in both cases.
    lines[std::size_t(i)]->write(i % 2 ? "POST /orbek/gateway.php HTTP/1.1\r\nContent-Length: 100\r\n\r\nid="
                                       : "GE");
  }
  const auto start = std::chrono::steady_clock::now();
  Machine player(server.access());
  EXPECT_EQ(player.launch(), Outcome::value);
  // The two seconds include the registration in the constructor as well as the launch.
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
}

// The server must not read such a list, because all other players would wait for a second or more.
TEST_F(EndToEnd, RefusesEndlessLists) {
  Machine player(server.access());
  const api::PollSendAnswer list{.poll = 1, .answer = std::vector<int>(100'000)};
  EXPECT_EQ(player.ask(list).outcome(), Outcome::failed);
}

// All requests come from the proxy's address.
TEST_F(EndToEnd, LimitsEachClientBehindAProxy) {
  httplib::Client proxy(server.access().address);
  const auto reportErrors = [&](const char* client) {
    const auto answer = proxy.Post(std::string(net::ERROR_REPORT), {{"X-Real-IP", client}}, "data=%5B%5D",
                                   "application/x-www-form-urlencoded");
    return answer ? answer->body : "no answer";
  };
  std::string last;
  // The 61st report in a row gets "0", as the limit has been reached. Another client gets "1" over
  // the same connection, so the server must count by the `X-Real-IP` header.
  for (int i = 0; i < 61; ++i) last = reportErrors("192.0.2.1");
  EXPECT_EQ(last, "0");
  EXPECT_EQ(reportErrors("192.0.2.2"), "1");
}

TEST(Https, LetsInOnlyTheServerWithTheRightKey) {
  const Folder folder;
  engine::writeFile(folder.path / "static/local_maps/good.level", std::string(1 << 20, 'x'));
  // Both starts use the same folder and so the same `https.pem`. That is why the second server has
  // the key that the clients already know.
  const auto start = [&] {
    return std::make_unique<server::Server>(
        server::Options{.data = folder.path,
                        .dictionary = "data/main.db",
                        .certificate = server::certificateIn(folder.path / "https.pem", true),
                        .access = {.requestKey = "a", .deliveryKey = "b"}});
  };
  auto server = start();
  net::Access access = server->access();
  ASSERT_TRUE(access.address.starts_with("https://"));
  // The client below reads its access from a file, so the fingerprint has to survive being written
  // and read.
  ASSERT_TRUE(net::writeAccess(folder.path / "access.json", access));
  Machine ann(net::readAccess(folder.path / "access.json").value());
  EXPECT_EQ(ann.ask(api::RenameRequest{"Ann"})->result, api::RenameRequest::Answer::given);
  EXPECT_EQ(ann.ask(api::SetPassword{"pa55word"}).outcome(), Outcome::value);
  EXPECT_EQ(ann.ask([&](auto done) { ann.client.updateMyData(done); }), Outcome::value);
  EXPECT_EQ(ann.ask([&](auto done) { ann.client.backup.saveGameBackup(done); }), Outcome::value);
  std::optional<bool> found;
  // Accepts the level only if the whole 1 MiB has arrived.
  ann.client.levels.isLevel = [](std::string_view text) { return text.size() == 1 << 20; };
  ann.client.getMissionLevel(ann.client, "good", [&](bool isThere) { found = isThere; });
  ann.await(found);
  EXPECT_EQ(found, true);

  // The old server has to end before the new one opens the same files.
  server.reset();
  server = start();
  EXPECT_EQ(server->access().fingerprint, access.fingerprint);
  // The restarted server may use another port, so the address is renewed. The fingerprint stays
  // the one from before the restart.
  access.address = server->access().address;
  EXPECT_EQ(Machine(access).load("Ann", "pa55word"), Backup::loaded);
  for (const char* wrong : {"", "sha256//AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA="}) {
    access.fingerprint = wrong;
    Machine stranger(access, false);
    // The client must break off before it gets an answer, hence `failed` and not `refused`.
    EXPECT_EQ(stranger.ask([&](auto done) { stranger.client.account.registerUser(done); }), Outcome::failed);
  }
}

// A player from before there were secrets keeps the id and gets a secret from the server inside the game.
TEST(EmbeddedServer, KeepsPlayersOfEarlierVersions) {
  Folder folder;
  // Creates the table as an earlier server would have left it, without a column for secrets. The
  // id of Ann's row must equal `FIRST_PLAYER`, which both clients use below.
  store::Database(folder.path / "server.db", store::Database::readWrite)
      .run(
          "CREATE TABLE players (id INTEGER PRIMARY KEY, registered INT, seen INT, name TEXT);"
          "INSERT INTO players VALUES (7124151, 1, 1, 'Ann')");
  const net::Access keys{.requestKey = "a", .deliveryKey = "b", .server = std::string(net::EMBEDDED_SERVER)};
  server::Server server({.data = folder.path, .dictionary = "data/main.db", .access = keys});
  Machine ann(server.access(), false);
  ann.player.setSetting("id", server::FIRST_PLAYER);
  // The first client that comes with this id and no secret gets one. From then on, the id alone is
  // not enough, so the second client is refused.
  EXPECT_EQ(ann.ask([&](auto done) { ann.client.updateMyData(done); }), Outcome::value);
  Machine other(server.access(), false);
  other.player.setSetting("id", server::FIRST_PLAYER);
  EXPECT_EQ(other.launch(), Outcome::refused) << "the second client must not get the same player";
  EXPECT_EQ(ann.launch(), Outcome::value);
}

TEST_F(EndToEnd, RefusesAPortThatAnotherServerUses) {
  const std::string address = server.access().address;
  const int port = std::stoi(address.substr(address.rfind(':') + 1));
  // The new server has its own folder, so only the port can be the reason for the exception.
  EXPECT_THROW(server::Server({.data = folder.path / "second", .port = port}), std::runtime_error);
}

TEST_F(EndToEnd, TellsWhenItHasToGoOnWithItsLastCopy) {
  const std::filesystem::path file = folder.path / "server.db";
  server.openDatabase();
  EXPECT_TRUE(server.keepCopy());
  // Moves all changes from the `-wal` file into the database. Otherwise SQLite could read an
  // intact page from there, and the damage below would go unnoticed.
  store::Database(file, store::Database::readWrite).run("PRAGMA wal_checkpoint(TRUNCATE)");
  std::fstream(file, std::ios::in | std::ios::out | std::ios::binary) << '?';
  // The damaged database must not replace the last good copy.
  EXPECT_FALSE(server.keepCopy());
  std::filesystem::remove(store::copyPath(file));
  EXPECT_TRUE(server.keepCopy()) << "without a copy, it couldn't start again";
}

// The operator gets an error at once for goods that no client could accept.
TEST(ServerDatabase, RefusesUnknownGoods) {
  server::ServerDatabase db({}, [] { return 0; }, "data/main.db");
  const struct {
    const char* parcel;
    bool isSound;
  } cases[] = {{R"({"badges": 5, "units": [12, 40], "units_multiplier": 3})", true},
               {R"({"bagdes": 5})", false},
               {R"({})", false},
               {R"({"units": 12})", false},
               {R"({"units": [12, 99999]})", false},
               {R"({"units_multiplier": 0})", false},
               {R"({"general_id": 14, "general_hours": 24})", true},
               {R"({"general_id": 14})", false},
               {R"({"general_id": 1, "general_hours": 24})", false},  // serves only the Soviets
               {R"({"mission_packs": [1]})", false}};
  // addDelivery() returns the reason for a refusal, or an empty text. Unit 12 is valid, as the
  // first case shows, so it is the number of 101 units that is refused.
  EXPECT_NE(server::addDelivery(db, 7, {{"units", std::vector<int>(101, 12)}}), "");
  for (const auto& c : cases)
    EXPECT_EQ(server::addDelivery(db, 7, json::parse(c.parcel)).empty(), c.isSound) << c.parcel;
  EXPECT_EQ(server::addGift(db, 7, 2, 1, ""), "");
  for (const int building :
       {200, core::GERMAN_TANK_FACTORY, core::SOVIET_HEADQUARTERS, core::TRAINING_GROUND})
    EXPECT_NE(server::addGift(db, 7, building, 1, ""), "") << building;
}

}
