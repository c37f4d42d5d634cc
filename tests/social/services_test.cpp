/*
 * Tests sign-in, the social network and adverts against a fake phone that the test controls.
 * Sign-in, user lookup and sharing call back at once, so results can be checked on the next line.
 * An advert instead keeps its callback until the test calls it.
 */
#include <gtest/gtest.h>

#include "player/player.h"
#include "shop/adverts.h"
#include "social/game_services.h"
#include "social/social_net.h"
#include "tests/kit/game.h"

namespace {

struct Services : engine::Phone {
  engine::Person player;
  bool isReady = true;
  std::function<void(bool)> watching;
  int posts = 0;
  bool advertReady(bool) override { return isReady; }
  // Keeps the callback, so a test can end the advert when it likes, and more than once.
  void showAdvert(bool, std::function<void(bool)> over) override { watching = std::move(over); }
  void gameServices(std::function<void(const engine::Person&)> signedIn) override { signedIn(player); }
  void networkUser(std::function<void(const engine::Person&)> found) override { found(player); }
  void tellFriends(std::string, std::function<void(bool)> done) override { ++posts, done(true); }
};

struct Known : kit::Game {
  Services services;
  net::Client client{app, player, texts, {"http://server", "key", "parcels"}};
};

}

TEST(GameServices, KnowThePlayerByNumberAndName) {
  struct Case {
    std::string name;
    bool isLocked;
    std::int64_t number;
    std::string called;
  };
  // The second case stores the number but leaves the locked name alone. The third differs from the
  // first only in its two-letter name, and expects no number, no new name and no event.
  for (const Case& c :
       {Case{"Ann", false, 5, "Ann"}, Case{"Ann", true, 5, "Me"}, Case{"An", false, 0, "Me"}}) {
    Known game;
    game.player.setSetting("username", "Me");
    game.player.setSetting("lock_username", c.isLocked);
    game.services.player = {5, c.name, ""};
    social::GameServices services(game.app, game.context, game.client, game.services);
    int told = 0;
    services.listen<social::SignedIn>([&](const social::SignedIn&) { ++told; });
    services.signIn();
    EXPECT_EQ(game.player.getSetting("gc"), c.number) << c.name;
    EXPECT_EQ(game.player.getText("username"), c.called) << c.name;
    // The bool compares as 0 or 1, so a signed-in player is announced exactly once.
    EXPECT_EQ(told, c.number != 0) << c.name;
  }
}

TEST(SocialNetwork, SharesOnceAndGivesFullNamesOnly) {
  Known game;
  game.player.setSetting("username", "Me");
  social::SocialNet net(game.app, game.context, game.services);
  int done = 0;
  // The phone confirms every share at once, so a second callback would show up here as 2.
  for (int i = 0; i < 2; ++i) net.share([&](bool) { ++done; });
  EXPECT_EQ(done, 1);
  // One word isn't a full name, so neither the name nor the picture may be taken over.
  game.services.player = {6, "Ann", "https://pictures/ann.jpg"};
  net.copyProfile();
  EXPECT_EQ(game.player.getText("username"), "Me");
  EXPECT_EQ(game.server.count("setUserPhoto"), 0);
  game.services.player.name = "Ann Miller";
  net.copyProfile();
  EXPECT_EQ(game.player.getText("username"), "Ann Miller");
  EXPECT_EQ(game.server.count("setUserPhoto"), 1);
}

TEST(Adverts, ReportToTheLastCaller) {
  Known game;
  shop::Adverts adverts(game.app, game.services);
  std::string heard;
  const auto hear = [&](char who) {
    return [&heard, who](bool isSeen) { heard += who, heard += isSeen ? '+' : '-'; };
  };
  game.services.isReady = false;
  // No advert is ready, so the caller hears false at once and "a-" is already written.
  adverts.show(shop::Adverts::rewarded, hear('a'));
  game.services.isReady = true;
  adverts.show(shop::Adverts::rewarded, hear('b'));
  game.services.watching(false);  // closed early
  game.services.watching(true);
  EXPECT_EQ(heard, "a-b+");
}
