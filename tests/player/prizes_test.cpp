/*
 * Checks that prizes are credited completely, doubled where premium time applies, and drawn from
 * goods that exist. Winner is a real Player with a standing clock and the real dictionary, so the
 * tests cover the actual prize tables and need data/main.db under the working directory. They
 * compare the player's settings, units and gadgets before and after a draw or a purchase.
 */
#include <gtest/gtest.h>

#include "core/edition.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/prizes.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace player {
namespace {

// The clock always returns the same second, so premium time that ends 100 seconds later can't run
// out during a test.
struct Winner : Player {
  explicit Winner(bool isPremium = false)
      : Player({.now = [] { return Time(1'700'000'000); }},
               store::Dictionary("data/main.db", core::edition(3), "en")) {
    setSetting("premium_end", isPremium ? now() + 100 : 0);
  }
};

TEST(Prizes, AreDoubledByPremiumTime) {
  for (const bool isPremium : {false, true}) {
    Winner player(isPremium);
    // Goods are written as kind, number, id. There is no unit 99'999, so nothing may be given.
    EXPECT_FALSE(givePrize(player, {Goods::unit, 2, 99'999}));
    // The prize is refused too when the action passed along with it fails.
    EXPECT_FALSE(givePrize(player, {Goods::unit, 2, 3}, [] { return false; }));
    EXPECT_TRUE(givePrize(player, {Goods::unit, 2, 3}));
    // Only the third call may have left units behind: 2, or twice that with premium time.
    EXPECT_EQ(player.army.units.size(), isPremium ? 4 : 2);
  }
}

// Level 0: the player has no headquarters.
TEST(Prizes, FillTheWheelAtEveryLevelOfTheHeadquarters) {
  for (const int level : {0, 1, 4, 5, 12, 30}) {
    Winner player;
    if (level > 0) player.homeBase.buildings.add({.dict_building_id = player.edition.hqId, .level = level});
    for (int seed = 1; seed <= 50; ++seed) {
      // A fixed seed for each round makes a failing wheel repeatable.
      player.setSetting("prize_seed", seed);
      const Wheel wheel = drawBattleWheel(player);
      ASSERT_EQ(wheel.prizes.size(), Wheel::SIZE);
      for (const Goods& prize : wheel.prizes) {
        EXPECT_GT(prize.number, 0) << level;
        if (prize.kind == Goods::unit) {
          EXPECT_TRUE(player.dict.units.find(prize.id)) << prize.id;
        }
      }
    }
  }
}

TEST(Prizes, AreWonOnTheWheelOnlyForATurn) {
  Winner player;
  player.setSetting("prize_turns", 1);
  // The single turn is used up here, so the same call must fail on the next line.
  EXPECT_TRUE(turnBattleWheel(player, drawBattleWheel(player)));
  EXPECT_FALSE(turnBattleWheel(player, drawBattleWheel(player)));
}

TEST(GadgetBox, GivesThePrizesOfThreeWheels) {
  using enum GadgetBox;
  for (const auto& [box, type] : {std::pair{standard, 3}, {silver, 2}, {golden, 1}}) {
    Winner player;
    const int price = priceOf(player, box).amount;
    // One badge less than the price must buy nothing.
    player.setSetting("badges", price - 1);
    EXPECT_TRUE(buyGadgetBox(player, box).empty());
    player.setSetting("badges", price);
    // A date other than 0 is needed here, or the reset checked below would go unnoticed.
    player.setSetting("last_save_date", 20270101);
    const auto wheels = buyGadgetBox(player, box);
    ASSERT_EQ(wheels.size(), 3u);
    EXPECT_EQ(player.getSetting("last_save_date"), 0)
        << "the backup would give the medals back for another try";
    // Adds up the gadgets owned and subtracts what the three wheels say was won. A remainder of 0
    // shows that the wheels and the credited gadgets agree.
    int left = 0;
    for (const Gadget& gadget : player.generals.gadgets) left += gadget.count;
    for (const Wheel& wheel : wheels) {
      EXPECT_EQ(wheel.prizes.size(), Wheel::SIZE);
      EXPECT_EQ(player.dict.gadgets[wheel.won().id].type, type);
      left -= wheel.won().number;
    }
    EXPECT_EQ(left, 0);
    EXPECT_EQ(player.wallet.amount(Currency::badges), 0);
  }
}

// The sum of all amounts that daily prizes can increase.
std::int64_t wealth(const Player& player) {
  // Different goods are simply added up, because only the difference between two calls matters.
  std::int64_t sum = player.army.units.size();
  for (const Currency currency : {Currency::balance, Currency::steel, Currency::soldiers})
    sum += player.wallet.amount(currency);
  for (const Gadget& gadget : player.generals.gadgets) sum += gadget.count;
  return sum;
}

TEST(PrizeBoxes, GiveTwiceAsMuchWithPremiumTime) {
  std::int64_t gain[2];
  for (const bool isPremium : {false, true}) {
    Winner player(isPremium);
    const auto before = wealth(player);
    drawDailyPrizes(player);
    EXPECT_EQ(wealth(player), before) << "a demonstration must give nothing";
    ASSERT_TRUE(giveDailyPrizes(player));
    gain[isPremium] = wealth(player) - before;
  }
  EXPECT_GT(gain[false], 0);
  // An exact factor of 2 also requires that two new players draw the same prizes.
  EXPECT_EQ(gain[true], 2 * gain[false]);
}

TEST(PrizeBoxes, ContainTheRewardOfATaskOnceMoreForPremium) {
  for (const bool isPremium : {false, true}) {
    Winner player(isPremium);
    const Goods horns{Goods::horns, 7};
    const auto before = player.getSetting("horns");
    const auto boxes = giveDailyPrizes(player, {horns});
    ASSERT_TRUE(boxes);
    EXPECT_EQ(boxes->own.front(), horns);
    // The premium box is filled for players without premium time as well, but they are credited
    // only 7 horns, not 7 + 7.
    EXPECT_EQ(boxes->premium.front(), horns);
    EXPECT_EQ(player.getSetting("horns"), before + (isPremium ? 14 : 7));
  }
}

TEST(PrizeBoxes, GiveTheWinnerOfTheCupAnAward) {
  Winner player;
  // Here the unknown unit is skipped, whereas givePrize refuses a prize that consists of such a
  // unit.
  ASSERT_TRUE(giveContestPrizes(player, core::Contest::cup, 1, {{Goods::steel, 9}, {Goods::unit, 1, 99999}}))
      << "a unit that only newer games know must not cost the player the rest";
  EXPECT_EQ(player.generals.rewards.size(), 1);
  // Place 99 still returns a result, but its box is empty.
  EXPECT_TRUE(giveContestPrizes(player, core::Contest::clanWar, 99)->own.empty())
      << "only the best clans win something";
}

}
}
