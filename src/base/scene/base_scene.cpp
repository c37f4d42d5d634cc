#include "base/scene/base_scene.h"

#include <algorithm>

#include "base/scene/arrival.h"
#include "base/scene/debug_buttons.h"
#include "home/first_buildings.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/quests.h"

namespace base {

using namespace engine;

namespace {
// After a longer time in the background, the scene is created anew. While a window is open, the player may have
// been paying in the store for something that this window still has to show. That doesn't take longer than PAYMENT.
constexpr Ms SHORT_ABSENCE = 15'000, PAYMENT = 600'000;
}

BaseScene::BaseScene(Parent parent, kit::Context& context, const OpenBase& entry)
    : Scene(parent),
      context(context),
      player(context.player),
      entry(entry),
      loader(app().stage().add<kit::LoadingScreen>(context)),
      site(*this, context) {
  loader->show();
  context.windows.holdSurprises(*loader);  // no gift or invitation opens above the loading screen
  onRemove([this] {
    if (loader) loader->remove();
  });
}

void BaseScene::didShow() {
  if (site.land || !loader) return;
  loader->run({[this] { buildLand(); }, [this] { buildFence(); }, [this] { buildRoads(); },
               [this] { buildBuildings(); }, [this] { buildHud(); }, [this] { buildServices(); }},
              [this] {
                // The loading screen stays for one more frame, because the pictures that arrive() adds are
                // loaded when they are first drawn.
                loader->after(0, [this] { loader->hide(true); });
                context.windows.releaseSurprises(*loader);
                arrive();
              });
}

void BaseScene::willHide() {
  if (loader) loader->remove();  // the player may leave while the loading screen is still there
  if (collector) site.economy.continueOrders();  // the collector keeps the news of finished research
  endAll();
  if (traffic) traffic->cancel();
  // The news also do this, but a player who hurries into battle leaves before them.
  player.generals.updateCurrentGeneral();
}

void BaseScene::buildLand() {
  std::ignore = home::placeFirstBuildings(player);  // if they can't be saved, the next visit adds them
  home::removeUnplacedBuildings(player);
  home::settleCorners(player);
  home::addMissingRoads(player);
  site.land = &add<Land>(context, site.art);
}

void BaseScene::buildFence() {
  for (home::BaseCell cell : home::fence(int(player.getSetting("base_location_size"))))
    site.land->grid.mark(cell, 1, 1, home::Use::fence);
}

void BaseScene::buildRoads() { site.roadView = std::make_unique<RoadView>(context, site.art, *site.land); }

void BaseScene::buildBuildings() {
  for (const player::Building& building : player.homeBase.buildings) site.show(building);
  site.land->sortBuildings();
  // Builds missing roads. A road is missing if the game ended while the player was moving the building.
  for (const player::Building& building : player.homeBase.buildings)
    if (player.dict.buildings[building.dict_building_id].type != store::dict::Building::fixed &&
        home::needsRoad(building, player.edition))
      site.roadView->pave(building);
  site.roadView->rebuild();
}

void BaseScene::buildHud() {
  hud = &add<Hud>(site);
  // On a screen narrower than ROOMY, the base opens with the view's right edge at x = ROOMY, so that the
  // buttons there don't cover the oil rig and the trains. If the bars on the left would cover the
  // headquarters, the view begins up to SPARE further to the left.
  constexpr float ROOMY = 1366, SPARE = 91, BARS = 350;
  float begin = ROOMY - app().stage().width;
  if (const BuildingView* hq = site.firstOf(player.edition.hqId)) {
    begin = std::clamp(hq->x - BARS, begin - SPARE, begin);
    // Moves a headquarters near the upper edge out from under the clans' button.
    constexpr float HIGH = 200, ASIDE = 170;
    const float middle = app().stage().width / 2;
    if (hud->clans() && hq->y < HIGH && std::abs(hq->x - begin - middle) < ASIDE)
      begin = hq->x + ASIDE - middle;
  }
  site.land->jumpTo(begin);
}

void BaseScene::buildServices() {
  notices =
      std::make_unique<NoticeScheduler>(*this, context, [this] { return app().scenes.current() == this; });
  traffic = std::make_unique<Traffic>(site);
  collector = std::make_unique<Collector>(site, *hud, *traffic, *notices);
  upgrades = std::make_unique<Upgrades>(site, *hud, *collector, *notices);
  placement = std::make_unique<Placement>(site, *hud, *traffic, *collector);
  controls = std::make_unique<Controls>(site, *hud, *traffic);
  lessons = std::make_unique<BaseLessons>(site, *hud);
  if (entry.hasWorkbench) add<DebugButtons>(site);
}

void BaseScene::arrive() {
  player.addSettingValue("base_scene_counter", 1);
  player.quests.updateBigQuests();
  site.economy.secondPassed();
  listen<core::MinuteTicker>([this](const core::MinuteTicker&) { site.economy.minutePassed(); });
  listen<core::SecondTicker>([this](const core::SecondTicker&) { site.economy.secondPassed(); });
  for (BuildingView* view : site.buildings()) view->update();
  collector->refresh();
  hud->showAmounts();  // a late purchase may have been credited while the base was loading
  hud->update();
  hud->askServer();
  hud->markBonuses();
  app().bus.send(ArrivedHome{});
  greetWithNews(site, [this] { welcome(); });
  listen<Suspended>([this](const Suspended&) { site.economy.continueOrders(); });
  listen<Resumed>([this](const Resumed& back) {
    if (back.away >= (context.windows.isAnyOpen() ? PAYMENT : SHORT_ABSENCE)) app().scenes.go(OpenBase{});
  });
}

void BaseScene::welcome() {
  if (app().scenes.current() != this) return;  // the player has gone to another scene
  context.windows.whenFree(*this, [this] {
    lessons->greet(entry.isFromBattle);
    using kit::open::OnlineWindow;
    const bool opensLobby = entry.showNetwork || entry.showClans;
    if (opensLobby) controls->openLobby(entry.showClans ? OnlineWindow::clans : OnlineWindow::game);
    greetWithOffer(site, entry.isFromBattle, opensLobby || lessons->hasTaught());
  });
}

}
