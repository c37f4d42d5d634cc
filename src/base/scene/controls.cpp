/*
 * Turns messages from the application's bus into windows and speed-ups. The listeners set up in
 * the constructor pass button presses to pressed(), taps on buildings to tapped() and requests to
 * shorten a wait to speedUp(). These choose a window, and open() and show() cancel the traffic
 * before it opens. A horn goes from speedUp(), which may ask first, to spendHorn(), which shows
 * it, and then to endWait(), which makes the economy finish the wait. openLobby() depends on
 * `hasLeadersWar`, which askForClan() fills later, when the server answers.
 */
#include "base/scene/controls.h"

#include <algorithm>

#include "api/clans.h"
#include "api/server.h"
#include "base/windows/army_panel.h"
#include "base/windows/construction_menu.h"
#include "base/windows/factory_window.h"
#include "base/windows/hq_window.h"
#include "base/windows/laboratory_window.h"
#include "base/windows/oil_window.h"
#include "base/windows/railway_window.h"
#include "base/windows/warehouse_window.h"
#include "core/tuning.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/overlays.h"
#include "player/building_kind.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/wallet.h"
#include "store/goods.h"

namespace base {

using namespace engine;
namespace windows = kit::open;

Controls::Controls(Site& site, Hud& hud, Traffic& traffic)
    : Owner(site.view.app()),
      site(site),
      hud(hud),
      traffic(traffic),
      context(site.context),
      player(site.player) {
  listen<ButtonPressed>([this](const ButtonPressed& event) { pressed(event); });
  listen<TapBuilding>([this](const TapBuilding& tap) { tapped(tap.building); });
  listen<SpeedUp>([this](const SpeedUp& wait) { speedUp(wait); });
  listen<OpenUnitsShop>(
      [this](const OpenUnitsShop&) { open(windows::UnitsShop{.offer = player.offers.chooseOffer()}); });
  listen<OpenClans>([this](const OpenClans&) { openLobby(windows::OnlineWindow::clans); });
  // Each action other than `open` refreshes the bonus marks, since a bonus may have been taken in
  // the window. The battle button is reset in both cases.
  listen<kit::WindowAction>([this](const kit::WindowAction& window) {
    if (window.action == kit::WindowAction::open)
      this->traffic.cancel();
    else
      this->hud.markBonuses();
    this->hud.battle().reset();
  });
  askForClan();
}

template <class Request>
void Controls::open(const Request& request) {
  traffic.cancel();
  context.windows.open(request, &site.view);
}
// Adds the window straight to the view and passes the context first. So show<ArmyPanel>() builds
// ArmyPanel from the context alone, and show<HQWindow>(7) builds HQWindow from the context and
// building 7.
template <class Window, class... Building>
void Controls::show(Building... building) {
  traffic.cancel();
  site.view.add<Window>(context, building...);
}

void Controls::pressed(const ButtonPressed& event) {
  switch (event.button) {
    case ButtonPressed::addMedals:
    case ButtonPressed::addMoney:
    case ButtonPressed::addIron:
    case ButtonPressed::addSoldiers:
      if (pause.active()) return;
      // The task itself does nothing. It only has to run for 1000 ms, so that pause.active() is
      // true during that time.
      pause = after(1000, [] {});
      return open(windows::Shop{event.button == ButtonPressed::addMedals ? windows::Shop::medals
                                                                         : windows::Shop::resources});
    case ButtonPressed::addBuilding:
      return show<ConstructionMenu>();
    case ButtonPressed::toBattle:
      return open(ToMissions{});
    case ButtonPressed::missionPanel: {
      const store::Price price{event.price, store::Currency::steel};
      // Any shortage ends the case here with its amount, so the question below is asked only when
      // the steel suffices.
      if (const std::int64_t missing = player.wallet.missing(price))
        return open(windows::NoMoney{.currency = price.currency, .missing = missing});
      traffic.cancel();
      // The player may answer long after this call, so the function holds no reference to the
      // event and copies the mission. The view is held by a Ref, and if it is gone by then, no
      // window opens.
      const auto begin = [&context = context, view = engine::Ref(site.view), mission = event.mission] {
        if (view) context.windows.open(ReadyBattle{mission}, view.get());
      };
      return void(
          kit::askToPay(context, app(),
                        {.title = context.texts["base_army"],
                         .goods = kit::missionArmyText(context, player.dict.missions[event.mission].army),
                         .price = price,
                         .agreed = begin,
                         .isLong = true}));
    }
    case ButtonPressed::yourArmy:
      return show<ArmyPanel>();
    case ButtonPressed::megaTask:
      return open(windows::BigQuests{});
    case ButtonPressed::onlineGame:
      return openLobby(windows::OnlineWindow::game);
    case ButtonPressed::settings:
      return open(windows::Settings{});
    case ButtonPressed::generals:
      return open(windows::Generals{});
    case ButtonPressed::vk:
    case ButtonPressed::fb:
      return open(windows::Community{});
  }
}

void Controls::askForClan() {
  const std::int64_t clan = player.getSetting("clan_id");
  // Without a clan there is nothing to ask, but the flag must still be cleared, because the player
  // may have left a clan since the last call.
  if (clan <= 0) return void(hasLeadersWar = false);
  // Only fills the cache, so that the list of clans can show the player's clan at once.
  context.server.ask(*this, api::GetClanFullInfo{clan}, [](const auto&) {});
  // The flag keeps its old value until the answer comes. A failed request counts as no war, like
  // an empty list.
  context.server.ask(*this, api::GetClansListRoyal{clan},
                     [this](const api::Result<api::GetClansListRoyal>& battles) {
                       hasLeadersWar = battles && !battles->empty();
                     });
}

void Controls::openLobby(windows::OnlineWindow::Tab tab) {
  using windows::OnlineWindow;
  // The battle of the best may replace only the game page, and only for a player who has won
  // online before. A request for the clans page is redirected by the leaders' war alone.
  const bool mayOpenBest = tab == OnlineWindow::game && player.getSetting("online_wins") > 0;
  // `hasLeadersWar` and `battle_type` may be from yesterday, so check that the war still runs.
  const bool isFought = player.getSetting("clan_war_end") > player.now();
  // The leaders' war comes first if both conditions hold. For example, OpenClans asks for `clans`,
  // but with the flag set and `clan_war_end` still ahead the window opens at `leadersWar`.
  if (hasLeadersWar && isFought)
    tab = OnlineWindow::leadersWar;
  else if (player.getSetting("battle_type") == api::BATTLE_OF_THE_BEST && mayOpenBest && isFought)
    tab = OnlineWindow::best;
  traffic.cancel();
  // If no window opens, nothing has changed and no refresh is needed. Otherwise the clan or the
  // battles may have changed while it was open, so the flag and the HUD are brought up to date
  // after it closes.
  if (Node* window = context.windows.open(OnlineWindow{.tab = tab}, &site.view))
    window->onRemove([this] {
      site.view.after(0, [this] {  // doesn't run if the window has closed together with the base
        askForClan();
        hud.update();
      });
    });
}

void Controls::tapped(int building) {
  const player::Building* row = player.homeBase.buildings.find(building);
  // Does nothing if a window has opened while the player pressed the building.
  if (!row || context.windows.isAnyOpen()) return;
  using enum player::BuildingRole;
  switch (player::roleOf(row->dict_building_id)) {
    case headquarters:
      return show<HQWindow>(building);
    case laboratory:
      return show<LaboratoryWindow>(building);
    case factory:
      return show<FactoryWindow>(building);
    case oilRig:
      return show<OilWindow>(building);
    case station:
      return show<RailwayWindow>(building);
    case warehouse:
      return show<WarehouseWindow>(building);
    // Buildings with other roles have no window here, but a tap on them still cancels the traffic.
    default:
      traffic.cancel();
  }
}

void Controls::speedUp(const SpeedUp& wait) {
  // Only a building has a view to check. For research and training `view` stays null, and the
  // economy decides later in endWait().
  const BuildingView* view = wait.process == SpeedUp::building ? site.find(wait.id) : nullptr;
  if (view && !view->canSpeedUp()) return;  // ignores a second tap
  const std::int64_t horns = player.getSetting("horns");
  const auto& few = player.tuning.horns_wnd_show;
  // Any one of three reasons is enough to ask: no horns, a count listed in `horns_wnd_show`, or an
  // unsure tap by a player without endless horns. If the list holds 3, a sure tap with 3 horns
  // asks, while a sure tap with 4 spends one at once.
  const bool asks = horns <= 0 || std::ranges::find(few, horns) != few.end() ||
                    (!wait.isSure && !player.wallet.hasEndlessHorns());
  // Where the Boost window isn't available, the code goes on without asking: it spends a horn if
  // there is one and otherwise opens NoMoney.
  if (asks && context.windows.has<windows::Boost>())
    return open(windows::Boost{[this, wait] { spendHorn(wait); }});
  if (horns > 0) return spendHorn(wait);
  open(windows::NoMoney{.currency = store::Currency::horns, .missing = 1});
}

void Controls::spendHorn(const SpeedUp& wait) {
  const auto show = [this](Group& place, Vec at) {
    kit::Horn& horn = place.add<kit::Horn>(context);
    horn.place(at);
    horn.rise();
  };
  // Looks the building up again instead of taking the view from speedUp(), because the Boost
  // window may have been open in between.
  BuildingView* view = wait.process == SpeedUp::building ? site.find(wait.id) : nullptr;
  // Without a view the wait ends at once, and the horn appears at the place of the tap only if the
  // economy agreed.
  if (!view) {
    if (endWait(wait)) show(app().stage(), app().stage().toLocal(wait.at));
    return;
  }
  // Repeats the checks of speedUp(), since the horns or the building may have changed before the
  // player agreed.
  if (player.getSetting("horns") <= 0 || !view->canSpeedUp()) return;
  view->speedUp();
  show(site.land->above(), {view->x, view->y - 60});
  // The building's wait ends half a second later, so the horn is seen rising first. `wait` is
  // copied because the reference would be gone by then.
  after(500, [this, wait] { endWait(wait); });
}

bool Controls::endWait(const SpeedUp& wait) {
  // The economy returns false if it ended nothing. Then there is no hint, and spendHorn() shows no
  // horn for research or training.
  const bool isDone = wait.process == SpeedUp::building   ? site.economy.speedUpBuilding(wait.id)
                      : wait.process == SpeedUp::research ? site.economy.speedUpResearch(wait.id)
                                                          : site.economy.speedUpTrain(wait.id);
  if (!isDone) return false;
  // The text is made after the economy's call, so it tells how many horns are left now.
  const std::string words = core::fill(context.texts["you_have_boost"], "#", kit::hornsText(context));
  app().stage().add<kit::Hint>(context, words, kit::readingTime(words));
  return true;
}

}
