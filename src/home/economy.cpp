/*
 * Moves the home base forward in time and pays out what it has produced. On each tick, end times
 * saved in the player's rows and settings are compared with the player's clock, so whatever is due
 * is found even after a long absence. A step that can't be saved leaves its old rows in place, and
 * a later tick repeats it. Collecting and speeding up go through the wallet instead, with a
 * callback that empties or changes the source. Buildings use `time_end` for both upgrades and
 * gifts, so those methods must respect each other.
 */
#include "home/economy.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "core/constants.h"
#include "core/edition.h"
#include "engine/owner.h"
#include "home/factories.h"
#include "player/army.h"
#include "player/building_kind.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/prizes.h"
#include "player/quests.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace home {

Economy::Economy(player::Player& player, engine::Bus& bus) : player(player), bus(bus) {}

// Orders are continued before upgrades end, so units scheduled in this second still use the old
// level of their factory. Gifts come last because drawGifts() skips a building whose upgrade is
// still running.
void Economy::secondPassed() {
  const player::Time now = player.now();
  receiveTrains();
  continueOrders();
  finishUpgrades(now);
  drawGifts(now);
  const player::Time sinceOil = now - player.getSetting("last_barrel_fill");
  if (sinceOil > 60 || sinceOil < 0)
    minutePassed();  // after an absence, or when the device's clock was set back
}

void Economy::continueOrders() {
  const player::Time now = player.now();
  continueProduction(now);
  continueResearch(now);
}

// --- oil ---

void Economy::minutePassed() {
  // Leaving here keeps `last_barrel_fill`, so the elapsed time still counts in a later call.
  if (!player.correctClock()) return;
  const player::Time now = player.now();
  // Whole minutes only: 150 s give 2, and the other 30 s are dropped because `now` is saved below.
  // A gap below one minute or a negative one counts as 1.
  const std::int64_t minutes = std::max<std::int64_t>((now - player.getSetting("last_barrel_fill")) / 60, 1);

  // In each minute, a rig's oil flows into only one barrel: the one with the least oil. Full barrels get
  // none.
  std::vector<player::Barrel> changed;
  for (const player::Building& building : player.homeBase.buildings) {
    if (player::roleOf(building.dict_building_id) != player::BuildingRole::oilRig) continue;
    // These are copies. The saved rows keep their old values until the transaction, which the
    // comparison below relies on.
    std::vector<player::Barrel> open;
    for (const player::Barrel* barrel : player.homeBase.barrelsOf(building.id))
      if (barrel->value < barrel->capacity) open.push_back(*barrel);
    const double speed = player.dict.pump_price.level(building.level).oil_fill_speed;
    // With barrels of 3 and 5, a capacity of 10 and a speed of 2.5, the first minute raises 3 to 6
    // (5.5 rounded up), the second 5 to 8, the third 6 to 9. The loop ends early once all barrels
    // are full.
    for (std::int64_t left = minutes; left > 0 && !open.empty(); --left) {
      const auto barrel = std::ranges::min_element(open, {}, &player::Barrel::value);
      barrel->value = std::min(barrel->capacity, int(std::ceil(barrel->value + speed)));
      if (barrel->value < barrel->capacity) continue;
      changed.push_back(*barrel);
      // Must stay the last step of the pass, since erasing invalidates `barrel`.
      open.erase(barrel);
    }
    changed.insert(changed.end(), open.begin(), open.end());
  }
  std::erase_if(changed, [&](const player::Barrel& barrel) {
    return barrel.value == player.homeBase.barrels.find(barrel.id)->value;
  });

  // If saving fails, the next call adds this oil, too.
  std::ignore = player.transaction([&] {
    // Oil and date belong together: oil without the date would be pumped twice, the date without
    // the oil would lose it.
    return player.homeBase.barrels.updateAll(changed) && player.setSetting("last_barrel_fill", now);
  });
}

// All or nothing: with 500 coins waiting and room for 300, the default `agreedLoss` of 0 only
// sends TreasuryFull with `lost` = 200. A second call with 200 adds 300 coins and empties the
// barrels. A result of 0 can mean no coins, a refusal or a failed credit.
int Economy::collectOil(int buildingId, int agreedLoss) {
  const std::int64_t waiting = player.homeBase.barrelsOf(buildingId).total_value;
  if (waiting == 0) return 0;
  // A balance above the limit would make the room negative, so it counts as 0.
  const std::int64_t room =
      std::max<std::int64_t>(player.homeBase.treasuryLimit() - player.getSetting("balance"), 0);
  const std::int64_t coins = std::min(waiting, room);
  if (waiting - coins > agreedLoss) {
    bus.send(TreasuryFull{store::Currency::balance, int(waiting - coins), buildingId, coins > 0});
    return 0;
  }
  const bool done = player.wallet.credit({{store::Goods::balance, int(coins)}},
                                         [&] { return player.homeBase.emptyBarrels(buildingId); });
  return done ? int(coins) : 0;
}

// --- railway ---

const player::Building* Economy::station() const {
  return player.homeBase.buildings.find(&player::Building::dict_building_id, core::RAILWAY_STATION);
}

Economy::Cargo Economy::split(int total, int steelPerMille) {
  // The larger share, steel or soldiers, is rounded up.
  const double part = double(total) * (1000 - steelPerMille) / 1000;
  // For 25 in total, 300 per mille gives 17.5, so 18 soldiers and 7 steel; 700 gives 7.5, so 7
  // soldiers and 18 steel. Steel is the remainder, so the sum is always `total`.
  const int soldiers = int(steelPerMille <= 500 ? std::ceil(part) : std::floor(part));
  return {total - soldiers, soldiers};
}

// Rounds against split() so that the amount survives the way back. For 5 steel of 7, 714.3 becomes
// 714, and split() returns 5; 715 would return 6. For 2 of 7, 285.7 becomes 286, which returns 2;
// 285 would return 1.
int Economy::perMille(int total, int steel) {
  const double share = double(steel) * 1000 / std::max(total, 1);
  return int(steel > total / 2 ? std::floor(share) : std::ceil(share));
}

// `track` must be 1 or 2, because it becomes an index into TRACKS. Without a station the cargo is
// empty.
Economy::Cargo Economy::trainLoad(int track) const {
  const player::Building* at = station();
  if (!at) return {};
  return split(player.dict.railway.level(at->level).resource_total_count,
               int(player.getSetting(TRACKS[track - 1].percent)));
}

int Economy::trackCount() const { return player.getSetting("track_count") == 2 ? 2 : 1; }

bool Economy::hasTrain(int track) const {
  return player.getSetting(TRACKS[track - 1].arrival) <= player.now();
}

// The `arrived` setting makes sure that each train is announced once. It is saved before the event
// is sent, so a failed save only delays the event to a later tick. unloadTrains() resets it.
void Economy::receiveTrains() {
  if (!station()) return;
  for (int track = 1; track <= trackCount(); ++track)
    if (hasTrain(track) && !player.getSetting(TRACKS[track - 1].arrived) &&
        player.setSetting(TRACKS[track - 1].arrived, 1))
      bus.send(TrainArrived{track});
}

std::int64_t Economy::uncollected(store::Currency currency) const {
  std::int64_t sum = 0;
  if (currency == store::Currency::balance)
    // Barrels of demolished rigs are still saved, but don't count.
    for (const player::Building& building : player.homeBase.buildings)
      sum += player.homeBase.barrelsOf(building.id).total_value;
  for (int track = 1; track <= trackCount(); ++track) {
    if (!hasTrain(track)) continue;
    if (currency == store::Currency::steel) sum += trainLoad(track).steel;
    if (currency == store::Currency::soldiers) sum += trainLoad(track).soldiers;
  }
  return sum;
}

// Only steel has a limit here, soldiers are credited in full. Yet too much lost steel also keeps
// the soldiers on the trains.
bool Economy::unloadTrains(int agreedLoss) {
  const player::Building* at = station();
  if (!at) return false;
  const std::int64_t waiting = uncollected(store::Currency::steel);
  const std::int64_t room =
      std::max<std::int64_t>(player.homeBase.treasuryLimit() - player.getSetting("steel"), 0);
  const std::int64_t steel = std::min(waiting, room);
  if (waiting - steel > agreedLoss) {
    bus.send(TreasuryFull{store::Currency::steel, int(waiting - steel)});
    return false;
  }
  const store::GoodsList goods{{store::Goods::steel, int(steel)},
                               {store::Goods::soldiers, int(uncollected(store::Currency::soldiers))}};
  const player::Time next = player.now() + player.dict.railway.level(at->level).arrival_time;
  return player.wallet.credit(goods, [&] {
    for (int track = 1; track <= trackCount(); ++track) {
      // A train that is still on its way keeps its own arrival time.
      if (!hasTrain(track)) continue;
      player.setSetting(TRACKS[track - 1].arrival, next);
      player.setSetting(TRACKS[track - 1].arrived, 0);
    }
    return true;
  });
}

// The load of track 1 at this moment counts for all victories: 3 victories and a load of 40 steel
// give 120, whatever the share was when they were won.
std::optional<int> Economy::takeVictorySteel() {
  const int victories = int(player.getSetting("net_reward")), steel = victories * trainLoad().steel;
  const bool isGiven = player::givePrize(player, {store::Goods::steel, steel},
                                         [&] { return player.setSetting("net_reward", 0); });
  return isGiven ? std::optional(steel) : std::nullopt;
}

// --- units ---

void Economy::continueProduction(player::Time now) {
  std::vector<player::Unit> built, queued;
  for (player::Unit unit : player.army.units) {
    if (unit.status == player::Unit::queued) queued.push_back(unit);
    // A finished unit keeps its `building_id`, by which collectUnits() finds it later.
    if (unit.status != player::Unit::inProduction || unit.time_end > now) continue;
    unit.status = player::Unit::produced;
    built.push_back(unit);
  }
  // If this fails, it is tried again a second later.
  std::ignore = player.army.units.updateAll(std::move(built));

  // Each order goes to the factory that is free first.
  std::map<int, std::vector<FactorySlot>> factories;  // by kind
  std::vector<player::Unit> scheduled;
  for (player::Unit& unit : queued) {
    const store::dict::Unit& dictUnit = player.dict.units[unit.dict_unit_id];
    const int kind = dictUnit.id == 0 ? 0 : factoryKind(dictUnit, player.edition);
    if (kind == 0) continue;
    const auto [found, isNew] = factories.try_emplace(kind);
    // The factories are looked up once per kind. The units scheduled in this loop aren't saved
    // yet, so only `slot.start` knows about them.
    if (isNew) found->second = factoriesFor(player, kind);
    // Without a factory the unit stays queued, and each later call tries again.
    if (found->second.empty()) continue;
    // For factories free at 100 and 130 and three units of 50 s each, the first gets 100 to 150,
    // the other 130 to 180, and the first again 150 to 200. So a unit can be `inProduction`
    // although its `time_start` is still ahead.
    FactorySlot& slot = *std::ranges::min_element(found->second, {}, &FactorySlot::start);
    unit.status = player::Unit::inProduction;
    unit.building_id = slot.building;
    unit.time_start = slot.start;
    unit.time_end =
        slot.start + player::HomeBase::productionTime(dictUnit.build_time,
                                                      player.homeBase.buildings.find(slot.building)->level);
    slot.start = unit.time_end;
    scheduled.push_back(unit);
  }
  std::ignore = player.army.units.updateAll(scheduled);  // if this fails, it is tried again a second later
}

std::vector<player::Unit> Economy::collectUnits(int buildingId) {
  std::vector<player::Unit> ready;
  for (const player::Unit* unit : player.army.getBuildingUnits(buildingId, player::Unit::produced))
    ready.push_back(*unit);
  for (player::Unit& unit : ready) unit.status = player::Unit::ready;
  // If one unit can't be counted for the daily task, none is collected, and the empty result tells
  // the caller so.
  const bool isCollected = player.transaction([&] {
    return player.army.units.updateAll(ready) && std::ranges::all_of(ready, [&](const player::Unit& unit) {
             return player.quests.countForDailyTask(store::dict::LocalQuest::produceUnit, unit.dict_unit_id);
           });
  });
  return isCollected ? ready : std::vector<player::Unit>();
}

// --- research ---

bool Economy::finish(std::vector<player::Research> rows) {
  std::string news = player.getText("research_news");
  for (player::Research& row : rows) {
    row.status = player::Research::done;
    news += std::to_string(row.dict_research_id) + ' ';
  }
  return player.army.researches.updateAll(std::move(rows)) && player.setSetting("research_news", news);
}

void Economy::continueResearch(player::Time now) {
  std::vector<player::Research> done;
  for (const player::Research& row : player.army.researches)
    if (row.status == player::Research::running && row.time_end <= now) done.push_back(row);
  // If this fails, it is tried again a second later.
  if (!done.empty()) std::ignore = player.transaction([&] { return finish(std::move(done)); });

  std::map<int, std::optional<player::Research>> next;  // by laboratory; no value: the laboratory is busy
  // Works in any order of rows: a running research clears an entry made by a queued one, and
  // try_emplace() doesn't replace an existing entry. So the first queued row wins, and only in a
  // free laboratory.
  for (const player::Research& row : player.army.researches) {
    if (row.status == player::Research::running) next[row.building_id].reset();
    if (row.status == player::Research::queued) next.try_emplace(row.building_id, row);
  }
  for (auto& [laboratory, row] : next) {
    const player::Building* building = player.homeBase.buildings.find(laboratory);
    if (!row || !building) continue;
    row->status = player::Research::running;
    // Starts now, not when the previous research ended, so an absence doesn't shorten a queued
    // research.
    row->time_start = now;
    row->time_end = now + player::HomeBase::productionTime(player.dict.research[row->dict_research_id].time,
                                                           building->level);
    std::ignore = player.army.researches.update(*row);  // if this fails, it is tried again a second later
  }
}

// --- upgrades ---

void Economy::finishUpgrades(player::Time now) {
  std::vector<int> due;
  for (const player::Building& building : player.homeBase.buildings)
    if (building.isUpgrading() && building.time_end <= now) due.push_back(building.id);
  // Each building has its own transaction, so one failure doesn't hold up the others.
  for (int id : due)
    std::ignore = player.transaction([&] {  // if this fails, it is tried again a second later
      const bool isHigher =
          player.homeBase.buildings.update(id, [](player::Building& building) { building.finishUpgrade(); });
      // Runs for every kind of building, so resizeBarrels() must also return true for those
      // without barrels, or their upgrade would never end.
      if (!isHigher || !player.homeBase.resizeBarrels(id)) return false;
      const player::Building& building = *player.homeBase.buildings.find(id);
      player.quests.countLevel(building.dict_building_id, building.level);
      return true;
    });
}

constexpr store::Price HORN{1, store::Currency::horns};

// Only moves the end to one second ahead. The next finishUpgrades() that finds it due raises the
// level, resizes the barrels and counts the quest. With a second or less left, no horn is taken.
bool Economy::speedUpBuilding(int buildingId) {
  const player::Time soon = player.now() + 1;
  const player::Building* row = player.homeBase.buildings.find(buildingId);
  if (!row || !row->isUpgrading() || row->time_end <= soon) return false;
  return player.wallet.charge(HORN, [&] {
    return player.homeBase.buildings.update(buildingId,
                                            [&](player::Building& building) { building.time_end = soon; });
  });
}

bool Economy::speedUpTrain(int track) {
  if (track < 1 || track > 2) return false;
  const player::Time soon = player.now() + 1;
  if (player.getSetting(TRACKS[track - 1].arrival) <= soon) return false;
  return player.wallet.charge(HORN, [&] { return player.setSetting(TRACKS[track - 1].arrival, soon); });
}

// Finishes the research right here, without waiting for a tick. A queued one is accepted too and
// becomes done without ever running.
bool Economy::speedUpResearch(int researchId) {
  const player::Time soon = player.now() + 1;
  const player::Research* known = player.army.researches.find(researchId);
  if (!known || known->status == player::Research::done) return false;
  if (known->status == player::Research::running && known->time_end <= soon) return false;
  return player.wallet.charge(HORN, [&] { return finish({*known}); });
}

// --- gifts

void Economy::drawGifts(player::Time now) {
  std::vector<player::Building> changed;
  for (player::Building building : player.homeBase.buildings) {
    const player::Yield& yield = player::buildingKind(building.dict_building_id).yield;
    // An upgrade needs `time_end` for itself, so it interrupts the production.
    if (yield.interval == 0 || building.dict_resource_id != 0 || building.isUpgrading()) continue;
    // With an interval of 3600 and `now` at 10000, an end of 0 or 20000 becomes 13600.
    if (building.time_end == 0 || building.time_end > now + yield.interval) {  // new, or the date was ahead
      building.time_end = now + yield.interval;
    } else if (building.time_end <= now && player.dict.gadgets.size() > 0) {
      // A `dict_resource_id` other than 0 marks a waiting gift and stops further production, so
      // gifts that aren't gadgets get 1. The draw relies on gadget ids that count up from 1
      // without gaps.
      building.dict_resource_id =
          yield.kind == store::Goods::gadget ? player.random.whole(1, player.dict.gadgets.size()) : 1;
      building.resource_count = yield.number;
    } else {
      continue;
    }
    changed.push_back(building);
  }
  // If this fails, the next call tries again.
  std::ignore = player.homeBase.buildings.updateAll(changed);
}

bool Economy::takeGift(int buildingId) {
  const player::Building* building = player.homeBase.buildings.find(buildingId);
  if (!building || building->dict_resource_id == 0) return false;
  const player::Yield& yield = player::buildingKind(building->dict_building_id).yield;
  const store::Goods gift{yield.kind, building->resource_count, building->dict_resource_id};
  return player.wallet.credit({gift}, [&] {
    return player.homeBase.buildings.update(buildingId, [&](player::Building& row) {
      row.dict_resource_id = row.resource_count = 0;
      // During an upgrade `time_end` belongs to the upgrade and must stay.
      if (!row.isUpgrading()) row.time_end = player.now() + yield.interval;
    });
  });
}

}
