#include "clans/award_window.h"

#include <gtest/gtest.h>

#include "../kit/game.h"

namespace {

// Everything that awards may bring, in one figure that only grows.
std::int64_t wealth(const data::Data& data) {
  std::int64_t sum = 0;
  for (const auto kind : {data::Currency::balance, data::Currency::steel, data::Currency::soldiers})
    sum += data.amount(kind);
  for (const data::Unit& unit : data.units) sum += unit.id > 0;
  for (const data::Gadget& gadget : data.gadgets) sum += gadget.count;
  return sum;
}

}

// Two boxes of the same table: the second is paid to players with premium time only; a demonstration pays nothing.
TEST(AwardWindow, PaysBeforeABoxIsOpened) {
  const auto gain = [](bool isPremium, bool isDemo) {
    kit::Game game;
    kit::Payments payments{game.app, game.context};
    shop::Provider provider{game.app, game.context, payments};
    if (isPremium) game.data.setSetting("premium_end", game.data.now() + 100);
    const auto before = wealth(game.data);
    game.stage.add<clans::AwardWindow>(
        game.context, provider, kit::open::Award{.battle = kit::open::Award::netplay, .isDemo = isDemo});
    return wealth(game.data) - before;
  };
  const auto once = gain(false, false);
  EXPECT_GT(once, 0);
  EXPECT_EQ(gain(true, false), 2 * once);
  EXPECT_EQ(gain(false, true), 0);
  EXPECT_EQ(gain(true, true), 0);
}

// A quest's own reward was paid with the quest; only the premium box holds it once more.
TEST(AwardWindow, QuestRewardsAreNotPaidTwice) {
  kit::Game game;
  const data::Goods medals{.kind = data::Goods::badges, .number = 7};
  const clans::Award award = clans::drawAward(game.data, {.given = {medals}});
  EXPECT_EQ(std::ranges::count(award.own, medals), 0);
  EXPECT_EQ(std::ranges::count(award.premium, medals), 1);
}
