/*
 * Checks which special offer a player gets, what it contains, and which day of the daily bonus is
 * due. The Offers fixture supplies short product and offer tables, and the tests steer the choice
 * through player.time, settings such as the purchase count, and rows added to special_offers. The
 * clock moves only when a test moves it, so an offer's start and end can be compared to the
 * second.
 */
#include <gtest/gtest.h>

#include "player/offers.h"
#include "tests/player/test_player.h"

namespace player {
namespace {

// Rows are addressed by position, starting with 1: product_id = 3 means tanksandmedals200, and
// offer 2 is the one with dates.
struct Offers : testing::Test {
  TestPlayer player{[](Dictionary& dict) {
    dict.products =
        TestPlayer::list<dict::Product>({{.name = "tanksandmedals20"},
                                         {.name = "tanksandmedals50"},
                                         {.name = "tanksandmedals200"},
                                         {.name = "subscr7d_tanks"},
                                         {.name = "subscr30d_tanks"},
                                         {.name = "subscr60d_tanks"},
                                         {.name = "ready_army"},
                                         {.name = "prem_general"},
                                         {.name = "t", .tag = "units_shop", .purchase_id = "heavytanks"}});
    // By sort the series runs 4, 5, 3, but offer 5 requires mission 9 and is skipped as long as
    // that isn't reached.
    dict.special_offer = TestPlayer::list<dict::SpecialOffer>(
        {{.type = 1, .unit_id = 2, .unit_number = 5},
         {.type = 8, .date_start = "10.11.2023", .date_end = "14.11.2023"},
         {.type = 3, .sort = 4},
         {.type = 1, .product_id = 3, .sort = 2},
         {.type = 1, .sort = 3, .mission = 9}});
  }};
};

TEST_F(Offers, ShowDatedOnesBeforeTheSeries) {
  player.time = 1'699'900'000;  // 13 November
  EXPECT_EQ(player->offers.special_offers.find(player->offers.addNextSpecialOffer())->offer_id, 2);
  // Two days later it is 15 November, past the end of offer 2.
  player.time += 2 * DAY;
  const std::array chain = {4, 3};  // 5 isn't unlocked
  for (int offer : chain)
    EXPECT_EQ(player->offers.special_offers.find(player->offers.addNextSpecialOffer())->offer_id, offer);
  // Offer 3 was added at the same moment as offer 4, so it gets the second day instead of starting
  // at once.
  EXPECT_EQ(player->offers.special_offers.newest().time_start, player.time + DAY);
  EXPECT_EQ(player->offers.special_offers.newest().time_end, player.time + 2 * DAY);
  int again = 0;
  // A call may return 0. The bound of 20 keeps the test from running forever if an offer never
  // comes.
  for (int i = 0; i < 20 && !again; ++i) again = player->offers.addNextSpecialOffer();
  EXPECT_EQ(player->offers.special_offers.find(again)->offer_id, 1);
}

TEST_F(Offers, GrowWithThePurchases) {
  // Offers 1 and 3 move to a bigger product as purchases grow, while offer 4 names its product and
  // keeps it even with 0 purchases.
  struct {
    int offer, bought;
    const char* product;
  } cases[] = {{1, 0, "tanksandmedals20"}, {1, 3, "tanksandmedals50"}, {1, 4, "tanksandmedals200"},
               {3, 0, "subscr7d_tanks"},   {3, 4, "subscr30d_tanks"},  {3, 5, "subscr60d_tanks"},
               {4, 0, "tanksandmedals200"}};
  for (const auto& [offer, bought, product] : cases) {
    player->offers.special_offers.add({.offer_id = offer});
    player->setSetting("pches", bought);
    EXPECT_EQ(player->offers.getCurrentSpecialOffer()->product.name, product) << offer << " " << bought;
  }
  // The loop ended with offer 4, so offer 1 must become the newest again before its units can be
  // checked.
  player->offers.special_offers.add({.offer_id = 1});
  EXPECT_EQ(player->offers.getCurrentSpecialOffer()->product.units_num, std::vector{5});
  player->setSetting("premium_end", player.time + 1);
  EXPECT_EQ(player->offers.purchaseKey(*player->offers.getProduct("t")), "heavytanksdisco");
  // Premium time ended one second ago now, so the key loses its suffix.
  player.time += 2;
  EXPECT_EQ(player->offers.purchaseKey(*player->offers.getProduct("t")), "heavytanks");
}

TEST_F(Offers, ReactToRepeatedDefeats) {
  player->offers.special_offers.add(
      {.offer_id = 1, .time_start = player.time, .time_end = player.time + 2 * DAY});
  EXPECT_EQ(player->offers.chooseOffer()->type, 1);
  player->setSetting("online_loses_in_row", 3);
  const auto offer = player->offers.chooseOffer();
  EXPECT_EQ(offer->type, 103);
  EXPECT_EQ(offer->product.units_id.size(), offer->army.size());
  player.time += 1800;
  const auto later = player->offers.chooseOffer();
  // Asking again halfway through must neither prolong the offer nor draw other units.
  EXPECT_EQ(later->time_end, offer->time_end);
  EXPECT_EQ(later->product.units_id, offer->product.units_id);
  player.time += 1800;
  // The offer has ended. Further defeats don't start it again.
  EXPECT_FALSE(player->offers.chooseOffer());
  // Offer 1 still has almost two days left, but it stays hidden until the row of defeats is
  // broken.
  player->setSetting("online_loses_in_row", 0);
  EXPECT_EQ(player->offers.chooseOffer()->type, 1);
}

TEST(DailyBonus, HasAPrizeForEachOfSeventyDays) {
  TestPlayer player;
  // The day is count % 70 + 1, so 69 gives 70 and 70 gives 1. The bonus needs more than a full
  // day: exactly DAY is too early, and DAY + 1 is enough.
  struct {
    int count;
    Time ago;
    int day;
    bool isActive;
  } cases[] = {{4, 25 * 3600, 5, true},
               {4, 3600, 5, false},
               {4, DAY, 5, false},
               {69, DAY + 1, 70, true},
               {70, 0, 1, false}};
  for (const auto& [count, ago, day, isActive] : cases) {
    player->setSetting("daily_bonus_count", count);
    player->setSetting("daily_bonus_last", player.time - ago);
    const player::Offers::DailyBonus bonus = player->offers.getDailyBonusStatus();
    EXPECT_EQ(bonus.day, day);
    EXPECT_EQ(bonus.isActive, isActive);
    // The value isn't cut off at 0: after 25 hours it is -3600.
    EXPECT_EQ(bonus.timeLeft, DAY - ago);
  }
}

}
}
