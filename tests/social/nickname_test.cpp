#include <gtest/gtest.h>

#include "../kit/game.h"
#include "player/player.h"
#include "social/nickname_window.h"

namespace {

struct Office : kit::Game {
  engine::Ref<social::NicknameWindow> open() {
    auto& window = stage.add<social::NicknameWindow>(context);
    window.show();
    run(600);
    return window;
  }
  void touch(float y) {  // in the middle column of the screen
    tap(stage.centre() + engine::Vec{0, y});
    run(2200);
  }
  std::vector<std::string> asked() { return std::exchange(server.asked, {}); }
};

constexpr float NAME = -88, SEND = 164, RETRY = 116;

}

TEST(Nickname, IsAskedForUntilTheServerAccepts) {
  Office game;
  const auto window = game.open();
  game.touch(SEND);  // without a name
  EXPECT_TRUE(game.asked().empty());
  game.touch(NAME);
  game.type("Ann");
  game.server.answers["renameRequest"] = {{"result", -1}};
  game.touch(SEND);
  EXPECT_EQ(game.asked(), std::vector<std::string>{"renameRequest?new_name=Ann"});
  game.touch(RETRY);
  game.touch(NAME);
  game.type("a");
  game.server.answers["renameRequest"] = {{"result", 1}};
  game.touch(SEND);
  EXPECT_EQ(game.asked(), std::vector<std::string>{"renameRequest?new_name=Anna"});
  EXPECT_FALSE(window);
}

TEST(Nickname, CantBeChangedWhileItIsChecked) {
  Office game;
  game.player.setSetting("rename_pending", 1);
  const auto window = game.open();
  game.touch(NAME);
  game.type("Ann");
  game.touch(SEND);
  EXPECT_TRUE(window);
  EXPECT_TRUE(game.asked().empty());
}
