#include <gtest/gtest.h>

#include "api/battles.h"
#include "api/text.h"
#include "base/news.h"
#include "base/scene/arrival.h"
#include "kit/open_windows.h"
#include "kit/window.h"
#include "player/generals.h"
#include "player/player.h"
#include "tests/kit/game.h"

namespace open = kit::open;

namespace {

// The windows below don't open when the player enters the base. Only their names are added to `seen`.
struct Visit : kit::Game {
  std::string seen;
  base::Site site{stage, context};
  Visit() {
    own<open::Rate>("rate"), own<open::Translate>("translate"), own<open::OnlineWinBonus>("bonus");
    own<open::BuildingParts>("pieces"), own<open::Poll>("poll");
    own<open::TanksOffer>("tanks"), own<open::PremiumBonuses>("premium"), own<open::RailwayOffer>("railway");
    own<open::HQPack>("hq"), own<open::EnemyArmy>("enemy"), own<open::Share>("share");
    own<open::Challenges>("duels");
    // Returns no window, and records only tickets that aren't quiet. A quiet request leaves no
    // trace in `seen`.
    windows.add<open::PromoTicket>([this](engine::Group&, const open::PromoTicket& request) {
      if (!request.isQuiet) seen += "ticket ";
      return nullptr;
    });
  }
  template <class Request>
  void own(const char* name) {
    // The empty group counts as an opened window but isn't a popup that must be closed first, so
    // several names can follow within one call and without running time.
    windows.add<Request>([this, name](engine::Group& view, const Request&) {
      seen.append(name) += ' ';
      return &view.add<engine::Group>();
    });
  }
  // Greets as the game does, news before offers, for the given number of the visit. Only `seen` is
  // cleared; whatever the greeting stored for the player remains for the next call.
  std::string enter(std::int64_t visit, bool isFromBattle = false, bool isBusy = false) {
    seen.clear();
    player.setSetting("base_scene_counter", visit);
    base::greetWithNews(site);
    base::greetWithOffer(site, isFromBattle, isBusy);
    return seen;
  }
};

}

TEST(Arrival, ShowsAtMostOneOfferThenATicket) {
  Visit game;
  game.player.setSetting("track_count", 1);
  game.player.setSetting("current_mission", 5);
  EXPECT_EQ(game.enter(51), "ticket ") << "there must be no offer before the first battle";
  game.player.setSetting("battles", 1);
  game.own<open::Shop>("shop");
  EXPECT_EQ(game.enter(51), "premium ")
      << "the shop must not open by itself, even if a daily gift waits there";
  // A ticket may follow the railway offer, while the premium offer on visit 51 and the tanks below
  // stand alone. A busy player gets neither offer nor ticket, and one who returns from a battle
  // gets just the ticket.
  EXPECT_EQ(game.enter(40), "railway ticket ");
  EXPECT_EQ(game.enter(41, false, true), "");
  EXPECT_EQ(game.enter(40, true), "ticket ");
  EXPECT_EQ(game.enter(29), "ticket ");
  EXPECT_EQ(game.enter(30), "tanks ");
  // A new mission makes the tanks due again on the very next visit, 31. On visit 32 the mission is
  // still 9, so only the ticket is left.
  game.player.setSetting("current_mission", 9);
  EXPECT_EQ(game.enter(31), "tanks ");
  EXPECT_EQ(game.enter(32), "ticket ") << "the tanks must be offered only once for each mission";
}

TEST(Arrival, ShowsNewsOnceAndInOrder) {
  Visit game;
  game.player.setSetting("rated", 3);
  game.player.setSetting("net_reward", 1);
  game.player.setSetting("show_pieces", 5);
  game.player.setSetting("new_poll", 1);
  EXPECT_EQ(game.enter(42, false, true), "rate translate bonus pieces poll ");
  game.player.setSetting("rated", 1);
  game.player.setSetting("new_poll", 0);
  EXPECT_EQ(game.enter(42, false, true), "");
}

TEST(Arrival, ShowsEachWindowWhenItIsDue) {
  Visit game;
  // With 6 defeats and a counter of 3, the enemy's army is due. It isn't shown again at 6, but is
  // at 9.
  game.player.setSetting("online_loses", 6);
  game.player.setSetting("last_enemy_army_counter", 3);
  game.player.setSetting("last_enemy_army", api::textOf(api::LastEnemy{{.id = 27}, {{1, 5}}}));
  game.player.setSetting("wins", 6);
  game.context.inbox.goToScene = "duel";
  const core::Texts russian("assets/texts", "ru", "RU");
  // A second context with Russian texts, sharing the player and the windows with the first. Its
  // inbox is separate, so the request for a duel has to be copied.
  kit::Context context{game.player,  russian,     game.gameClock, game.sounds,
                       game.windows, game.server, game.tutor};
  context.inbox = game.context.inbox;
  base::Site site(game.stage, context);
  const auto enter = [&] {
    game.seen.clear();
    base::greetWithNews(site);
    return game.seen;
  };
  EXPECT_EQ(enter(), "enemy share duels ");
  EXPECT_EQ(enter(), "");
  game.player.setSetting("online_loses", 9);
  // Sharing came at 6 wins. It is not due at 11, but is again at 12.
  game.player.setSetting("wins", 11);
  EXPECT_EQ(enter(), "enemy ");
  game.player.setSetting("wins", 12);
  // Greets at 12 wins with the game's own texts first. This must neither offer sharing nor use up
  // the occasion, because the Russian greeting after it still has to show it.
  base::greetWithNews(game.site);
  EXPECT_EQ(game.seen.find("share"), game.seen.npos) << "it is a Russian network";
  EXPECT_EQ(enter(), "share ");
}

TEST(Arrival, OpensOneWindowAtATime) {
  Visit game;
  game.windows.add<open::Rate>([&](engine::Group& view, const open::Rate&) {
    game.seen += "rate ";
    return &view.add<kit::Popup>(game.context);
  });
  game.player.setSetting("rated", 3);
  game.player.setSetting("new_poll", 1);
  bool isOver = false;
  base::greetWithNews(game.site, [&] { isOver = true; });
  game.run(3000);
  EXPECT_EQ(game.seen, "rate ");
  // The callback must wait for the last piece of news, not just for the first window to open.
  EXPECT_FALSE(isOver);
  dynamic_cast<kit::Popup&>(game.stage.child(game.stage.count() - 1)).hide();
  game.run(3000);
  EXPECT_EQ(game.seen, "rate poll ");
  EXPECT_TRUE(isOver);
}

TEST(Arrival, NamesTheCommanderWhoReplacesARentedOne) {
  constexpr int RENTED = 14;
  Visit game;
  player::Generals& generals = game.player.generals;
  generals.rentGeneral(RENTED, 24);
  game.player.setSetting("current_general",
                         generals.generals.find(&player::General::dict_general_id, RENTED)->id);
  // The three rounds are before the end of the rental, just after it, and later. The message
  // belongs to the second round alone, so the third checks that it isn't repeated.
  for (const bool isOver : {false, true, false}) {
    // The clock counts milliseconds, and 25 hours exceed the rental of 24.
    if (isOver) game.clock.time += 25. * 3'600'000;
    game.enter(1);
    game.run(3000);
    EXPECT_EQ(game.shows("Commands your army") != nullptr, isOver);
    // Closes the message, so that the next round can't find the old one.
    if (isOver)
      game.app.feed({.kind = engine::InputEvent::key, .phase = engine::Touch::began, .name = "back"});
    game.run(3000);
  }
}

TEST(Arrival, KeepsNewsUntilThePlayerIsAtHome) {
  struct Elsewhere {};
  // One empty scene serves as both battle and base, hence the two constructors. Only the name of
  // the scene differs.
  struct Empty : engine::Scene {
    Empty(engine::Parent parent, const Elsewhere&) : Scene(parent) {}
    Empty(engine::Parent parent, const base::OpenBase&) : Scene(parent) {}
  };
  kit::Game game;
  game.app.scenes.add<Elsewhere, Empty>("battle");
  game.app.scenes.add<base::OpenBase, Empty>("base");
  bool isTold = false;
  game.app.scenes.go(Elsewhere{});
  // The callback is requested during the battle. It must wait there however long that takes, and
  // run once the base is the current scene.
  base::whenHome(game.stage, game.context, [&] { isTold = true; });
  game.run(5000);
  EXPECT_FALSE(isTold);
  game.app.scenes.go(base::OpenBase{});
  game.run(5000);
  EXPECT_TRUE(isTold);
}
