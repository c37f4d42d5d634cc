#include <gtest/gtest.h>

#include "kit/open_windows.h"
#include "player/home_base.h"
#include "player/player.h"
#include "social/building_notices.h"
#include "tests/kit/game.h"

TEST(BuildingNotices, OpenAboveEverythingAndClose) {
  kit::Game game;
  social::addBuildingNotices(game.context);
  auto& view = game.stage.add<engine::Group>();
  const auto close = [&](engine::Node* window, float button) {
    ASSERT_TRUE(window);
    EXPECT_EQ(window->parent(), &game.stage);
    const engine::Ref<engine::Node> open(*window);
    game.run(600);
    game.tap(game.stage.centre() + engine::Vec{0, button});
    game.run(600);
    EXPECT_FALSE(open);
  };
  for (const int owned : {0, 3, 5}) {  // with five, the next part completes a building
    game.player.homeBase.prebuilded.clear();
    game.player.homeBase.addToStock(5, 0, owned + 1);
    close(game.windows.open(kit::open::BuildingParts{5, 1}, &view), 164);
  }
  const std::string name = game.player.dict.buildings[4].name.text;
  game.player.homeBase.addToStock(4, 0, 2);
  for (const auto& [given, title] : {std::pair{1, name + ": 3 of 6"}, {6, name}}) {
    game.player.homeBase.addToStock(4, 0, given);
    engine::Node* window = game.windows.open(kit::open::BuildingGift{4, given, "Thank you!"}, &view);
    EXPECT_TRUE(game.shows(title)) << "a gift of " << given;
    close(window, 203);
  }
  EXPECT_FALSE(game.windows.open(kit::open::BuildingGift{999, 1, {}}, &view));
}
