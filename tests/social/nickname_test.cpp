#include <gtest/gtest.h>

#include "../kit/game.h"
#include "player/player.h"
#include "social/nickname_window.h"

namespace {

using nlohmann::json;

struct Office : kit::Game {
  net::Client client{app, player, texts, {"http://server", "key", "parcels"}};
  Office() : Game(3) { player.setSetting("id", 7'124'200); }
  void server(const json& body) { answers["http://server" + std::string(net::GATEWAY)] = {200, body.dump()}; }
  engine::Ref<social::NicknameWindow> open() {
    auto& window = stage.add<social::NicknameWindow>(context, client);
    window.show();
    run(600);
    return window;
  }
  void touch(float y) {  // in the middle of the screen
    tap(stage.centre() + engine::Vec{0, y});
    run(2200);
  }
  std::vector<std::string> asked() {
    std::vector<std::string> names;
    for (const auto& request : std::exchange(requests, {}))
      if (const auto form = *net::parseForm(request.body); form.contains("new_name"))
        names.push_back(form.at("new_name"));
    return names;
  }
};

constexpr float NAME = -88, SEND = 164, RETRY = 116;

}

TEST(Nickname, AskedForUntilTheServerAgrees) {
  Office game;
  const auto window = game.open();
  game.touch(SEND);  // nothing typed
  EXPECT_TRUE(game.asked().empty());
  game.touch(NAME);
  game.type("Ann");
  game.server({{"result", -1}});
  game.touch(SEND);
  EXPECT_EQ(game.asked(), std::vector<std::string>{"Ann"});
  game.touch(RETRY);
  game.touch(NAME);
  game.type("a");
  game.server({{"result", 1},
               {"clan_war_start", 0},
               {"clan_war_end", 0},
               {"tournament_start", 0},
               {"top_bonus_last", 0},
               {"server_time", game.clock.epoch()},
               {"lock_username", 1},
               {"name", "Anna"}});
  game.touch(SEND);
  EXPECT_EQ(game.asked(), std::vector<std::string>{"Anna"});
  EXPECT_EQ(game.player.getText("username"), "Anna");
  EXPECT_FALSE(window);
}

TEST(Nickname, WhatIsBeingCheckedCantBeChanged) {
  Office game;
  game.player.setSetting("rename_pending", 1);
  const auto window = game.open();
  game.touch(NAME);
  game.type("Ann");
  game.touch(SEND);
  EXPECT_TRUE(window);
  EXPECT_TRUE(game.asked().empty());
}
