/*
 * Drives the sale of reinforcement calls through a store that the test controls, and checks the
 * player's settings, the prices shown and the requests to the server. A purchase passes from the
 * payments to the store, and its report comes back while the game runs, so each check follows a
 * run().
 */
#include <gtest/gtest.h>

#include "battlefield/open_battle.h"
#include "campaign/reinforcement_offer.h"
#include "player/player.h"
#include "tests/kit/game.h"

namespace {

struct Shop : kit::Game {
  kit::Payments payments{app, context};
  int refreshed = 0;
  Shop() {
    campaign::sellReinforcements(payments, app, player);
    payments.listen<battlefield::ReinforcementsBought>([this](const auto&) { ++refreshed; });
  }
};

}

TEST(ReinforcementOffer, CreditsCallsOnceWhenTheStoreConfirms) {
  Shop game;
  // The price is set before start(), and the run after it lets prices arrive.
  game.appStore.priceList[std::string(game.player.edition.productPrefix) + "backupx3"] = "3.00 EUR";
  game.payments.start();
  game.run(200);
  EXPECT_EQ(game.payments.priceText("backupx1"), "0.99 USD");
  EXPECT_EQ(game.payments.priceText("backupx3"), "3 EUR");
  std::vector<bool> answers;
  const auto buy = [&](const char* key) {
    game.payments.buy(key, "popup-buy-backup", [&](bool isBought) { answers.push_back(isBought); });
    game.payments.buy(key, "popup-buy-backup");  // a double tap
    game.run(1000);
    return game.player.getSetting("backups_left");
  };
  // A player starts with 5 calls, and this product adds 30. If the double tap counted, the result
  // would be 65.
  EXPECT_EQ(buy("backupx3"), 35);
  game.appStore.outcome = engine::PurchaseReport::cancelled;
  EXPECT_EQ(buy("backupx5"), 35);
  game.appStore.outcome = engine::PurchaseReport::purchased;
  EXPECT_EQ(buy("backupx1"), 45);
  EXPECT_EQ(answers, (std::vector{true, false, true}));
  EXPECT_EQ(game.refreshed, 2);
  EXPECT_EQ(game.player.getSetting("pches"), 2);
  EXPECT_EQ(game.server.asked.front(), "purchaseDone?placement=popup-buy-backup&product=backupx3");
}

TEST(ReinforcementOffer, CreditsAnEarlierPurchaseAtTheStart) {
  Shop game;
  game.payments.start();
  // This goes straight to the store, so no callback of a buyer waits for the report.
  game.appStore.buy("any.store.backupx1");  // paid in a run that ended before the answer
  game.run(100);
  EXPECT_EQ(game.player.getSetting("backups_left"), 15);
}
