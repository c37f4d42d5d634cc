#include <gtest/gtest.h>

#include "base/open_base.h"
#include "engine/files.h"
#include "kit/window.h"
#include "player/player.h"
#include "social/backup_windows.h"
#include "social/settings_window.h"
#include "tests/kit/game.h"

namespace {

using nlohmann::json;

// A device on which a player types and taps. The test gives the server's answers.
struct Device : kit::Game {
  net::Client client{app, player, texts, {"http://server", "key", "parcels"}};
  std::string seen;  // w: a window or message has opened, m: the missions have opened
  engine::Owner ear{app};

  Device() : Game(3) {
    player.setSetting("id", 7'124'200);
    ear.listen<kit::WindowAction>([this](const kit::WindowAction& event) {
      if (event.action == kit::WindowAction::open) seen += 'w';
    });
    windows.add<base::ToMissions>([this](engine::Group&, const base::ToMissions&) -> engine::Node* {
      seen += 'm';
      return nullptr;
    });
  }
  void server(std::string body) {
    answers["http://server" + std::string(net::GATEWAY)] = {200, std::move(body)};
  }
  void load(const std::string& password) {
    stage.add<social::RestoreWindow>(context, client);
    run(600);
    press("gui/kit/input");
    type("Ann");
    key("tab");
    type(password);
    key("return");
    run(850);
  }
  std::vector<net::FormFields> asked() {
    std::vector<net::FormFields> all;
    for (const auto& request : std::exchange(requests, {})) all.push_back(*net::parseForm(request.body));
    return all;
  }
};

TEST(Backup, IsRestoredOnAnotherDevice) {
  Device old;
  old.player.setSetting("balance", 777);
  old.player.setSetting("last_save_date", 20231114);  // today's backup exists, but Save must make another
  old.server(json{{"result", 1},
                  {"is_password_set", 1},
                  {"clan_war_start", 0},
                  {"clan_war_end", 0},
                  {"tournament_start", 0},
                  {"top_bonus_last", 0},
                  {"server_time", old.clock.epoch()}}
                 .dump());
  const engine::Ref<social::SaveWindow> window = old.stage.add<social::SaveWindow>(old.context, old.client);
  old.run(600);
  old.press("Save");  // without a password
  EXPECT_TRUE(window);
  EXPECT_TRUE(old.asked().empty());
  old.press("gui/kit/input");
  old.type("secret");
  old.press("Save");
  old.run(1000);
  EXPECT_FALSE(window);
  const auto asked = old.asked();
  ASSERT_EQ(asked.size(), 3u);
  EXPECT_EQ(asked[0].at("action"), "setPassword");
  EXPECT_EQ(asked[0].at("password"), engine::md5Hex("secret"));
  EXPECT_EQ(asked[1].at("action"), "getMyData");
  EXPECT_EQ(asked[2].at("action"), "saveGame");

  Device fresh;
  fresh.server(json{
      {"result", 1}, {"id", 7'124'200}, {"secret", "s"}, {"save_data", json::parse(asked[2].at("gamedata"))}}
                   .dump());
  fresh.load("secret");
  EXPECT_EQ(fresh.seen, "wm");
  EXPECT_EQ(fresh.player.getSetting("balance"), 777);
  const auto sent = fresh.asked();
  ASSERT_FALSE(sent.empty());
  EXPECT_EQ(sent[0].at("login"), "Ann");
  EXPECT_EQ(sent[0].at("password"), engine::md5Hex("secret"));
}

TEST(Backup, ChangesNothingWithoutAValidAnswer) {
  Device device;
  const std::string before = device.player.makeBackup().at("buildings").dump();
  device.load("x");              // the server doesn't answer
  EXPECT_EQ(device.seen, "ww");  // the second window says so
  device.server(R"({"result": 0})");
  device.load("guess");
  EXPECT_EQ(device.seen, "wwww");  // the last window says that name or password are wrong
  EXPECT_EQ(device.player.makeBackup().at("buildings").dump(), before);

  // The player has no id yet: the game asks the server for one, and reports that this failed.
  device.player.setSetting("id", 0);
  device.asked();
  device.load("x");
  EXPECT_EQ(device.asked().at(0).at("action"), "registerUser");
  EXPECT_EQ(device.seen, "wwwwww");
}

TEST(Settings, SwitchThroughTheSoundModes) {
  Device device;
  device.player.setSetting("nosound", 1);  // the settings window shows "Off", even if music is on
  device.stage.add<social::SettingsWindow>(device.context, device.client,
                                           social::Addresses{.support = "help"});
  device.run(600);
  std::string heard;
  for (const char* shown : {"Off", "Music", "Sound", "Off"}) {
    device.press(shown);
    heard += device.player.getSetting("nosound") ? '-' : 's';
    heard += device.player.getSetting("nomusic") ? '-' : 'm';
  }
  EXPECT_EQ(heard, "sms---sm");
}

}
