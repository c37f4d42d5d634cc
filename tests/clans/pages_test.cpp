/*
 * Checks the clan windows and the answers they read, partly by calling plain functions on
 * hand-made answers and partly by playing through a simulated game. In the latter tests a widget
 * is put on the stage or a whole window is opened. The test fills game.server with answers, lets
 * time pass with run, touches what the screen shows, and then reads the screen or the requests
 * that were sent. Settings and answers are put in place before the time runs in which the window
 * needs them. Each simulated game belongs to a single test or loop round, so no state carries
 * over.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "clans/best_page.h"
#include "clans/chat.h"
#include "clans/clan_leaderboard.h"
#include "clans/clans.h"
#include "clans/cup_page.h"
#include "clans/growth_window.h"
#include "clans/members_list.h"
#include "kit/open_windows.h"
#include "kit/payments.h"
#include "online/lobby.h"
#include "player/generals.h"
#include "shop/checkout.h"
#include "tests/kit/game.h"

// The latest stage that holds the player decides. A win on the left gives true while the centre
// has only a blank pair, but false once the centre has the player in a pair without a winner.
TEST(CupPage, CallsThePlayerAWinnerOnlyAfterTheResultsAreCounted) {
  constexpr std::int64_t ME = 7;
  const auto card = [](const char* hour) { return api::PlayerCard{.hour = hour}; };
  const api::CupPair mine{.player1 = ME, .player2 = 8, .card1 = card(""), .card2 = card("")};
  api::CupPair won = mine, lost = mine, early = mine;
  // Each copy differs from mine in one field. The pair early has no winner at all, only an hour on
  // the player's own card, and hasWon still gives true for it.
  won.winner = ME, lost.winner = 8, early.card1 = card("2h");
  // An inner {{}} is a list with one default pair, while {} is an empty list. Both forms occur
  // below and test different things.
  struct {
    std::vector<api::CupPair> left, centre;
    bool hasWon;
  } const cases[] = {{{mine}, {{}}, false}, {{won}, {{}}, true},    {{lost}, {{}}, false},
                     {{early}, {{}}, true}, {{won}, {mine}, false}, {{won}, {early}, true},
                     {{}, {}, false}};
  // c has to stay a reference: &c - cases gives the index of a failed case only if c is the
  // array's own element.
  for (const auto& c : cases)
    EXPECT_EQ((api::GetTournamentInfo::Answer{.left = api::CupStage{"1/4", c.left},
                                              .centre = api::CupStage{"1/2", c.centre}}
                   .hasWon(ME)),
              c.hasWon)
        << &c - cases;
  EXPECT_FALSE(api::GetTournamentInfo::Answer().hasWon(ME));
}

// opponent() looks for the target, here 8, in a pair without a winner and gives that player's
// card. The pair on the left has 8 in it but is already decided, so it yields nullptr.
TEST(CupPage, FindsTheNextOpponentInAnOpenPair) {
  api::GetTournamentInfo::Answer now{.target = 8};
  now.left = api::CupStage{.pairs = {{.player1 = 7, .player2 = 8, .winner = 7, .card2 = api::PlayerCard{}}}};
  EXPECT_EQ(now.opponent(), nullptr);
  // Now 8 is player1 instead of player2, so the card has to be taken from the side on which the
  // target stands.
  now.centre =
      api::CupStage{.pairs = {{.player1 = 8, .player2 = 7, .card1 = api::PlayerCard{.name = "Ann"}}}};
  ASSERT_NE(now.opponent(), nullptr);
  EXPECT_EQ(now.opponent()->name, "Ann");
}

// Clan 1 has three fighters, clan 2 has two, and clans 4 and 3 have one each. The result ends
// after three clans, and the last place goes to 4, which stands before 3 in the list of fighters.
TEST(BestPage, ListsTheClansWithMostOfTheBestPlayers) {
  std::vector<api::GetTopTenInfo::Fighter> fighters;
  // 0 makes a fighter without a clan. Such fighters must not turn up in the result as a clan of
  // their own.
  for (const int clan : {4, 2, 1, 3, 0, 2, 1, 1})
    fighters.push_back({.clan = clan ? std::optional(api::GetTopTenInfo::Clan{.id = clan}) : std::nullopt});
  std::vector<std::int64_t> ids;
  for (const auto& clan : clans::BestPage::bestClans(fighters)) ids.push_back(clan.id);
  EXPECT_EQ(ids, (std::vector<std::int64_t>{1, 2, 4}));
}

// Players 1 and 3 are among the first three members and see the check button for the pending
// player 5. Player 4 is a member without a post, and 9 isn't in the clan.
TEST(MembersList, LetsOnlyHoldersOfPostsAcceptPlayers) {
  for (const int player : {1, 3, 4, 9}) {
    // A new game for each player, so that no list of an earlier round is left on the stage with
    // its own check button.
    kit::Game game;
    game.player.setSetting("id", player);
    auto& list = game.stage.add<clans::MembersList>(game.context, engine::Vec{420, 600}, [] {});
    list.place(game.stage.centre());
    list.show(
        {.id = 7, .members = {{.id = 1}, {.id = 2}, {.id = 3}, {.id = 4}, {.id = 5, .isPending = true}}});
    game.run(1000);
    EXPECT_EQ(game.shows("gui/kit/check") != nullptr, player <= 3) << player;
  }
}

// The place of Fox 10 on the screen stands for the scroll position. A second show() with changed
// data must neither jump back to the top nor shift the rows.
TEST(MembersList, StaysWhereThePlayerHasScrolledWhenAMemberWins) {
  kit::Game game;
  auto& list = game.stage.add<clans::MembersList>(game.context, engine::Vec{420, 600}, [] {});
  list.place(game.stage.centre());
  api::GetClanFullInfo::Answer clan{.id = 7};
  for (int i = 1; i <= 20; ++i) clan.members.push_back({.id = i, .name = "Fox " + std::to_string(i)});
  list.show(clan);
  game.run(2000);
  game.drag(game.stage.centre() + engine::Vec{0, 200}, game.stage.centre() - engine::Vec{0, 200}, 600);
  // The list has to come to rest before its position is read, or the comparison below would fail
  // because of the remaining movement.
  game.run(2000);
  const engine::Vec place = game.shows("Fox 10")->toScreen();
  ++clan.members[3].wins;
  list.show(clan);
  game.run(2000);
  EXPECT_EQ(game.shows("Fox 10")->toScreen(), place);
}

// The last reminder was sent 3 seconds less than an hour ago, so the first press comes too early.
// The 4000 ms that follow it complete the hour: the second press sends a request, and the third
// falls into the new hour, so the count stays at 1.
TEST(MembersList, LetsThePlayerRemindAClanOnceAnHour) {
  kit::Game game;
  game.player.setSetting("clan_id_temp", 7);
  game.player.setSetting("join_notification", game.player.now() - core::HOUR + 3);
  auto& list = game.stage.add<clans::MembersList>(game.context, engine::Vec{420, 400}, [] {});
  list.place(game.stage.centre());
  list.show({.id = 7});
  for (const int reminders : {0, 1, 1}) {
    game.press("Remind the leader", 4000);
    EXPECT_EQ(game.server.count("joinNotification"), reminders);
  }
}

namespace {
// The order of the members matters, because they are built from top to bottom: checkout takes
// payments, and clans takes lobby and checkout. The base class comes before them all and supplies
// app and context.
struct ClansGame : kit::Game {
  kit::Payments payments{app, context};
  shop::Checkout checkout{app, context, payments};
  online::Lobby lobby{app, context};
  clans::Clans clans{app, context, lobby, checkout};
};
}

// The same clan has 3 wins in the weekly list and 40 in the total one. Its row under Week shows 3,
// but the page opened from that row has to find the 40 in the other list.
TEST(ClansPage, ShowsAllWinsOfAClanThatIsOpenedFromTheListOfTheWeek) {
  ClansGame game;
  const auto foxes = [](int wins) {
    return nlohmann::json::array({{{"clan_id", 7}, {"name", "Foxes"}, {"wins", wins}}});
  };
  game.server.answers["getClanRatings"] = {{"weekly", foxes(3)}, {"total", foxes(40)}};
  game.windows.open(kit::open::OnlineWindow{online::Tab::clans});
  game.run(2000);
  game.press("Week");
  EXPECT_TRUE(game.shows("3"));
  game.press("Foxes");
  EXPECT_TRUE(game.shows("40"));
}

TEST(ClanLeaderboard, OpensAClanOnceWhenItIsTappedTwice) {
  kit::Game game;
  int opened = 0;
  auto& list = game.stage.add<clans::ClanLeaderboard>(game.context, engine::Vec{420, 600},
                                                      [&](const api::ClanPlace&) { ++opened; });
  list.place(game.stage.centre());
  list.show({.daily = {{.clan = 7, .name = "Foxes"}}}, {});
  game.run(2000);
  // Taken before the first tap, as a tap may move the row.
  const engine::Vec rest = game.shows("Foxes")->toScreen();
  // The row is looked up again for the second tap, so that the tap still hits it if the first one
  // has moved it.
  for (int i = 0; i < 2; ++i) game.tap(game.shows("Foxes")->boundsOnScreen().centre());
  game.run(2000);
  EXPECT_EQ(opened, 1);
  EXPECT_EQ(game.shows("Foxes")->toScreen(), rest) << "the row must return to its place";
}

// Each text that comes back is put in front of what the field holds: "thr" becomes "one thr" and
// then "two one thr". Typing goes on from there, so "ee" completes the last word.
TEST(Chat, GivesBackAllMessagesThatDidNotArrive) {
  kit::Game game;
  auto& chat = game.stage.add<clans::Chat>(game.context, engine::Vec{420, 600});
  chat.place(game.stage.centre());
  chat.open(0);
  game.server.delay = 3000;
  // The chat is 600 high, so a point 270 below its centre lies 30 above its lower edge, in the
  // input field.
  game.tap(game.stage.centre() + engine::Vec{-60, 270});
  for (const char* text : {"one", "two"}) game.type(text), game.key("return");
  game.type("thr");
  // Longer than the delay of 3000, so both messages have failed before the player types on.
  game.run(5000);
  game.type("ee");
  game.server.usual = {{"result", 1}};
  // The check below compares the whole list of requests, so the earlier ones have to go, and the
  // 100 ms must bring no request but the message.
  game.server.asked.clear();
  game.key("return"), game.run(100);
  EXPECT_EQ(game.server.asked, std::vector<std::string>{"sendMessage?clan_id=0&message=two one three"});
}

// Whoever opens the search may begin to type at once.
TEST(Chat, SendsNothingThatIsTypedBehindAWindow) {
  ClansGame game;
  game.windows.open(kit::open::OnlineWindow{online::Tab::clans});
  game.run(2000);
  // The input field lies to the left of the send icon. This tap gives it the focus, which the
  // search window has to take over later without a further tap.
  game.tap(game.shows("gui/popups/send-icon")->boundsOnScreen().centre() - engine::Vec{150, 0});
  game.type("hello"), game.key("return");
  game.press("gui/popups/vk-search-btn", 2000);
  game.type("Red Foxes"), game.key("return");
  // Only "hello" was sent. A second message would mean that the return key after "Red Foxes" still
  // reached the chat.
  EXPECT_EQ(game.server.count("sendMessage"), 1);
}

// The player's request is pending when the page opens and is refused while it stays open. The page
// has to follow: member 1 is then the only one left, since blank entries don't count, and it shows
// 1/30.
TEST(ClansPage, ShowsNoRequestThatTheClanHasRefused) {
  ClansGame game;
  const auto tell = [&](std::vector<api::Member> members) {
    const api::GetClanFullInfo::Answer foxes{.id = 7, .name = "Foxes", .members = std::move(members)};
    game.server.answers["getClanFullInfo"] = nlohmann::json::parse(api::textOf(foxes));
  };
  game.server.answers["getClanRatings"] = {{"daily", {{{"clan_id", 7}, {"name", "Foxes"}}}}};
  tell({{.id = 1}, {}, {}, {.id = 2, .isPending = true}});
  game.player.setSetting("id", 2);
  game.player.setSetting("clan_id_temp", 7);
  game.windows.open(kit::open::OnlineWindow{online::Tab::clans});
  game.run(2000);
  game.press("Foxes");
  game.run(1000);
  // A refusal changes two things, the list of members and clan_id_temp. Both are set before the
  // time runs on, so the page doesn't see one without the other.
  tell({{.id = 1}, {}, {}});
  game.player.setSetting("clan_id_temp", 0);
  game.run(2000);
  EXPECT_TRUE(game.shows("1/30"));
}

// The war ends after 5 seconds, and for 20 seconds the server has no word about the next one. If
// the page gave up after a failed request, it would miss the answer that comes later.
TEST(ClansPage, AsksForTheNextWarUntilTheServerAnswers) {
  ClansGame game;
  auto& answers = game.server.answers;
  // An explicit array, because empty braces would make a JSON null here.
  answers = {{"getMessages", nlohmann::json::array()},
             {"getClanRatings", {{"daily", nlohmann::json::array()}}},
             {"getCurrentWarInfo", {{"status", 1}, {"war_end", 5}}}};
  game.windows.open(kit::open::OnlineWindow{online::Tab::clans});
  game.run(2000);
  EXPECT_TRUE(game.shows("The war ends in"));
  answers.erase("getCurrentWarInfo");
  game.run(20'000);
  answers["getCurrentWarInfo"] = {{"status", 0}, {"war_start", 500}};
  // Has to be longer than the pause between two requests of the page.
  game.run(10'000);
  EXPECT_TRUE(game.shows("The war begins in"));
}

TEST(ClansPage, WarnsTheLastMemberBeforeTheyLeave) {
  ClansGame game;
  const auto tell = [&](std::vector<api::Member> members) {
    const api::GetClanFullInfo::Answer foxes{.id = 7, .name = "Foxes", .members = std::move(members)};
    game.server.answers["getClanFullInfo"] = nlohmann::json::parse(api::textOf(foxes));
  };
  // The ratings hold only Owls, so the Foxes pressed below are shown because they are the player's
  // own clan.
  game.server.answers["getClanRatings"] = {{"daily", {{{"clan_id", 8}, {"name", "Owls"}}}}};
  tell({{.id = 2}, {}, {}, {.id = 3}});
  game.player.setSetting("id", 2);
  game.player.setSetting("clan_id", 7);
  game.windows.open(kit::open::OnlineWindow{online::Tab::clans});
  game.run(2000);
  game.press("Foxes");
  tell({{.id = 2}, {}, {}});  // the other member leaves
  // The page of the player's clan stays open long enough to fetch the members again. The warning
  // depends on it: by the first answer, player 3 would still be in the clan.
  game.run(12'000);
  game.press("gui/kit/arrow-left");
  game.press("Owls");
  game.press("Join the clan", 2000);
  EXPECT_TRUE(
      game.shows("To do this, you will have to leave your clan Foxes first. You are its last member, so the "
                 "clan will be gone for good. Are you sure?"));
}

TEST(ClansPage, RequestsToJoinOnceUntilTheServerAnswers) {
  ClansGame game;
  game.player.setSetting("id", 2);
  // As a member of another clan, the player is asked before the request goes out.
  game.player.setSetting("clan_id", 3);
  game.server.answers["getClanRatings"] = {{"daily", {{{"clan_id", 7}, {"name", "Foxes"}}}}};
  game.windows.open(kit::open::OnlineWindow{online::Tab::clans});
  game.run(2000);
  // Set after the list has loaded, so that the window opens without waiting.
  game.server.delay = 3000;
  game.press("Foxes");
  game.press("Join the clan", 2100);
  game.press("gui/basescene/close", 2100);  // the player doesn't want to leave the old clan
  game.press("Join the clan", 2100);
  game.press("Yes", 2100);
  // About 2100 ms after Yes, while the answer is due after 3000, so no new question may appear.
  // The wait after this press goes past the 3000, and by then the message with OK is there.
  game.press("Join the clan", 2100);
  EXPECT_FALSE(game.shows("Yes"));
  EXPECT_EQ(game.server.count("changeClanNew"), 1);
  game.press("OK", 2100);  // the request has failed
  game.press("Join the clan", 2100);
  EXPECT_TRUE(game.shows("Yes")) << "the player must be able to try again";
}

TEST(ClansPage, OpensAClanWithADoubleTapInsteadOfJoiningIt) {
  ClansGame game;
  game.player.setSetting("id", 2);
  game.server.answers["getClanRatings"] = {{"daily", {{{"clan_id", 7}, {"name", "Foxes"}}}}};
  game.windows.open(kit::open::OnlineWindow{online::Tab::clans});
  game.run(2000);
  game.press("Foxes");
  // The list has its first clan at the place where the clan's page has its button. The first tap
  // below opens the clan, and the second, 450 ms later, lands on the button and must not count.
  const engine::Vec button = game.shows("Join the clan")->boundsOnScreen().centre();
  game.press("gui/kit/arrow-left", 2000);
  for (int i = 0; i < 2; ++i) {
    game.tap(button);  // the first clan of the list is there, too
    game.run(450);
  }
  game.run(2000);
  EXPECT_TRUE(game.shows("Join the clan"));
  EXPECT_EQ(game.server.count("changeClanNew"), 0);
}

// Shared by the tests that open the window through ClanSpoils. Its current_prize_type of 2 selects
// prize_type_2 and prize_type_2_number, which is why the expected prize is twice the count of
// dict.gadgets[1].
static const nlohmann::json GROWING_CLAN = {
    {"current_prize_type", 2},
    {"prize_type1_number", 5},
    {"prize_type2_number", 0},
    {"prize_type3_number", 0},
    {"flag", "5"},
    {"clan_level_data", {{"need_wins", 8}, {"prize_type_2", 1}, {"prize_type_2_number", 2}}}};

// The setting upclan keeps the window due. It stays 1 after an answer without a clan, so a later
// attempt can succeed, and is 0 once the points are sent.
TEST(GrowthWindow, PaysItsPrizeOnceAndSendsThePointsThatThePlayerGives) {
  kit::Game game(3);
  clans::addGrowth(game.context);
  game.player.setSetting("upclan", 1);
  // Gadget 36 brings 2 points, and gadget 37 brings 3. Only the greater number counts.
  game.player.settings.setJson("last_used_gadgets", {{"gadgets", R"({"gadgets": [36, 0, 37]})"}});

  game.server.answers["getClanInfo"] = {{"result", 0}};  // the player has left the clan
  game.windows.open(kit::open::ClanSpoils{});
  game.run(100);
  EXPECT_EQ(game.player.getSetting("upclan"), 1);
  game.server.answers["getClanInfo"] = GROWING_CLAN;
  game.windows.open(kit::open::ClanSpoils{});
  game.windows.open(kit::open::ClanSpoils{});  // must not pay the prize again
  game.run(1000);
  ASSERT_EQ(game.player.generals.gadgets.size(), 1);
  EXPECT_EQ(game.player.generals.gadgets.newest().count, 2 * game.player.dict.gadgets[1].count);

  // Several lines have the same plus picture, so a search for it can't tell them apart. All the
  // buttons share one column: x comes from any of them, and y from the text of the line.
  const auto plusOf = [&](const char* line) {  // the button in its row
    const auto middle = [&](const char* what) { return game.shows(what)->boundsOnScreen().centre(); };
    return engine::Vec{middle("gui/kit/plus").x, middle(line).y};
  };
  // Both places are read before the first tap, so the taps don't depend on buttons that may be
  // gone by then.
  const engine::Vec power = plusOf("Power:"), wealth = plusOf("Wealth:");
  // The player has 1 + 3 points, so the last tap has no effect.
  for (const engine::Vec plus : {power, wealth, power, power, power}) {
    game.tap(plus);
    game.run(700);
  }
  game.run(500);
  // The request lists the line of each point in the order of the taps. Power is 1 and Wealth is 3,
  // so power, wealth, power, power gives 1,3,1,1.
  EXPECT_EQ(game.server.asked.back(), "addClanPoints?points=[1,3,1,1]");
  EXPECT_EQ(game.player.getSetting("upclan"), 0);
}

// The window starts with 1 + 10 = 11 points, and premium time makes them 13. One is spent, which
// leaves 12, and the longer premium time must not add to that. The window stays open throughout
// and has to notice the changed setting itself.
TEST(GrowthWindow, HasTwoMorePointsAfterAPurchaseOfPremiumTimeButNoMoreAfterAnExtension) {
  kit::Game game(3);
  game.player.settings.setJson("last_used_gadgets", {{"gadgets", R"({"gadgets": [38]})"}});  // 10 points
  game.stage.add<clans::GrowthWindow>(game.context, api::ClanGrowth{.level = {.neededPoints = 20}},
                                      store::Goods{store::Goods::steel, 20});
  game.run(1000);
  const auto points = [&](int number) {
    return game.shows(game.texts["upgrades_available"] + ' ' + std::to_string(number)) != nullptr;
  };
  const auto buy = [&](int days) {
    game.player.setSetting("premium_end", game.player.now() + days * core::DAY);
  };
  EXPECT_TRUE(points(11));
  buy(7);
  EXPECT_TRUE(points(13));
  game.press("gui/kit/plus");
  buy(14);
  EXPECT_TRUE(points(12));
}

TEST(GrowthWindow, GivesTheRestToTheFullestLineWhenThePlayerClosesIt) {
  kit::Game game(3);
  game.player.settings.setJson("last_used_gadgets", {{"gadgets", R"({"gadgets": [36]})"}});  // 2 points
  game.stage.add<clans::GrowthWindow>(game.context,
                                      api::ClanGrowth{.points = {1, 4, 0}, .level = {.neededPoints = 20}},
                                      store::Goods{store::Goods::steel, 20});
  game.run(1000);
  game.press("gui/kit/plus", 1000);
  game.press("gui/basescene/close", 1000);
  EXPECT_EQ(game.server.asked.back(), "addClanPoints?points=[1,2,2]");
}

// A player may hurry into the next battle before the window opens at the base.
TEST(GrowthWindow, OpensForEachVictoryOfAMember) {
  // Without a clan, the victories add nothing and only the window opened below appears. With clan
  // 5 there are three windows, not four, so the one opened by hand counts as one of the three.
  for (const int clan : {0, 5}) {
    kit::Game game(3);
    clans::addGrowth(game.context);
    game.server.answers["getClanInfo"] = GROWING_CLAN;
    game.player.setSetting("clan_id", clan);
    for (int victory = 1; victory <= 3; ++victory)
      ASSERT_TRUE(player::giveBattlePrizes(game.player, {.isWon = true}));
    game.windows.open(kit::open::ClanSpoils{});
    int windows = 0;
    // No gadgets were used, so a window has a single point and one press finishes it. The 4000 ms
    // give the next window time to appear, and the loop ends when none does.
    for (game.run(2000); game.shows("gui/kit/plus"); ++windows) game.press("gui/kit/plus", 4000);
    EXPECT_EQ(windows, clan ? 3 : 1);
    EXPECT_EQ(game.server.count("addClanPoints"), windows);
  }
}
