/*
 * Follows promo codes from their issue through activation to the prize, with a simulated server
 * whose answers the tests write by hand. A code is first checked and then claimed on the server,
 * by `checkPromo` and `updatePromo`, and the player's own list keeps its status. The tests change
 * or remove one answer at a time and then look at the result, the list and the player's balance.
 * Time matters too, as codes run for a month.
 */
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include "player/offers.h"
#include "player/player.h"
#include "shop/promo.h"
#include "tests/kit/game.h"

using player::Promo, nlohmann::json, shop::Promoter;

namespace {

constexpr player::Time MONTH = 30 * 86'400;

struct Codes : kit::Game {
  // The order counts: the checkout takes the payments and the promoter takes the checkout, so each
  // must be built before the next.
  kit::Payments payments{app, context};
  shop::Checkout checkout{app, context, payments};
  Promoter promoter{app, context, checkout};
  explicit Codes(int party = 1) : Game(party) {
    player.setSetting("id", 7'124'151);
    payments.start();
  }

  // Gives -1 for a code that isn't on the player's list.
  int statusOf(const char* number) {
    const Promo* code = player.offers.promo.find(&Promo::number, std::string(number));
    return code ? code->status : -1;
  }
  std::optional<Promoter::Answer> answer;
  // The answer comes through a callback while the game runs, so `run` must come before the value
  // is read.
  Promoter::Answer use(const char* number) {
    promoter.activateCode(number, [this](Promoter::Answer came) { answer = came; });
    run(100);
    return answer.value();
  }
  Promoter::Answer take(const char* number) {
    promoter.takePrize(number, [this](Promoter::Answer came) { answer = came; });
    run(100);
    return answer.value();
  }
  // The server's answer for a code that can be activated now. Tests start from it and spoil single
  // fields.
  json known(int target, int prize, int count) const {
    return {{"is_valid", 1},          {"status", 1},          {"target_id", target},
            {"prize_id", prize},      {"prize_count", count}, {"activation_date", player.now()},
            {"date_to", player.now()}};
  }
};

}

TEST(Promoter, AsksForACodeOnlyWhenOneIsDue) {
  Codes soviet(1), american(3);
  EXPECT_FALSE(shop::dueCode(soviet.player));
  soviet.player.setSetting("online_battles", 30);
  soviet.server.answers["genPromo"] = {{"code", "YUB1"}, {"activation_date", soviet.player.now()}};
  int issued = 0;
  // The second visit must not add another code while the first one is still running.
  for (int visit = 0; visit < 2; ++visit) {
    soviet.promoter.requestCode([&](int code) { issued = code; });
    soviet.run(100);
  }
  EXPECT_EQ(soviet.player.offers.promo.size(), 1);
  EXPECT_EQ(soviet.player.offers.promo.find(issued)->time, MONTH);
  soviet.clock.start += MONTH;
  EXPECT_STREQ(shop::dueCode(soviet.player)->prefix, "YUB");

  ASSERT_TRUE(shop::dueCode(american.player));
  EXPECT_STREQ(shop::dueCode(american.player)->prefix, "REG");
  // For this player a single finished code is enough: no further one is due.
  american.player.offers.promo.add(
      {.number = "REG1", .status = Promo::closed, .target_dict_id = 3, .prize_dict_id = 3});
  EXPECT_FALSE(shop::dueCode(american.player));
}

TEST(Promoter, ActivatesACodeAndGivesItsPrizeOnce) {
  Codes game;
  const auto medals = game.player.getSetting("badges");
  // The server has no answer prepared yet, which must not count as a refusal, as the player may
  // try again.
  EXPECT_EQ(game.use("A"), Promoter::unanswered);
  game.server.answers["checkPromo"] = game.known(2, 3, 25);
  game.server.answers["updatePromo"] = {{"is_valid", 1}};
  EXPECT_EQ(game.use("A"), Promoter::accepted);
  EXPECT_EQ(game.player.offers.promo.newest().time, MONTH);
  EXPECT_EQ(game.use("A"), Promoter::refused) << "a code that was activated must be refused the second time";
  EXPECT_EQ(game.statusOf("A"), Promo::active);

  // Without the server's confirmation the prize isn't given, but the code stays active, so the
  // next try succeeds.
  game.server.answers.erase("updatePromo");
  EXPECT_EQ(game.take("A"), Promoter::unanswered);
  game.server.answers["updatePromo"] = {{"is_valid", 1}};
  EXPECT_EQ(game.take("A"), Promoter::accepted);
  EXPECT_EQ(game.take("A"), Promoter::refused);
  // Of the three tries to take the prize, only the accepted one adds the 25 medals.
  EXPECT_EQ(game.player.getSetting("badges"), medals + 25);

  game.player.offers.promo.add({.number = "B", .date = game.player.now(), .time = MONTH});
  for (const player::Time months : {2, -2}) {  // the clock is wrong, then right again
    game.clock.start += months * MONTH;
    // Building a promoter stands for a new start of the game, when the statuses are brought up to
    // date. Expiry can be undone when the clock is put right, while a closed code stays closed.
    Promoter nextStart(game.app, game.context, game.checkout);
    EXPECT_EQ(game.statusOf("B"), months > 0 ? Promo::expired : Promo::fresh);
  }
  EXPECT_EQ(game.statusOf("A"), Promo::closed);
}

TEST(Promoter, RefusesInvalidCodes) {
  Codes game;
  game.server.answers["updatePromo"] = {{"is_valid", 1}};
  // Changes one field of a good answer, so that each refusal below has a single cause.
  const auto with = [&](json answer, const char* field, const json& value) {
    answer[field] = value;
    game.server.answers["checkPromo"] = std::move(answer);
  };
  with(game.known(2, 3, 5), "is_valid", 0);
  EXPECT_EQ(game.use("unknown"), Promoter::refused);
  with(game.known(2, 3, 5), "status", 2);
  EXPECT_EQ(game.use("taken"), Promoter::refused);
  with(game.known(2, 3, 5), "prize_id", 999);
  EXPECT_EQ(game.use("new"), Promoter::refused);
  with(game.known(2, 3, 5), "activation_date", game.player.now() - MONTH);
  game.server.answers["checkPromo"]["date_to"] = game.player.now() - 1;
  EXPECT_EQ(game.use("old"), Promoter::refused);
  // A refused code must leave nothing on the player's list.
  EXPECT_TRUE(game.player.offers.promo.empty());

  with(game.known(3, 3, 5), "status", 1);
  // The check succeeds, but the claim that follows it fails, so the claim has the last word.
  game.server.answers["updatePromo"] = {{"is_valid", 0}};
  EXPECT_EQ(game.use("a friend's"), Promoter::refused) << "a friend used it in the same moment";
  game.server.answers["updatePromo"] = {{"is_valid", 1}};
  EXPECT_EQ(game.use("first"), Promoter::accepted);
  // The refused code above didn't use up the player's one chance; the accepted one did.
  EXPECT_EQ(game.use("second"), Promoter::usedOnce);
}

TEST(Promoter, CountsAPurchaseForOneCodeOnly) {
  Codes game;
  // The first 1 is a target that needs a purchase, the second a prize of premium time, here 30
  // days.
  game.server.answers = {{"checkPromo", game.known(1, 1, 30)}, {"updatePromo", {{"is_valid", 1}}}};
  game.use("A");
  game.use("B");
  EXPECT_EQ(game.take("A"), Promoter::refused);
  game.run(200);
  game.checkout.buy(*game.player.offers.getProduct("ussrtanks"));
  game.run(200);
  // B is tried first, to show that the purchase belongs to A, the code activated earlier, and not
  // to whichever code asks first.
  EXPECT_EQ(game.take("B"), Promoter::refused);
  EXPECT_EQ(game.take("A"), Promoter::accepted);
  // The prize's count becomes the days, and the code's number becomes the order.
  EXPECT_EQ(game.server.asked.back(), "getPremium?days=30&order=A");
}
