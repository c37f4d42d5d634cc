#include <gtest/gtest.h>

#include "player/player.h"
#include "social/nickname_window.h"
#include "tests/kit/game.h"

namespace {

struct Office : kit::Game {
  engine::Ref<social::NicknameWindow> open() {
    auto& window = stage.add<social::NicknameWindow>(context);
    window.show();
    run(600);
    return window;
  }
  std::vector<std::string> asked() { return std::exchange(server.asked, {}); }
};

}

TEST(Nickname, IsAskedForUntilTheServerAccepts) {
  Office game;
  const auto window = game.open();
  game.press("Send", 2200);  // without a name
  EXPECT_TRUE(game.asked().empty());
  game.press("gui/kit/input", 2200);
  game.type("Ann");
  game.server.answers["renameRequest"] = {{"result", -1}};
  game.press("Send", 2200);
  EXPECT_EQ(game.asked(), std::vector<std::string>{"renameRequest?new_name=Ann"});
  game.press("Try again", 2200);
  game.press("gui/kit/input", 2200);
  game.type("a");
  game.server.answers["renameRequest"] = {{"result", 1}};
  game.press("Send", 2200);
  EXPECT_EQ(game.asked(), std::vector<std::string>{"renameRequest?new_name=Anna"});
  EXPECT_FALSE(window);
}

TEST(Nickname, CantBeChangedWhileItIsChecked) {
  Office game;
  game.player.setSetting("rename_pending", 1);
  const auto window = game.open();
  game.press("gui/kit/input", 2200);
  game.type("Ann");
  game.press("Being checked", 2200);
  EXPECT_TRUE(window);
  EXPECT_TRUE(game.asked().empty());
}
