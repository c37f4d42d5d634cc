/*
 * Turns changes of the player's data into what the base shows: pins, smoke, trains and amounts.
 * Changes arrive through the hear() handlers, while refresh() shows the present state again for
 * one building or all of them. Both lead to the show methods, which read current data and pass
 * pins to setPin(); it updates a pin that exists under the same key instead of adding another. A
 * tapped pin leaves the shared map and runs its callback, which collects the goods or plans
 * notices. If goods can't be collected, bringPinsBack() refreshes the base later.
 */
#include "base/scene/collector.h"

#include <cmath>
#include <set>
#include <sstream>

#include "core/constants.h"
#include "core/format.h"
#include "core/lessons.h"
#include "home/first_buildings.h"
#include "home/lessons.h"
#include "kit/message_box.h"
#include "kit/overlays.h"
#include "player/army.h"
#include "player/building_kind.h"
#include "player/home_base.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using store::Changed, store::Currency;

namespace {
// When a rig holds this many coins per level, its pumps stop moving, but it still produces coins.
constexpr int COINS_AT_REST = 20;
constexpr Ms HINT = 2500;
constexpr Ms PIN_COMES_BACK = 8000;  // until then, the player can tap the building to upgrade it

// Kinds other than these three share the gadget pin.
Pin::Kind pinOf(store::Goods::Kind goods) {
  using store::Goods;
  return goods == Goods::balance    ? Pin::money
         : goods == Goods::steel    ? Pin::metal
         : goods == Goods::soldiers ? Pin::sol
                                    : Pin::gadget;
}

// Research whose results the player hasn't collected at the laboratory yet. Several results may wait, because the
// player can start other research before.
std::vector<int> untold(const player::Player& player) {
  // The text holds ids with spaces between them, and their order is kept. Ids that the dictionary
  // lacks are left out, and reading ends at the first word that isn't a number.
  std::vector<int> known;
  std::istringstream news(player.getText("research_news"));
  for (int research; news >> research;)
    if (player.dict.research.find(research)) known.push_back(research);
  return known;
}
}

Collector::Collector(Site& site, Hud& hud, Traffic& traffic, NoticeScheduler& notices)
    : Owner(site.view.app()),
      site(site),
      hud(hud),
      traffic(traffic),
      notices(notices),
      context(site.context),
      player(site.player) {
  listen<store::SettingChanged>([this](const auto& changed) { hear(changed); });
  listen<Changed<player::Unit>>([this](const auto& changed) { hear(changed); });
  listen<home::TreasuryFull>([this](const auto& full) { hear(full); });
  listen<Changed<player::Barrel>>([this](const auto& changed) { hear(changed); });
  listen<Changed<player::Research>>([this](const auto& changed) { hear(changed); });
  listen<Changed<player::Building>>([this](const auto& changed) { hear(changed); });
  // A train that comes while the base is shown isn't standing yet. showTrains() passes true for
  // those that are already there.
  listen<home::TrainArrived>([this](const home::TrainArrived& train) { showTrain(train.track, false); });
}

void Collector::hear(const store::SettingChanged& changed) {
  if (changed.is("balance") || changed.is("steel") || changed.is("soldiers") || changed.is("badges"))
    hud.showAmounts();
  if (changed.is("track_count") && changed.value == 2 && site.tracks) site.tracks->unlock();
  const bool isTrain = changed.is("track1_arrived") || changed.is("track2_arrived");
  // One empty track isn't enough: as long as a train waits on the other one, trains and pins stay.
  if (isTrain && !player.getSetting("track1_arrived") && !player.getSetting("track2_arrived")) hideTrains();
}

void Collector::hear(const Changed<player::Unit>& changed) {
  // Collects ids from both the new and the old rows, because a factory that has just lost a unit
  // may appear in the old ones alone. The set refreshes each factory once, however many units
  // changed.
  std::set<int> factories;
  for (const player::Unit& unit : changed.rows) factories.insert(unit.building_id);
  for (const player::Unit& unit : changed.old) factories.insert(unit.building_id);
  for (int building : factories) {
    showUnits(building);
    showProduction(building);
  }
  if (changed.type == Changed<player::Unit>::updated) return;
  parkVehicles(site);
  hud.update();  // shows the new size of the army
}

void Collector::hear(const Changed<player::Barrel>& changed) {
  // Several barrels of one rig need one call, as showOil() reads the rig's total.
  std::set<int> rigs;
  for (const player::Barrel& barrel : changed.rows) rigs.insert(barrel.building_id);
  for (int rig : rigs)
    if (const player::Building* building = player.homeBase.buildings.find(rig)) showOil(*building);
}

void Collector::hear(const Changed<player::Research>& changed) {
  if (changed.type != Changed<player::Research>::updated) return;
  // In an update, rows and old run in parallel, so row i is compared with its own earlier state.
  // Only the step to done counts; other changes of finished research don't announce it again.
  for (std::size_t i = 0; i < changed.rows.size(); ++i)
    if (changed.rows[i].status == player::Research::done && changed.old[i].status != player::Research::done)
      finished(changed.rows[i]);
}

void Collector::hear(const Changed<player::Building>& changed) {
  // A different resource id means that a gift has come, gone or changed. showGift() then sets the
  // clock and, if there is a gift, the pin.
  if (changed.type != Changed<player::Building>::updated) return;
  for (std::size_t i = 0; i < changed.rows.size(); ++i)
    if (changed.rows[i].dict_resource_id != changed.old[i].dict_resource_id) showGift(changed.rows[i]);
}

void Collector::refresh() {
  for (BuildingView* view : site.buildings()) refresh(*view);
  parkVehicles(site);
}

// The methods called here check the kind of building themselves, so they can be called for any
// view. Only showTrains() has no such check, hence the condition.
void Collector::refresh(BuildingView& view) {
  showUnits(view.id);
  showProduction(view.id);
  showOil(view.row());
  showGift(view.row());
  showResearch(view);
  if (player::roleOf(view.kind) == player::BuildingRole::station) showTrains();
}

// --- pins

Pin* Collector::pin(int key) const {
  // Gives null for an unknown key, and also when the Ref's pin no longer exists.
  const auto found = pins.find(key);
  return found == pins.end() ? nullptr : found->second.get();
}

void Collector::removePin(int key) {
  if (Pin* gone = pin(key)) gone->hide();
  pins.erase(key);
}

// Moves a pin aside if it would cover the button that finishes an upgrade.
static Vec asideOf(const BuildingView& view, Vec at) {
  // With the building at x = 500 and the pin meant for 425, way is -75, which is closer than 132,
  // so the pin moves to 368. A pin exactly in the middle goes left.
  constexpr float ASIDE = 132;
  const float way = at.x - view.x;
  if (view.mode() != BuildingView::construction || std::abs(way) >= ASIDE) return at;
  return {view.x + (way > 0 ? ASIDE : -ASIDE), at.y};
}

// Shows a pin under this key, or updates the one that is there. An existing pin takes just the new
// place and value and keeps its first callback, so callbacks must read the current state when they
// run instead of relying on amounts from the time of the call.
Pin& Collector::setPin(int key, Pin::Style style, Vec at, std::function<void(int)> collected) {
  // Positive keys are ids of buildings; the negative cargo keys belong to the station.
  BuildingView* view = key > 0 ? site.find(key) : site.firstOf(core::RAILWAY_STATION);
  if (view) at = asideOf(*view, at);
  if (Pin* old = pin(key)) {
    old->place(at);
    if (old->value() != style.value) old->setValue(style.value);
    return *old;
  }
  // The pin reports to its building through this function. The Ref turns the report into nothing
  // if the view has gone in the meantime.
  style.setPin = [building = view ? Ref<BuildingView>(*view) : Ref<BuildingView>()](Pin* pin) {
    if (building) building->setPin(pin);
  };
  Pin& fresh = site.land->above().add<Pin>(context, std::move(style),
                                           [this, key, collected = std::move(collected)](int value) {
                                             // The key goes before the callback runs. If
                                             // collecting leads to setPin() with the same key, it
                                             // then adds a fresh pin instead of updating the one
                                             // just tapped.
                                             pins.erase(key);
                                             collected(value);
                                           });
  fresh.place(at);
  pins[key] = Ref<Pin>(fresh);
  return fresh;
}

void Collector::showTrains() {
  // Tracks count from 1, but the TRACKS array from 0.
  for (int track = 1; track <= site.economy.trackCount(); ++track)
    if (player.getSetting(home::TRACKS[track - 1].arrived)) showTrain(track, true);
}

// Not all the goods fit into the player's stores, so none were collected. If some of them fit, asks whether
// to take these and lose the rest.
void Collector::hear(const home::TreasuryFull& full) {
  hud.bar(full.currency).shake();
  const bool isOil = full.currency == Currency::balance;
  // The tapped pin has already left the map, although its goods are still there.
  bringPinsBack();
  if (!full.isWorthIt) {
    app().stage().add<kit::Hint>(context, context.texts["reached_limit_oil"], HINT);
    return;
  }
  // Agreeing repeats the collection with the loss that the question named, so the economy knows
  // how much the player accepts to lose.
  kit::showNotice(context, app(),
                  {.title = context.texts["warning"],
                   .text = core::fill(context.texts[isOil ? "oil_without_room" : "too_much_ore"], "##1",
                                      '@' + core::formatNumber(full.lost) + '@'),
                   .button = context.texts["yes"],
                   .pressed =
                       [self = Ref<Collector>(*this), isOil, rig = full.building, lost = full.lost] {
                         if (!self) return;  // the player has left the base
                         if (isOil)
                           self->site.economy.collectOil(rig, lost);
                         else
                           self->takeSteel(lost);
                       },
                   .other = context.texts["not_now"],
                   .closed =
                       [self = Ref<Collector>(*this)] {
                         if (self) self->bringPinsBack();
                       }});
}

void Collector::bringPinsBack() {
  // One task is shared, so a new call starts the wait again; closing the question gives the player
  // the full 8 seconds.
  comingBack.cancel();
  comingBack = after(PIN_COMES_BACK, [this] {
    // Suppose a window is open after 8 seconds and closed at 9: the next check comes at 16
    // seconds, and the pins return then.
    if (context.windows.isAnyOpen()) return bringPinsBack();  // the player may still read the question
    refresh();
  });
}

// --- oil

void Collector::showOil(const player::Building& rig) {
  const bool isRig = player::roleOf(rig.dict_building_id) == player::BuildingRole::oilRig;
  BuildingView* view = isRig ? site.find(rig.id) : nullptr;
  if (!view) return;
  const int coins = player.homeBase.barrelsOf(rig.id).total_value;
  // A rig of level 3 pumps up to 59 coins and rests from 60 on. This comes before the check for 0
  // coins, so that an emptied rig starts pumping again.
  view->work(coins < COINS_AT_REST * rig.level);
  if (coins == 0) return removePin(rig.id);
  setPin(rig.id, {.kind = Pin::money, .id = rig.id, .value = coins}, Vec{view->x - 75, view->y + 25},
         [this, id = rig.id](int) { site.economy.collectOil(id); });
}

// --- units

void Collector::showProduction(int building) {
  BuildingView* view = site.find(building);
  if (view && player::roleOf(view->kind) == player::BuildingRole::factory)
    view->work(!player.army.getBuildingUnits(building, player::Unit::inProduction).empty());
}

void Collector::showUnits(int building) {
  BuildingView* view = site.find(building);
  if (!view || player::roleOf(view->kind) != player::BuildingRole::factory) return;
  const auto ready = player.army.getBuildingUnits(building, player::Unit::produced);
  if (ready.empty()) return removePin(building);
  // Without an entrance there is no place for a pin, so nothing is shown.
  const std::optional<home::BaseCell> entrance = home::entranceOf(view->row(), view->dictRow());
  if (!entrance) return;
  // The first unit decides on the picture for all that are ready.
  const bool isInfantry = player.dict.units[ready.front()->dict_unit_id].family() == core::Family::infantry;
  setPin(building, {.kind = isInfantry ? Pin::sol : Pin::tech, .id = building, .value = int(ready.size())},
         centre(*entrance) + Vec{0, 15}, [this, building](int) { collectUnits(building); });
}

void Collector::collectUnits(int building) {
  // The units are collected while the arguments are evaluated, so the HUD is updated after that.
  traffic.output(site.economy.collectUnits(building), building);
  hud.update();
}

// --- research, gifts

void Collector::finished(const player::Research& research) {
  const BuildingView* view = site.find(research.building_id);
  if (!view) return;  // while the player drags the laboratory; its pin appears when the player puts it down
  showResearch(*view);
  // Other research ends with the pin; this one also leads to a lesson. If the first tank's lesson
  // can't follow now, the one about more land takes its turn.
  if (research.dict_research_id != core::LIGHT_TANKS_RESEARCH) return;
  if (home::canFollow(player, core::lesson::FIRST_TANK))
    home::teachIfDue(app().bus, player, core::lesson::FIRST_TANK, home::Due::inTurn);
  else
    home::teachIfDue(app().bus, player, core::lesson::MORE_LAND, home::Due::next);
}

void Collector::showResearch(const BuildingView& laboratory) {
  if (laboratory.kind != player.edition.labId) return;
  const std::vector<int> known = untold(player);
  if (known.empty()) return;
  // The number on the pin counts the waiting results, and info holds the last of them.
  setPin(laboratory.id,
         {.kind = Pin::research, .id = laboratory.id, .value = int(known.size()), .info = known.back()},
         Vec{laboratory.x - 25, laboratory.y - 40}, [this](int) {
           // Reads the list again, because more research may have finished since the pin appeared.
           // The setting is emptied before the notices are planned, so the same results aren't
           // announced by a later pin.
           const std::vector<int> news = untold(player);
           player.setSetting("research_news", "");
           for (const int done : news) notices.plan({.subject = Congratulation::researched, .id = done});
         });
}

void Collector::showGift(const player::Building& building) {
  const player::Yield& yield = player::buildingKind(building.dict_building_id).yield;
  // Buildings whose yield has no interval produce no gifts and stop here.
  BuildingView* view = yield.interval ? site.find(building.id) : nullptr;
  if (!view) return;
  // The clock runs only between gifts. A waiting gift or an upgrade passes 0, which removes it.
  const bool isWorking = !building.dict_resource_id && !building.isUpgrading();
  view->showClock(isWorking ? building.time_end - player.now() : 0);
  if (building.dict_resource_id == 0) return;
  setPin(building.id,
         {.kind = pinOf(yield.kind),
          .id = building.id,
          .value = building.resource_count,
          .info = building.dict_resource_id},
         Vec{view->x - 30, view->y - 35}, [this, id = building.id](int) {
           // The pin is gone by now, so a gift that couldn't be taken needs a new one.
           if (!site.economy.takeGift(id)) bringPinsBack();
         });
}

// --- trains

void Collector::showTrain(int track, bool isStanding) {
  const BuildingView* station = site.firstOf(core::RAILWAY_STATION);
  if (!station || !site.tracks) return;
  site.tracks->arrive(track, isStanding);
  // One pin shows the steel of all waiting trains, another one the soldiers. An upgrade of the station adds to
  // the cargo.
  const int steel = int(site.economy.uncollected(Currency::steel));
  const int soldiers = int(site.economy.uncollected(Currency::soldiers));
  // If the steel pin shows 300 and a second train raises the uncollected total to 500, setPin()
  // changes the number on the same pin.
  const Vec at{station->x, station->y};
  if (steel > 0)
    setPin(STEEL, {.kind = Pin::metal, .value = steel}, at + Vec{-65, 35}, [this](int) { takeSteel(); });
  if (soldiers > 0)
    setPin(SOLDIERS, {.kind = Pin::sol, .value = soldiers}, at + Vec{62, -25},
           [this](int) { unloadTrains(); });
}

// Both cargo pins end here, the one for steel by way of takeSteel(). agreedLoss is 0 for a tap,
// and the accepted amount after the question about lost goods.
bool Collector::unloadTrains(int agreedLoss) {
  const bool isUnloaded = site.economy.unloadTrains(agreedLoss);
  if (!isUnloaded) bringPinsBack();
  return isUnloaded;
}

void Collector::takeSteel(int agreedLoss) {
  // The lesson follows only if the unloading succeeded.
  if (unloadTrains(agreedLoss))
    after(50, [this] { home::teachIfDue(app().bus, player, core::lesson::TANK_FACTORY, home::Due::next); });
}

// Removes both pins, whichever was tapped. removePin() accepts a key that has no pin, so the
// tapped one needs no special case.
void Collector::hideTrains() {
  removePin(STEEL);
  removePin(SOLDIERS);
  if (site.tracks) site.tracks->leave();
}

}
