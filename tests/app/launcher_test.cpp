/*
 * Starts the whole game on a simulated device and checks what it requests, schedules, plays and
 * saves. An engine::TestGame holds the clock, the folders and the records of requests and sounds.
 * A test that builds another game on the same ports or app therefore starts again from the data
 * saved before. Events given to feed() take effect in the frames that follow, so each test runs at
 * least one frame before it checks the result.
 */
#include <gtest/gtest.h>

#include "app/game.h"
#include "app/launcher.h"
#include "campaign/open_campaign.h"
#include "engine/testgame.h"
#include "online/open_army.h"
#include "player/device_data.h"
#include "player/generals.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/sqlite.h"

namespace {

// Reminders are delays in seconds from now until 19:00: seven on successive days, then one 30 days
// after the first. The current time counts in whole minutes, so 18:59:30 gives 60 and not 30. At
// 19:00 exactly the first one waits a full day, and at 20:15 it waits 22 h 45 min, which is 81,900
// s.
TEST(Launcher, SchedulesRemindersForTheEvening) {
  constexpr std::int64_t HOUR = 3600, DAY = 24 * HOUR;
  const std::pair<std::int64_t, std::int64_t> cases[] = {
      {18 * HOUR + 59 * 60 + 30, 60}, {19 * HOUR, DAY}, {20 * HOUR + 15 * 60, 81'900}, {0, 19 * HOUR}};
  for (const auto& [time, first] : cases) {
    const auto times = app::Launcher::reminders(100 * DAY + time);
    ASSERT_EQ(times.size(), 8u);
    EXPECT_EQ(times[0], first);
    EXPECT_EQ(times[6], first + 6 * DAY);
    EXPECT_EQ(times[7], first + 30 * DAY);
  }
}

TEST(Launcher, RegistersOnceAndReportsLaterStarts) {
  engine::TestGame device;
  const auto asked = [&] {  // requests since the last call
    std::vector<std::string> names;
    for (const engine::HttpRequest& request : std::exchange(device.requests, {})) {
      const auto fields = *net::parseForm(request.body);
      const auto action = fields.find("action");
      // A request without an action field goes by the last part of its address, slash included,
      // such as "/ping.txt".
      names.push_back(action == fields.end() ? request.url.substr(request.url.rfind('/')) : action->second);
    }
    return names;
  };
  using Names = std::vector<std::string>;
  // Each call builds a new app on the same ports, so the second call finds the id that the first
  // one saved and takes the path of a known player.
  const auto start = [&] {
    engine::App app(device.app.ports());
    app::Game game(app, engine::Options{.start = "kitcard"});
    const bool isNew = !game.player.getSetting("id");
    EXPECT_EQ(asked(), isNew ? (Names{"registerUser", "/delivery.php", "/ping.txt"})
                             : (Names{"launch", "/delivery.php", "checkGifts", "/ping.txt",
                                      "clearUserNotifications"}));
    for (int frame = 0; frame < 7 * 60; ++frame) {
      // The id arrives after 180 of 420 frames. The notification and advertising requests of a new
      // player need it, so they appear only in the second list of requests.
      if (isNew && frame == 3 * 60) {  // the server is late
        device.answers[game.client.address() + std::string(net::GATEWAY)] = {200, "null", ""};
        game.player.setSetting("id", 7'124'151);
      }
      device.clock.time += 1000.0 / 60;
      app.frame();
    }
    EXPECT_EQ(app.scenes.name(), "kitcard");
    EXPECT_EQ(asked(),
              isNew ? (Names{"clearUserNotifications", "addMultipleUserNotifications", "setAdID"}) : Names{});
    EXPECT_EQ(game.player.deviceData.cached_images.size(), game.player.dict.units.size());
    game.player.setSetting("last_net_army", "[1]");  // only the first start empties it
    return game.player.generals.generals_enabled.size();
  };
  EXPECT_EQ(start(), 0);
  start();

  engine::App app(device.app.ports());
  app::Game game(app, engine::Options{.start = "kitcard"});
  EXPECT_EQ(game.player.getText("last_net_army"), "[1]");
  app.frame();
  app.feed({engine::InputEvent::key, 0, engine::Touch::began, {}, "back"});
  EXPECT_TRUE(app.frame());
  game.player.setSetting("steel", 77);
  // Suspending must save the game: the steel set just before has to be in the copy of the
  // database, which is read while the game object still exists.
  app.feed({engine::InputEvent::suspend});
  app.frame();
  EXPECT_FALSE(app.frame());  // no campaign battle is running, so the game has ended
  store::Database copy(app.ports().folders.documents / "general.db.copy", store::Database::readOnly);
  EXPECT_EQ(copy.number("SELECT int FROM settings WHERE var = 'steel'"), 77);
}

TEST(Launcher, RefusesToStartWithoutTheKeyOfSavedGames) {
  engine::TestGame device;
  const engine::Ports& complete = device.app.ports();
  engine::Ports incomplete = complete;
  // The resources folder now points at the caches, where the files needed at the start are
  // missing. The constructor must throw instead of going on without them.
  incomplete.folders.resources = complete.folders.caches;
  engine::App app(incomplete);
  const engine::Options options{.start = "kitcard"};
  EXPECT_THROW(app::Game(app, options, {complete.folders, complete.device, options}), std::runtime_error);
}

// During the search for an opponent, the music continues while the window is hidden.
TEST(Launcher, PausesTheMusicWhileTheWindowIsHidden) {
  enum { stays, goes, seeks };
  for (const int what : {stays, goes, seeks}) {
    engine::TestGame device;
    app::Game game(device.app, engine::Options{.start = "base"});
    game.sounds.playMusic();
    device.run(3000);
    if (what == seeks) device.app.scenes.go(online::OpenArmy{.units = {5}});
    device.run(1000);
    // Forgets the tracks started so far, so that tracks() counts only those that start after the
    // window is hidden.
    device.sounds.clear();
    const auto tracks = [&] {
      return std::ranges::count_if(device.sounds, [](const auto& name) { return name.starts_with("music"); });
    };
    // A repeated hide event must not need a second show event to undo it.
    for (int i = 0; i < 2; ++i) device.app.feed({engine::InputEvent::hide});  // as from full screen
    device.run(100);
    EXPECT_EQ(tracks(), 0);
    if (what == goes) device.app.scenes.go(campaign::OpenPlacement{{2}});
    device.run(1000);
    device.app.feed({engine::InputEvent::show});
    device.run(100);
    // The comparison with a bool means exactly one new track after the window returns, or none
    // during the search. A change of scene while hidden must not add a second track.
    EXPECT_EQ(tracks(), what != seeks) << what;
    EXPECT_EQ(game.sounds.isPlayingTracks(), what != seeks) << what;
  }
}

// The store's payment window suspends the game. The game clock must leave out that time.
TEST(Launcher, ContinuesItsClockAfterSleeping) {
  struct : engine::Phone {
    void onPush(std::function<void(const std::map<std::string, std::string>&)> opened) override {
      push = opened;
    }
    std::function<void(const std::map<std::string, std::string>&)> push;
  } phone;
  struct : engine::SimulatedAppStore {
    void buy(std::string) override {}  // the payment window stays open
  } store;
  engine::TestGame device;
  const engine::Ports& p = device.app.ports();
  // Same ports as the device, except for the store and the phone. Both are declared before the app
  // because it keeps using them until it is destroyed.
  engine::App app(
      {p.clock, p.log, p.http, p.sockets, p.system, p.screen, p.speaker, store, phone, p.folders, p.device});
  app::Game game(app, engine::Options{.start = "kitcard"});
  game.payments.buy("backupx1", "");
  app.feed({engine::InputEvent::suspend});
  app.frame();
  device.clock.time += 3'600'000;
  app.feed({engine::InputEvent::resume});
  EXPECT_TRUE(app.frame());
  // One hour, 3,600,000 ms, passed on the device clock between suspend and resume, and none of it
  // may reach the game clock.
  EXPECT_EQ(game.gameClock.time(), 0);

  phone.push({{"goToScene", "duel"}});
  EXPECT_EQ(game.context.inbox.goToScene, "duel");
}

TEST(Launcher, KeepsASavedGameForEachEdition) {
  engine::TestGame device;
  // All editions share one device. Exactly one general each time shows that no edition loads
  // another's save, and the return to edition 3 checks that the saves in between left it alone.
  for (const auto& [edition, general] : {std::pair(3, 37), {1, 1}, {2, 34}, {3, 37}}) {
    app::Game game(device.app,
                   engine::Options{.start = "kitcard", .parameters = {{"edition", std::to_string(edition)}}});
    ASSERT_EQ(game.player.generals.generals.size(), 1);
    EXPECT_EQ(game.player.generals.currentGeneral()->dict_general_id, general);
  }
}

}
