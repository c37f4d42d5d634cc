#include <gtest/gtest.h>

#include "api/text.h"
#include "player/player.h"
#include "shop/banners.h"
#include "tests/kit/game.h"

using namespace api::banners;

namespace {

struct Player : kit::Game {
  std::unique_ptr<shop::Banners> banners;
  Player() {
    answers[std::string(PING)] = {200, std::string(PONG), ""};
    for (const char* picture : {"1.png", "2.png", "3.png"})
      answers[std::string(ADVERTS) + picture] = {200, "a picture", ""};
  }
  void start(std::string answer) {  // `answer`: the server's answer to each request for PATH
    answers[std::string(PATH)] = {200, std::move(answer), ""};
    banners = std::make_unique<shop::Banners>(app, context);
    banners->start();
    run(300);
  }
  std::string adverts(int count) const {
    Adverts all{.count = count, .app = 9};
    for (int i = 1; i <= count; ++i)
      all.ads.push_back({.id = i, .oldApp = 10 + i, .isIos = 1, .iosEn = std::to_string(i) + ".png"});
    return api::textOf(all);
  }
  std::string shown() {  // shows an advert, closes it, and returns the id of the advertised game
    const std::size_t before = requests.size();
    engine::Node* advert = banners->showBanner(stage);
    if (!advert) return "none";
    tap(stage.centre() + engine::Vec{384 - 20, 20 - 384});  // closes the advert
    run(100);
    EXPECT_TRUE(stage.count() == 0);
    const std::string& report = requests.at(before).body;
    return report.substr(report.rfind('=') + 1);
  }
};

}

TEST(Banners, ShowTheNewestAdvertFirstExceptInTheFirstRun) {
  Player game;
  game.start(game.adverts(0));
  EXPECT_EQ(game.shown(), "none");
  game.start(game.adverts(1));
  EXPECT_FALSE(game.banners->hasNewAdvert());
  for (const int newest : {2, 3}) {
    game.start(game.adverts(newest));
    game.start(game.adverts(newest));  // after a restart, it is still new
    EXPECT_TRUE(game.banners->hasNewAdvert());
    EXPECT_EQ(game.shown(), std::to_string(10 + newest));
    EXPECT_FALSE(game.banners->hasNewAdvert());
  }
  EXPECT_NE(game.shown(), "none");
}

// Adverts open by themselves. The first tap is often aimed at something in the base.
TEST(Banners, LeadOutOfTheGameOnlyWhenTheyWereSeen) {
  Player game;
  for (const int newest : {1, 2}) game.start(game.adverts(newest));
  const engine::Ref<engine::Node> advert(*game.banners->showBanner(game.stage));
  game.tap(game.stage.centre());
  EXPECT_TRUE(advert);
  game.run(1000);
  game.tap(game.stage.centre());
  EXPECT_FALSE(advert);
}

TEST(Banners, PayOnceForAnInstalledGame) {
  Player game;
  Announcements games{.count = 2, .app = 1};
  games.banners[1] = {.app = 1, .title = "This game", .bonus = 30};
  games.banners[2] = {.app = 2, .title = "Another", .bonus = 50};
  const auto before = game.player.getSetting("balance");
  game.start(api::textOf(std::vector<Installed>{{1, 0}, {2, 0}}));
  game.answers[std::string(PATH)].body = api::textOf(games);
  for (int visit = 0; visit < 2; ++visit) {  // the server's list still says that the bonus wasn't given
    engine::Node* window = game.banners->showGamesWindow(game.stage);
    ASSERT_TRUE(window);
    game.run(300);
    EXPECT_EQ(game.player.getSetting("balance"), before + 50);
    window->remove();
  }
}
