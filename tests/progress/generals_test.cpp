/*
 * Tests the generals, their gadgets and the windows that manage them. The roster tests call
 * functions such as hire() and giveGadget() directly, while the window tests tap on what the
 * screen shows and then read the player's tables. Two kinds of id are in play: hire() and
 * rentGeneral() take dictionary ids, but giveGadget() and the setting "current_general" use the
 * ids of the player's own rows. Staff's general() and gadget() lead from the first kind to the
 * second.
 */
#include <gtest/gtest.h>
#include <algorithm>

#include "kit/countdown.h"
#include "kit/open_windows.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/wallet.h"
#include "progress/gadget_boxes.h"
#include "progress/general_roster.h"
#include "progress/general_screens.h"
#include "store/dictionary.h"
#include "store/goods.h"
#include "tests/kit/game.h"

namespace {

using namespace progress;
using store::Currency;

// A game with the parts that the generals' windows need. Members are built in the order of their
// declaration, so payments must stay before checkout, and both before generals, which receives
// them.
struct Staff : kit::Game {
  kit::Payments payments{app, context};
  shop::Checkout checkout{app, context, payments};
  GeneralScreens generals{app, context, payments, checkout};
  explicit Staff(int party = 3) : Game(party) {
    player.generals.updateCurrentGeneral();  // appoints the first general
    payments.start();
    run(200);
  }
  int general(int dictId) {
    // The result of find() is used unchecked, so the player must already have this general.
    return player.generals.generals.find(&player::General::dict_general_id, dictId)->id;
  }
  int gadget(int dictId, int count) {
    EXPECT_TRUE(player.generals.addGadgets(dictId, count));
    return player.generals.gadgets.find(&player::Gadget::dict_gadget_id, dictId)->id;
  }
  // Taps at the x of `column` and the y of `row`. Both are texts or pictures that the screen shows.
  void press(std::string_view column, std::string_view row) {
    // Finds one of several equal buttons: the picture of a plus gives the x, and the name of a
    // skill gives the y of the wanted row. Both must be on the screen, since the results are used
    // unchecked.
    tap({shows(column)->boundsOnScreen().centre().x, shows(row)->boundsOnScreen().centre().y});
    run(1200);
  }
  using Game::press;
};

}

TEST(GeneralRoster, OffersGeneralsByEditionAndHeadquarters) {
  const struct {
    int party;
    std::vector<int> first;
  } editions[] = {{1, {1, 2, 20, 3, 4, 5}}, {2, {34, 35, 3, 4, 5, 6}}, {3, {37, 38, 3, 4, 6, 8}}};
  for (const auto& [party, first] : editions) {
    Staff game(party);
    const auto list = listGenerals(game.player);
    std::vector<int> ids;
    for (std::size_t i = 0; i < first.size(); ++i) ids.push_back(list[i].dictRow->id);
    EXPECT_EQ(ids, first);
    // The first entry is the general that Staff's constructor has appointed, so it already has a
    // row of its own.
    EXPECT_TRUE(list[0].general);
    EXPECT_FALSE(list[1].isLocked);
    EXPECT_TRUE(list[4].isLocked);  // there is no headquarters
  }
}

TEST(GeneralRoster, HiresGeneralsForMedalsOrForATime) {
  Staff game;
  auto& player = game.player;
  // General 38 costs 5 badges: 4 are too few, and 5 leave none.
  player.setSetting("badges", 4);
  EXPECT_FALSE(hire(player, 38));
  player.setSetting("badges", 5);
  EXPECT_FALSE(hire(player, 4)) << "this general can't be hired without a headquarters";
  EXPECT_TRUE(hire(player, 38));
  EXPECT_EQ(player.wallet.amount(Currency::badges), 0);
  EXPECT_FALSE(hire(player, 38)) << "the same general can't be hired twice";

  // Both generals are rented for an hour. After that, general 14 leaves, but general 38 stays.
  ASSERT_TRUE(player.generals.rentGeneral(14, 1));
  ASSERT_TRUE(player.generals.rentGeneral(38, 1));
  const int lent = game.general(14), own = game.general(38);
  const int sight = game.gadget(11, 2), boots = game.gadget(4, 2);
  EXPECT_TRUE(giveGadget(player, lent, 0, sight));
  EXPECT_FALSE(giveGadget(player, own, 0, sight)) << "a gadget can't be given to a second general";
  EXPECT_TRUE(giveGadget(player, own, 0, boots));
  EXPECT_EQ(listGenerals(player)[2].dictRow->id, 14);
  // An hour has 3600 seconds, so this is one second past the end of both rents. The roster changes
  // when updateRoster() is called.
  game.clock.start += 3601;
  updateRoster(player);
  EXPECT_NE(listGenerals(player)[2].dictRow->id, 14);
  // The link is stored twice, in the gadget's general_id and in the general's slot, and 0 means
  // none. Both sides must be cleared. The row of the general who left can still be found
  // afterwards.
  EXPECT_EQ(player.generals.gadgets.find(sight)->general_id, 0);
  EXPECT_EQ(player.generals.generals.find(lent)->gadget[0], 0);
  EXPECT_EQ(player.generals.gadgets.find(boots)->general_id, own);
  takeAllGadgets(player);
  EXPECT_EQ(player.generals.generals.find(own)->gadget[0], 0);
  EXPECT_EQ(player.generals.gadgets.find(boots)->general_id, 0);
}

TEST(GeneralRoster, FormatsSkillsWithoutRoundingErrors) {
  // A point is worth 5% in skill 1, 0.5% in skill 5, 0.3% in skill 11 and 0.1% in skill 3, while
  // skill 16 is a plain number. In floating point 3 * 0.3 is slightly below 0.9, but the text must
  // still say 0.9. Zero gets a plus sign.
  const struct {
    int skill, points;
    const char* text;
  } skills[] = {{1, 3, "+15%"},   {5, 3, "+1.5%"},  {1, -1, "-5%"}, {3, 0, "+0%"},
                {11, 3, "+0.9%"}, {3, -3, "-0.3%"}, {16, 3, "+3"}};
  Staff game;
  for (const auto& [skill, points, text] : skills)
    EXPECT_EQ(game.texts.skillBonus(skill, Skill{.number = skill, .own = points}.bonus()), text);
  // German uses a decimal comma and a no-break space before the percent sign.
  EXPECT_EQ(core::Texts("assets/texts", "de", "DE").skillBonus(1, -1.5), "-1,5\u00a0%");
  // Each limit still belongs to the shorter format: 3600 is shown as minutes and seconds, 86400 as
  // hours and minutes, and days begin one second later. Time below zero is shown as zero.
  const struct {
    int seconds;
    const char* text;
  } times[] = {{-5, "00:00"},   {59, "00:59"},    {3600, "60:00"},
               {3661, "01:01"}, {86400, "24:00"}, {86401, "1 day"}};
  for (const auto& [seconds, text] : times) EXPECT_EQ(kit::timeText(game.texts, seconds), text);
}

// A tap on a gadget must give it to the general, and change the general's values in battles.
TEST(GeneralsWindow, GivesAGadgetFromTheStock) {
  Staff game;
  auto& player = game.player;
  game.gadget(12, 3);  // adds 20 points to skill 8
  const int before = player.generals.currentSkillPoints()[7];
  game.windows.open<kit::open::Generals>();
  game.run(1000);
  game.press("Add", 1200);  // the first slot
  game.press(player.dict.gadgets[12].name.text);
  // The slot holds the id of the row in the stock, which is 1 here, and not the dictionary id 12.
  EXPECT_EQ(player.generals.currentGeneral()->gadget[0], 1);
  EXPECT_EQ(player.generals.currentSkillPoints()[7], before + 20);
}

// The list is redrawn in the second in which the general's time ends. A gadget that the general gets later must
// return to the stock.
TEST(GeneralsWindow, RemovesAGeneralWhoseTimeHasEnded) {
  Staff game;
  auto& player = game.player;
  const auto first = player.getSetting("current_general");
  const int sight = game.gadget(11, 2);
  ASSERT_TRUE(player.generals.rentGeneral(14, 1));
  const int hired = game.general(14);
  player.setSetting("current_general", hired);
  game.windows.open<kit::open::Generals>();
  game.run(500);
  const auto end = player.generals.generals_enabled.newest().time_end;
  // Sets the clock to exactly the given second and sends the tick by hand. now() is read at each
  // call, because game.run() may have moved the time in between.
  const auto wait = [&](player::Time until) {
    game.clock.start += until - player.now();
    game.app.bus.send(core::SecondTicker{});
  };
  // The last second still belongs to the general; the first general returns to command one second
  // later.
  wait(end);
  EXPECT_EQ(player.getSetting("current_general"), hired);
  game.gadget(4, 1);
  game.run(100);
  wait(end + 1);
  EXPECT_EQ(player.getSetting("current_general"), first);
  // Giving still succeeds after the general's time has ended. The test doesn't call
  // updateRoster(), so the open window has to bring the gadget back.
  EXPECT_TRUE(giveGadget(player, hired, 0, sight));
  game.run(100);
  EXPECT_EQ(player.generals.gadgets.find(sight)->general_id, 0);
}

// A hired general moves up in the list, and the others move down.
TEST(GeneralsWindow, IgnoresQuickTapsAfterHiring) {
  Staff game(1);
  auto& player = game.player;
  player.setSetting("badges", 5);
  bool isShort = false;
  // Takes the place of the real window: it only records that the player was short of badges, and
  // opens nothing.
  game.windows.add<kit::open::NoMoney>([&](engine::Group&, const kit::open::NoMoney&) {
    isShort = true;
    return nullptr;
  });
  player.homeBase.buildings.add({.dict_building_id = player.edition.hqId});
  const auto commander = player.getSetting("current_general");
  game.windows.open<kit::open::Generals>();
  game.run(1000);
  const int before = player.generals.generals.size();
  for (const char* button : {"5", "Yes"}) {
    // The position is read once, before the first tap, because that tap may move or remove the
    // button. The second tap then hits whatever has taken its place.
    const engine::Vec at = game.shows(button)->boundsOnScreen().centre();
    game.tap(at), game.run(150), game.tap(at), game.run(1000);
  }
  EXPECT_EQ(player.generals.generals.size(), before + 1);
  // No badges are left, so a further tap on a hire button that counts must report a lack of money.
  // This is how the two presses below tell an ignored tap from an accepted one.
  EXPECT_EQ(player.getSetting("badges"), 0);
  EXPECT_EQ(player.getSetting("current_general"), commander);
  game.press("gui/kit/btn-small-grey", 1000);  // ignored, because the list has just changed
  EXPECT_FALSE(isShort);
  game.press("gui/kit/btn-small-grey");
  EXPECT_TRUE(isShort);
}

TEST(GadgetShop, CreditsWhatWasOrdered) {
  Staff game;
  auto& player = game.player;
  const auto buy = [&] {
    game.windows.open<OpenGadgetShop>();
    game.run(1000);
    // The name gives the column and the price gives the row, which together select one offer: 6
    // pieces of gadget 8.
    game.press(player.dict.gadgets[8].name.text, "1.99 USD");
    game.run(1000);
  };
  game.appStore.outcome = engine::PurchaseReport::cancelled;
  buy();
  EXPECT_EQ(player.generals.gadgets.size(), 0);
  game.appStore.outcome = engine::PurchaseReport::purchased;
  game.press(player.dict.gadgets[8].name.text, "1.99 USD");  // the shop is still open
  ASSERT_EQ(player.generals.gadgets.size(), 1);
  EXPECT_EQ(player.generals.gadgets.newest().dict_gadget_id, 8);
  EXPECT_EQ(player.generals.gadgets.newest().count, 6);
  EXPECT_TRUE(
      giveGadget(player, player.generals.currentGeneral()->id, 0, player.generals.gadgets.newest().id));
  // The first pack is now in a general's slot. The second must still join the same row, 6 + 6 =
  // 12, and not start a new one.
  buy();
  ASSERT_EQ(player.generals.gadgets.size(), 1);
  EXPECT_EQ(player.generals.gadgets.newest().count, 12);
}

TEST(PromotionWindow, RaisesTheSkillThatThePlayerChooses) {
  Staff game;
  auto& player = game.player;
  const int id = player.generals.currentGeneral()->id;  // skills 7, 8 and 9
  player.setSetting("premium_end", player.now() + 1000);
  // The promotion uses up 3 of these 4 wins, so one is left at level 2.
  player.generals.generals.update(id, [](player::General& row) { row.wins = 4; });
  engine::Node* window = game.windows.open(kit::open::Promotion{id});
  // Opening the same promotion again must return the window that is already there, not a second
  // one on top.
  EXPECT_EQ(window, game.windows.open(kit::open::Promotion{id}));
  game.run(1000);
  game.press("gui/kit/plus", "Vehicles: damage");  // the second skill
  game.press("gui/basescene/close", 1200);
  const player::General& row = *player.generals.generals.find(id);
  // Index 6 is skill 7 and index 7 is skill 8, so only the chosen skill has the extra point.
  EXPECT_EQ(row.skill[6], 1);
  EXPECT_EQ(row.skill[7], 2);
  EXPECT_EQ(row.level, 2);
  EXPECT_EQ(row.wins, 1);
  EXPECT_EQ(player.generals.gadgets.size(), 1);
}

TEST(GadgetBoxes, GivePremiumPlayersAnotherTurn) {
  for (const bool isPremium : {true, false}) {
    Staff game;
    auto& player = game.player;
    player.setSetting("badges", 1);
    player.setSetting("premium_end", isPremium ? player.now() + 86'400 : 0);
    game.windows.open<progress::OpenGadgetBoxes>();
    game.run(1000);
    game.press("Buy", 2000);
    EXPECT_EQ(player.getSetting("badges"), 1) << "the player must be asked before medals are spent";
    game.press("Yes", 3700);
    // Counts only gadgets of type 1, so a turn may bring other gadgets without changing the
    // result.
    const auto count = [&] {
      return std::ranges::count_if(player.generals.gadgets, [&](const player::Gadget& row) {
        return player.dict.gadgets[row.dict_gadget_id].type == 1;
      });
    };
    // The count is checked before each turn, so the first two turns must not bring a gadget of
    // type 1. For players without premium, the last check covers the third turn too.
    for (int turn = 0; turn < 3; ++turn) {
      EXPECT_EQ(count(), 0);
      game.press("gui/kit/btn-wide-green", 7200);
    }
    if (isPremium) game.press("gui/kit/btn-wide-green", 7200);
    // The bool is compared as a number: exactly 1 gadget after the fourth turn with premium, and 0
    // without it.
    EXPECT_EQ(count(), isPremium);
  }
}
