/*
 * Tests the clan pages together with the rules behind them: rewards for cup stages, awards, lists,
 * chat, founding a clan and the clan's growth. Rules such as takeStage, hasWon and bestClans are
 * called directly with answers built by hand. The pages are driven by taps and typed text, while
 * the game's server replies with what the test has put into `answers`. Such a reply must be set
 * before the action that asks for it, and the game must run before its effect is checked.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "base/open_base.h"
#include "clans/award_claims.h"
#include "clans/best_page.h"
#include "clans/chat.h"
#include "clans/clan_leaderboard.h"
#include "clans/clans.h"
#include "clans/cup_page.h"
#include "clans/founding_form.h"
#include "clans/growth_window.h"
#include "clans/members_list.h"
#include "kit/payments.h"
#include "online/lobby.h"
#include "player/device_data.h"
#include "player/generals.h"
#include "player/wallet.h"
#include "shop/checkout.h"
#include "tests/kit/game.h"

namespace {

using api::GetTournamentInfo;

// Contains the stages `left` and `left` + 1, as indexes of STAGES. Player 7 has won all stages before `lost`.
GetTournamentInfo::Answer cup(std::int64_t id, int left, int lost) {
  GetTournamentInfo::Answer answer{.id = id};
  for (auto* stage : {&answer.left, &answer.centre}) {
    const int number = stage == &answer.left ? left : left + 1;
    *stage = api::CupStage{.name = std::string(api::STAGES[std::size_t(number)])};
    (*stage)->pairs = {{.player1 = number > lost ? 9 : 7, .player2 = 8, .winner = number < lost ? 7 : 8}};
  }
  return answer;
}

}

TEST(AwardClaims, RewardsEachWonStageOnce) {
  kit::Game game;
  game.player.setSetting("id", 7);
  game.player.setSetting("tournament_id", 1);
  // A reward is one greater than the index of the won stage: with `lost` 6, stage 5 is won and 6
  // is returned. With `lost` 7, stage 6 is won too, which brings 7. The last visit shows cup 2
  // while cup 1 is the current one, so it brings nothing.
  const struct {
    std::int64_t cup;
    int left, lost, rewarded;
  } VISITS[] = {{1, 5, 5, 0}, {1, 5, 6, 6}, {1, 5, 6, 0}, {1, 5, 7, 7}, {1, 5, 7, 0}, {2, 5, 6, 0}};
  for (const auto& visit : VISITS)
    EXPECT_EQ(clans::AwardClaims::takeStage(game.player, cup(visit.cup, visit.left, visit.lost)),
              visit.rewarded);
  game.player.setSetting("tournament_id", 2);
  EXPECT_EQ(clans::AwardClaims::takeStage(game.player, cup(2, 5, 6)), 6)
      << "the stages of a new cup must be rewarded again";
  game.player.setSetting("tournament_id", 3);
  // Cup 2 is over because cup 3 is current. Its reward 6 was taken above, and a win in stage 7
  // implies a win in stage 6, so 7 and 8 are still due.
  for (const int rewarded : {7, 8, 0})  // after the cup, each visit rewards one missed stage
    EXPECT_EQ(clans::AwardClaims::takeStage(game.player, cup(2, 7, 8)), rewarded);
}

TEST(AwardClaims, LosesNoPrizeByAWrongDateOrAnotherServer) {
  kit::Game games[3];  // the second player gets their first prize while the server's date is wrong
  // A former version stored cup 90 for two players while the server's date was wrong. At the third player's
  // first visit, the date is still wrong.
  for (const int i : {0, 2}) games[i].player.setSetting("last_tournament_id", 90);
  // `now` is the current cup by the server's date, and `cup` is the one whose stages from 6 to
  // `last` are won. A `last` of 5 makes this range empty. `game` picks the player, whose notes
  // from earlier rows remain.
  const struct {
    const char* server;
    std::int64_t now, cup;
    int last, rewarded, game = 0;
  } VISITS[] = {{"own", 9, 8, 6, 0},     {"own", 9, 9, 6, 6},      {"own", 9, 9, 6, 0},
                {"friends", 9, 9, 7, 6}, {"friends", 9, 9, 7, 7},  {"friends", 9, 9, 7, 0},
                {"own", 80, 80, 6, 6},   {"own", 9, 9, 6, 0},      {"own", 10, 10, 6, 6},
                {"own", 80, 80, 6, 6},   {"own", 80, 80, 6, 6, 1}, {"own", 9, 9, 5, 0, 1},
                {"own", 10, 9, 6, 6, 1}, {"own", 90, 89, 6, 0, 2}, {"own", 9, 9, 6, 6, 2}};
  for (const auto& visit : VISITS) {
    player::Player& player = games[visit.game].player;
    // The server is set before the call because rewards are noted for each server. Cup 9 therefore
    // brings 6 on "friends" although "own" has already given it.
    player.deviceData.server = visit.server;
    player.setSetting("tournament_id", visit.now);
    EXPECT_EQ(clans::AwardClaims::takeStage(player, {.id = visit.now, .won = {{{visit.cup, 6, visit.last}}}}),
              visit.rewarded)
        << &visit - VISITS;
  }
}

TEST(AwardClaims, RepeatsNoPrizeWhenTheServerBeginsToListWonStages) {
  kit::Game game;
  game.player.setSetting("id", 7);
  game.player.setSetting("tournament_id", 1);
  for (const int rewarded : {6, 0})
    EXPECT_EQ(clans::AwardClaims::takeStage(game.player, cup(1, 5, 6)), rewarded);
  // Stage 6 was rewarded from the pairs of the cup. The list now names stages 6 and 7, and only 7
  // may follow.
  for (const int rewarded : {7, 0})
    EXPECT_EQ(clans::AwardClaims::takeStage(game.player, {.id = 1, .won = {{{1, 6, 7}}}}), rewarded);
}

// The cup of one server has more stages than the cup of the other. The player has won none.
TEST(AwardClaims, RewardsNoUnwonStageWhenServersHaveCupsOfDifferentSize) {
  kit::Game game;
  game.player.setSetting("id", 7);
  game.player.setSetting("tournament_id", 9);
  for (const int first : {3, 5}) {
    game.player.deviceData.server = std::to_string(first);
    // The first stage shown is the one that the player has lost: stages 3 and 4 on one server, 5
    // and 6 on the other.
    GetTournamentInfo::Answer shown = cup(9, first, first);
    // An empty list is not the same as no list: it says that the player has won nothing.
    shown.won.emplace();
    EXPECT_EQ(clans::AwardClaims::takeStage(game.player, shown), 0) << first;
  }
}

// Former versions noted one cup for all servers.
TEST(AwardClaims, NeitherRepeatsNorLosesAPrizeOnTheFirstVisitToAnotherServer) {
  struct Visit {
    const char* server;
    std::vector<GetTournamentInfo::Answer::Won> won;
    int rewarded;
  };
  // The first two players have already had stage 6 of cup 8 on "own", so there only stage 7 is
  // new, while "friends" owes them its own stage 6. The new player gets 6 twice: for cup 8, then
  // for cup 9.
  const struct {
    int former;  // the cup whose stage 6 was rewarded; 0: a new player
    std::vector<Visit> visits;
  } PLAYERS[] = {
      {8,
       {{"friends", {{9, 6, 6}}, 6}, {"own", {{7, 6, 8}, {8, 6, 6}}, 0}, {"own", {{7, 6, 8}, {8, 6, 7}}, 7}}},
      {8, {{"own", {{7, 6, 8}, {8, 6, 6}}, 0}, {"friends", {{8, 6, 6}}, 6}, {"own", {{8, 6, 6}}, 0}}},
      {0, {{"friends", {}, 0}, {"own", {{8, 6, 6}, {9, 6, 7}}, 6}, {"own", {{8, 6, 6}, {9, 6, 7}}, 6}}},
  };
  for (const auto& [former, visits] : PLAYERS) {
    kit::Game game;
    game.player.setSetting("last_tournament_id", former);
    game.player.setSetting("tournament_round_award", former ? 6 : 0);
    game.player.setSetting("tournament_id", 9);
    for (const Visit& visit : visits) {
      game.player.deviceData.server = visit.server;
      // Player 7 is in none of these pairs, so a reward can come only from the list of won stages.
      GetTournamentInfo::Answer shown = cup(9, 7, 0);
      shown.won = visit.won;
      EXPECT_EQ(clans::AwardClaims::takeStage(game.player, shown), visit.rewarded)
          << former << ' ' << &visit - visits.data();
    }
  }
}

TEST(CupPage, CallsThePlayerAWinnerOnlyAfterTheResultsAreCounted) {
  constexpr std::int64_t ME = 7;
  const auto card = [](const char* hour) { return api::PlayerCard{.hour = hour}; };
  const api::CupPair mine{.player1 = ME, .player2 = 8, .card1 = card(""), .card2 = card("")};
  api::CupPair won = mine, lost = mine, early = mine;
  won.winner = ME, lost.winner = 8, early.card1 = card("2h");
  // A winner decides a pair, but an hour on the player's own card also makes them a winner, even
  // in a pair that has none yet. The later stage has priority: after a won pair, an open pair
  // without an hour gives false. Empty stages give false as well.
  struct {
    std::vector<api::CupPair> left, centre;
    bool hasWon;
  } const cases[] = {{{mine}, {{}}, false}, {{won}, {{}}, true},    {{lost}, {{}}, false},
                     {{early}, {{}}, true}, {{won}, {mine}, false}, {{won}, {early}, true},
                     {{}, {}, false}};
  for (const auto& c : cases)
    EXPECT_EQ(clans::CupPage::hasWon(
                  {.left = api::CupStage{"1/4", c.left}, .centre = api::CupStage{"1/2", c.centre}}, ME),
              c.hasWon)
        << &c - cases;
  EXPECT_FALSE(clans::CupPage::hasWon({}, ME));
}

TEST(CupPage, FindsTheNextOpponentInAnOpenPair) {
  GetTournamentInfo::Answer now{.target = 8};
  // The target's card is there, so null can only come from the winner that this pair already has.
  // The next pair has none, and there the target is on the other side, which shows that both sides
  // are searched.
  now.left = api::CupStage{.pairs = {{.player1 = 7, .player2 = 8, .winner = 7, .card2 = api::PlayerCard{}}}};
  EXPECT_EQ(clans::CupPage::opponentIn(now), nullptr);
  now.centre =
      api::CupStage{.pairs = {{.player1 = 8, .player2 = 7, .card1 = api::PlayerCard{.name = "Ann"}}}};
  ASSERT_NE(clans::CupPage::opponentIn(now), nullptr);
  EXPECT_EQ(clans::CupPage::opponentIn(now)->name, "Ann");
}

TEST(BestPage, ListsTheClansWithMostOfTheBestPlayers) {
  std::vector<api::GetTopTenInfo::Fighter> fighters;
  // Clan 1 has three fighters, clan 2 has two, and clans 3 and 4 have one each. The list ends
  // after three clans, and the earlier clan 3 wins the tie. The 0 is a fighter without a clan, who
  // must not be counted.
  for (const int clan : {1, 2, 1, 3, 0, 2, 1, 4})
    fighters.push_back({.clan = clan ? std::optional(api::GetTopTenInfo::Clan{.id = clan}) : std::nullopt});
  std::vector<std::int64_t> ids;
  for (const auto& clan : clans::BestPage::bestClans(fighters)) ids.push_back(clan.id);
  EXPECT_EQ(ids, (std::vector<std::int64_t>{1, 2, 3}));
}

TEST(AwardClaims, PaysAnAwardThatArrivesAfterTheWindowWasClosed) {
  kit::Game game;
  kit::Payments payments{game.app, game.context};
  shop::Checkout checkout{game.app, game.context, payments};
  clans::AwardClaims awardClaims{game.app, game.context, checkout};
  game.server.answers["checkRewardsNew"] = {
      {"rewards", {{{"prize_unit_type", 4}}}}, {"battle_type", 1}, {"clan_place", 2}};
  const auto claim = [&] {
    const auto before = game.player.wallet.amount(store::Currency::badges);
    auto& view = game.stage.add<engine::Group>();
    awardClaims.ask(view);
    // The view is removed before any answer can arrive, so the claim must outlive it.
    view.remove();
    game.run(200);
    return game.player.wallet.amount(store::Currency::badges) - before;
  };
  game.server.answers["getRewardNew"] = {{"result", 0}};
  EXPECT_EQ(claim(), 0);
  game.server.answers["getRewardNew"] = {{"result", 1}};
  EXPECT_GT(claim(), 0);
}

TEST(MembersList, LetsOnlyHoldersOfPostsAcceptPlayers) {
  for (const int player : {1, 3, 4, 9}) {
    kit::Game game;
    game.player.setSetting("id", player);
    auto& list = game.stage.add<clans::MembersList>(game.context, engine::Vec{420, 600}, [] {});
    list.place(game.stage.centre());
    // The first three places in the list are the posts, so players 1 to 3 may accept. Player 4 is
    // a plain member and player 9 is no member. Without the pending player 5 there would be
    // nothing to accept.
    list.show(
        {.id = 7, .members = {{.id = 1}, {.id = 2}, {.id = 3}, {.id = 4}, {.id = 5, .isPending = true}}});
    game.run(1000);
    EXPECT_EQ(game.shows("gui/kit/check") != nullptr, player <= 3) << player;
  }
}

namespace {
// The order of these members matters: each is built from those above it, and C++ destroys them in
// reverse, so the clans go before the lobby, checkout and payments that they were given.
struct ClansGame : kit::Game {
  kit::Payments payments{app, context};
  shop::Checkout checkout{app, context, payments};
  online::Lobby lobby{app, context};
  clans::Clans clans{app, context, lobby, checkout};
};
}

TEST(ClansPage, ShowsAllWinsOfAClanThatIsOpenedFromTheListOfTheWeek) {
  ClansGame game;
  const auto foxes = [](int wins) {
    return nlohmann::json::array({{{"clan_id", 7}, {"name", "Foxes"}, {"wins", wins}}});
  };
  // The numbers differ, so the 40 can only come from the total list, although the clan is opened
  // from the weekly one.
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
  const engine::Vec rest = game.shows("Foxes")->toScreen();
  // No frame runs between the taps, so the second one arrives before the first can have changed
  // the page.
  for (int i = 0; i < 2; ++i) game.tap(game.shows("Foxes")->boundsOnScreen().centre());
  game.run(2000);
  EXPECT_EQ(opened, 1);
  EXPECT_EQ(game.shows("Foxes")->toScreen(), rest) << "the row must return to its place";
}

TEST(Chat, GivesBackAllMessagesThatDidNotArrive) {
  kit::Game game;
  auto& chat = game.stage.add<clans::Chat>(game.context, engine::Vec{420, 600});
  chat.place(game.stage.centre());
  chat.open(0);
  game.server.delay = 3000;
  const auto write = [&](const char* text) {
    game.tap(game.stage.centre() + engine::Vec{-60, 270});
    game.type(text);
  };
  // "one" and "two" are sent and fail after the delay. "three" is only typed, so it must survive
  // when the failed messages come back to the input.
  for (const char* text : {"one", "two"}) write(text), game.key("return");
  write("three");
  game.run(5000);
  game.server.usual = {{"result", 1}};
  game.server.asked.clear();
  // Nothing new is typed here. Each return sends what the chat has given back, and three rounds
  // leave time for all three texts, however they are grouped.
  for (int i = 0; i < 3; ++i) write(""), game.key("return"), game.run(5000);
  for (const char* text : {"one", "two", "three"})
    EXPECT_TRUE(std::ranges::any_of(game.server.asked, [&](const std::string& one) {
      return one.starts_with("sendMessage") && one.ends_with(text);
    })) << text;
}

TEST(ClansPage, ShowsNoRequestThatTheClanHasRefused) {
  ClansGame game;
  const auto tell = [&](std::vector<api::Member> members) {
    const api::GetClanFullInfo::Answer foxes{.id = 7, .name = "Foxes", .members = std::move(members)};
    game.server.answers["getClanFullInfo"] = nlohmann::json::parse(api::textOf(foxes));
  };
  game.server.answers["getClanRatings"] = {{"daily", {{{"clan_id", 7}, {"name", "Foxes"}}}}};
  // The two empty members are vacant posts. They keep player 2 out of the first three places and
  // must not be counted as members.
  tell({{.id = 1}, {}, {}, {.id = 2, .isPending = true}});
  game.player.setSetting("id", 2);
  game.player.setSetting("clan_id_temp", 7);
  game.windows.open(kit::open::OnlineWindow{online::Tab::clans});
  game.run(2000);
  game.press("Foxes");
  game.run(1000);
  // The server's answer changes before the setting, so that a request caused by the setting
  // already gets the list without player 2.
  tell({{.id = 1}, {}, {}});
  game.player.setSetting("clan_id_temp", 0);
  game.run(2000);
  EXPECT_TRUE(game.shows("1/30"));
}

TEST(FoundingForm, TakesThePriceOnlyWhenTheServerHasFoundedTheClan) {
  kit::Game game;
  game.player.setSetting("badges", 12);
  bool isFounded = false;
  clans::Founding founding(game.app, game.context);
  auto& form = game.stage.add<clans::FoundingForm>(game.context, founding, engine::Vec{420, 596},
                                                   [&] { isFounded = true; });
  form.place(game.stage.centre());
  const auto found = [&] { game.press("Create a clan"); };
  found();
  EXPECT_EQ(game.server.count("newClan"), 0) << "a clan without a name must not be sent to the server";
  game.press("gui/translate/flags/coat/1");
  game.press("gui/kit/input");
  game.type("Foxes");
  game.server.answers["newClan"] = {{"result", 0}};
  found();
  EXPECT_EQ(game.server.asked.back(), "newClan?flag=1&known_clan=0&name=Foxes");
  EXPECT_EQ(game.player.getSetting("badges"), 12);
  EXPECT_FALSE(isFounded);
  // This leads back to the form, which must have kept the flag and the name, as neither is entered
  // again.
  game.press("Try again");
  game.server.answers["newClan"] = {{"result", 1}};
  found();
  EXPECT_EQ(game.player.getSetting("badges"), 7);
  EXPECT_TRUE(isFounded);
}

// The answer of the server got lost. At the base the player's clan tells whether it was founded.
TEST(Founding, TakesAnOwedPriceOnlyIfTheClanWasFounded) {
  // The player starts in clan 7 with 12 badges. A new clan on the same server proves the founding
  // and costs 5. The same clan id on another server proves nothing.
  const struct {
    int clan;
    const char* server;
    int left;
  } STARTS[] = {{7, "own", 12}, {8, "own", 7}, {8, "friends", 12}};
  for (const auto& [clan, server, left] : STARTS) {
    kit::Game game;
    game.player.deviceData.server = "own";
    game.player.setSetting("badges", 12);
    game.player.setSetting("clan_id", 7);
    game.player.setSetting("player_leadership", 1);
    clans::Founding founding(game.app, game.context);
    founding.ask({3, "Foxes"}, [](const auto&) {});  // no answer comes
    game.run(100);
    // The clan changes only after the request, so that the founding can tell the new clan from the
    // old one.
    game.player.setSetting("clan_id", clan);
    game.player.deviceData.server = server;
    game.app.bus.send(base::ArrivedHome{});
    EXPECT_EQ(game.player.getSetting("badges"), left);
  }
}

TEST(GrowthWindow, PaysItsPrizeOnceAndSendsThePointsThatThePlayerGives) {
  const nlohmann::json clan = {
      {"current_prize_type", 2},
      {"prize_type1_number", 5},
      {"prize_type2_number", 0},
      {"prize_type3_number", 0},
      {"flag", "5"},
      {"clan_level_data", {{"need_wins", 8}, {"prize_type_2", 1}, {"prize_type_2_number", 2}}}};
  kit::Game game(3);
  clans::addGrowth(game.context);
  const auto steel = game.player.getSetting("steel");
  game.player.setSetting("upclan", 1);
  // Gadget 36 brings 2 points, and gadget 37 brings 3. Only the greater number counts.
  game.player.settings.setJson("last_used_gadgets", {{"gadgets", R"({"gadgets": [36, 0, 37]})"}});

  game.server.answers["getClanInfo"] = {{"result", 0}};  // the player has left the clan
  game.windows.open(kit::open::ClanSpoils{});
  game.run(100);
  // The prize must stay due after a failed answer, or the next window would have nothing to pay.
  EXPECT_EQ(game.player.getSetting("upclan"), 1);
  game.server.answers["getClanInfo"] = clan;
  game.windows.open(kit::open::ClanSpoils{});
  // Both windows are opened before a frame runs, so both ask while the prize is still due.
  game.windows.open(kit::open::ClanSpoils{});  // must not pay the prize again
  game.run(1000);
  EXPECT_TRUE(clans::payClanPrize(game.player, {store::Goods::steel, 5}));  // doesn't pay a second time
  EXPECT_EQ(game.player.getSetting("steel"), steel);
  ASSERT_EQ(game.player.generals.gadgets.size(), 1);
  // The clan's level data grants number 2 of prize 1, which must end up as a single entry with
  // twice the dictionary's count.
  EXPECT_EQ(game.player.generals.gadgets.newest().count, 2 * game.player.dict.gadgets[1].count);

  const auto plusOf = [&](const char* line) {  // the button in its row
    const auto middle = [&](const char* what) { return game.shows(what)->boundsOnScreen().centre(); };
    // The icon gives the column and the label gives the row, because a search for the icon alone
    // can't tell the rows apart.
    return engine::Vec{middle("gui/kit/plus").x, middle(line).y};
  };
  const engine::Vec power = plusOf("Power"), wealth = plusOf("Wealth");
  // The player has 1 + 3 points, so the last tap has no effect.
  for (const engine::Vec plus : {power, wealth, power, power, power}) {
    game.tap(plus);
    game.run(700);
  }
  game.run(500);
  // Three of the four points went to Power, which is the 3 in this list.
  EXPECT_EQ(game.server.asked.back(), "addClanPoints?points=[1,3,1,1]");
  EXPECT_EQ(game.player.getSetting("upclan"), 0);
}
