/*
 * Opens the window of a daily award for each mix of premium time and demonstration, and compares
 * the player's wealth before and after. No frame runs in between, so the prizes must be paid while
 * the window opens.
 */
#include <gtest/gtest.h>

#include "clans/award_window.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/goods.h"
#include "tests/kit/game.h"

namespace {

// The sum of all amounts that a daily award can increase.
std::int64_t wealth(const player::Player& player) {
  std::int64_t sum = 0;
  for (const auto kind : {store::Currency::balance, store::Currency::steel, store::Currency::soldiers})
    sum += player.wallet.amount(kind);
  // A unit counts as one whatever its kind, and entries without a positive id are left out.
  for (const player::Unit& unit : player.army.units) sum += unit.id > 0;
  for (const player::Gadget& gadget : player.generals.gadgets) sum += gadget.count;
  return sum;
}

}

// Only players with premium time get the second box. A demonstration pays nothing.
TEST(AwardWindow, PaysBeforeABoxIsOpened) {
  const auto gain = [](bool isPremium, bool isDemo) {
    kit::Game game;
    kit::Payments payments{game.app, game.context};
    shop::Checkout checkout{game.app, game.context, payments};
    if (isPremium) game.player.setSetting("premium_end", game.player.now() + 100);
    const auto before = wealth(game.player);
    clans::addAwards(game.context, checkout);
    game.windows.open(kit::open::Award{.battle = kit::open::Award::netplay, .isDemo = isDemo});
    return wealth(game.player) - before;
  };
  const auto once = gain(false, false);
  EXPECT_GT(once, 0);
  // Both boxes must be worth the same in this sum, and a new game must always draw the same award.
  EXPECT_EQ(gain(true, false), 2 * once);
  EXPECT_EQ(gain(false, true), 0);
  EXPECT_EQ(gain(true, true), 0);
}
