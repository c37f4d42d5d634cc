/*
 * Moves the player's base forward in time: oil, trains, units, research, upgrades and gifts.
 * second() handles what is due by comparing stored times with the present, and minute() fills the
 * barrels, so what fell due while the game was closed is dealt with at the next call. The
 * remaining methods serve single acts, such as collecting, cancelling or speeding up. The state
 * lives in data::Data; changes are stored there first and then announced on the bus, so listeners
 * find the new state.
 */
#include "base/model/economy.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <unordered_map>

#include "core/constants.h"
#include "engine/owner.h"

namespace base {

namespace {

constexpr int OIL_RIG = 6, STATION = 7, MAX_BARRELS = 3;
// One day in seconds.
constexpr data::Time GIFT_DELAY = 86'400;

}

// Gives the kind of building that makes the unit, or 0 if there is none. The type divided by ten
// is the series: type 23 belongs to series 2, the barracks. In party 3 the unit's country decides
// first, then types 11 to 16 are shared between two kinds, so type 17 gets 0. In the other
// parties, country 3 goes to ALLIED whatever the type.
int factoryKind(const data::dict::Unit& unit, const core::Edition& edition) {
  constexpr int ARTILLERY = 2, BARRACKS = 3, SOVIET_TANKS = 5, AIRFIELD = 14, ALLIED = 28, GERMAN_TANKS = 31;
  constexpr int VEHICLES = 34, SOVIET_ALLIED = 36, GERMAN_ALLIED = 37, AMERICAN_TANKS = 38;
  const int series = unit.type / 10;
  const int common = series == 4 ? AIRFIELD : series == 3 ? ARTILLERY : series == 2 ? BARRACKS : 0;
  if (edition.party == 3) {
    if (unit.country == 2) return GERMAN_ALLIED;
    if (unit.country == 1) return SOVIET_ALLIED;
    if (unit.type >= 11 && unit.type <= 13) return AMERICAN_TANKS;
    if (unit.type >= 14 && unit.type <= 16) return VEHICLES;
    return common;
  }
  if (unit.country == 3) return ALLIED;
  if (series == 1) return unit.country == 2 ? GERMAN_TANKS : SOVIET_TANKS;
  return common;
}

Economy::Economy(data::Data& data, engine::Bus& bus) : data(data), bus(bus) {}

void Economy::second() {
  // One reading of the clock serves all steps. Production and research come before upgrades, so
  // work that starts in the very second when its building's upgrade ends is still timed by the old
  // level.
  const data::Time now = data.now();
  arrive(now);
  produce(now);
  research(now);
  upgrade(now);
  drawGifts(now);
}

// --- oil ---

void Economy::minute() {
  const data::Time now = data.now();
  // Whole minutes only: 150 seconds give 2 fillings, and the other 30 seconds are dropped when the
  // time of the last filling moves to now.
  std::int64_t minutes = (now - data.getSetting("last_barrel_fill")) / 60;
  // Without this, a clock set back by 30 seconds would round to 0 and then count as a minute.
  if (now < data.getSetting("last_barrel_fill")) minutes = -1;  // the clock was set back
  // A call that comes after 59 seconds counts as a full minute, or its oil would be lost. The -1
  // passes through, and nothing is filled.
  if (minutes == 0) minutes = 1;

  std::map<int, std::vector<data::Barrel>> rigs;  // by building
  for (const data::Barrel& barrel : data.barrels) rigs[barrel.building_id].push_back(barrel);
  std::vector<std::vector<data::Barrel>*> filled;
  std::vector<double> speeds;
  for (const data::Building& building : data.buildings) {
    const auto rig = rigs.find(building.id);
    if (building.dict_building_id != OIL_RIG || rig == rigs.end()) continue;
    // speeds[i] belongs to filled[i]. The pointers stay good because nothing is added to `rigs`
    // after this.
    filled.push_back(&rig->second);
    speeds.push_back(data.dict.pump_price.level(building.level).oil_fill_speed);
  }

  // One barrel of each rig a minute, always the emptiest. A rig that was full ends the catching up for all.
  for (bool full = false; minutes > 0 && !full && !filled.empty(); --minutes) {
    for (std::size_t i = 0; i < filled.size(); ++i) {
      data::Barrel& barrel = *std::ranges::min_element(*filled[i], {}, &data::Barrel::value);
      // If even the emptiest barrel is full, so is the whole rig.
      if (barrel.value >= barrel.capacity) full = true;
      // Rounded up each minute, so even a speed of 0.4 adds 1. A barrel with 10 and a speed of 2.5
      // comes to 13, or to 12 if that is its capacity.
      barrel.value = std::min(barrel.capacity, int(std::ceil(barrel.value + speeds[i])));
    }
  }

  // The barrels above are copies; only those whose value differs from the stored one are written,
  // together with the time up to which they were filled.
  data.transaction([&] {
    std::vector<data::Barrel> changed;
    for (const auto* rig : filled)
      for (const data::Barrel& barrel : *rig)
        if (const data::Barrel* old = data.barrels.find(barrel.id); old && old->value != barrel.value)
          changed.push_back(barrel);
    if (!changed.empty()) data.barrels.updateAll(changed);
    return data.setSetting("last_barrel_fill", now);
  });
}

// Adds the barrels that the rig's level calls for and leaves existing ones alone, so it can be
// called repeatedly. The barrels share the limit equally and the third takes the remainder: 100
// becomes 33, 33 and 34.
void Economy::createBarrels(int buildingId) {
  const data::Building* rig = data.buildings.find(buildingId);
  if (!rig) return;
  const data::dict::PumpPrice& level = data.dict.pump_price.level(rig->level);
  const int count = std::min(level.barrel_number, MAX_BARRELS);
  for (int number = 1; number <= count; ++number) {
    const bool exists = std::ranges::any_of(data.barrels, [&](const data::Barrel& barrel) {
      return barrel.building_id == buildingId && barrel.barrel_number == number;
    });
    const int rest = number == MAX_BARRELS ? level.oil_store_limit % count : 0;
    if (!exists) data.barrels.add({0, buildingId, number, level.oil_store_limit / count + rest, 0});
  }
}

// Adds missing barrels, then gives the existing ones the capacity of the rig's present level, in
// the same shares as createBarrels(). Their oil stays. The rig must exist, and its new level must
// be stored before the call.
void Economy::fitBarrels(int buildingId) {
  createBarrels(buildingId);
  const data::dict::PumpPrice& level = data.dict.pump_price.level(data.buildings.find(buildingId)->level);
  const int count = std::min(level.barrel_number, MAX_BARRELS);
  std::vector<data::Barrel> changed;
  for (data::Barrel barrel : data.barrels) {
    if (barrel.building_id != buildingId || barrel.barrel_number > count) continue;
    barrel.capacity = level.oil_store_limit / count +
                      (barrel.barrel_number == MAX_BARRELS ? level.oil_store_limit % count : 0);
    changed.push_back(barrel);
  }
  if (!changed.empty()) data.barrels.updateAll(changed);
}

int Economy::collectOil(int buildingId) {
  std::int64_t coins = data.getBuildingBarrels(buildingId).total_value;
  if (coins == 0) return 0;
  // A balance above the limit would make the room negative, and collecting would then take coins
  // away.
  const std::int64_t room = std::max<std::int64_t>(data.getMoneyLimit() - data.getSetting("balance"), 0);
  coins = std::min(coins, room);  // what finds no room is lost
  // Without room the barrels are emptied all the same, and the answer is 0. With 300 in the
  // barrels and room for 200, it is 200.
  const bool done = data.transaction(
      [&] { return data.emptyBarrels(buildingId) && (coins == 0 || data.addSettingValue("balance", coins)); });
  return done ? int(coins) : 0;
}

// --- railway ---

const data::Building* Economy::station() const {
  // Of several stations the last one counts; without one the result is null.
  const data::Building* last = nullptr;
  for (const data::Building& building : data.buildings)
    if (building.dict_building_id == STATION) last = &building;
  return last;
}

// Divides a load by the share of steel in thousandths. Of 101 at 300, soldiers get 70.7 rounded up
// to 71, and steel 30; at 700 they get 30.3 rounded down to 30, and steel 71. Steel is what
// remains, so the sum is always the total.
Economy::Cargo Economy::split(int total, int steelPerMille) {
  const double part = double(total) * (1000 - steelPerMille) / 1000;  // the larger share takes the rest
  const int soldiers = int(steelPerMille <= 500 ? std::ceil(part) : std::floor(part));
  return {total - soldiers, soldiers};
}

Economy::Cargo Economy::calcTrainLoad(int track) const {
  const data::Building* at = station();
  if (!at) return {};
  // In spite of their names, these settings are used as thousandths. Any track but 2 is treated as
  // track 1.
  const auto percent = track == 2 ? data.getSetting("track2_percent") : data.getSetting("track1_percent");
  return split(data.dict.railway.level(at->level).resource_total_count, int(percent));
}

// The number is decided at the first call and then kept: 2 if there is more than one headquarters,
// else 1. The clamp keeps the loops within TRACKS whatever number was saved.
int Economy::trackCount() {
  if (data.getSetting("track_count") == 0) {
    const auto headquarters =
        std::ranges::count(data.buildings, data.edition.hqId, &data::Building::dict_building_id);
    data.setSetting("track_count", headquarters > 1 ? 2 : 1);
  }
  return int(std::clamp<std::int64_t>(data.getSetting("track_count"), 1, 2));
}

namespace {
struct Track { data::NumberKey arrival, arrived, steel, soldiers; };
// Track 1 has index 0 here, while events and calcTrainLoad() count from 1.
const Track TRACKS[] = {{"track1_arrival", "track1_arrived", "track1_steel", "track1_soldiers"},
                        {"track2_arrival", "track2_arrived", "track2_steel", "track2_soldiers"}};
}

void Economy::arrive(data::Time now) {
  if (!station()) return;
  const int count = trackCount();
  for (int i = 0; i < count; ++i) {
    const Track& track = TRACKS[i];
    // The arrived flag makes sure that a waiting train is announced once and not every second.
    // unloadTrains() clears it.
    if (data.getSetting(track.arrival) > now || data.getSetting(track.arrived) != 0) continue;
    const Cargo cargo = calcTrainLoad(i + 1);
    data.transaction([&] {
      data.setSetting(track.arrived, 1);
      data.setSetting(track.steel, cargo.steel);
      return data.setSetting(track.soldiers, cargo.soldiers);
    });
    bus.send(TrainArrived{i + 1, cargo.steel, cargo.soldiers});
  }
}

void Economy::unloadTrains() {
  const data::Time now = data.now();
  const data::Building* at = station();
  const int count = trackCount();
  data.transaction([&] {
    for (int i = 0; i < count; ++i) {
      const Track& track = TRACKS[i];
      if (data.getSetting(track.arrival) > now) continue;
      if (at) {
        // Calculated anew, so a higher station level or another split since the arrival already
        // counts.
        const Cargo cargo = calcTrainLoad(i + 1);
        const std::int64_t steel = data.getSetting("steel"), limit = data.getMoneyLimit();
        // Steel is filled up to the limit: 950 and a cargo of 80 make 1000 if that is the limit.
        // Steel already above it isn't cut.
        if (steel < limit) data.setSetting("steel", std::min(steel + cargo.steel, limit));
        data.addSettingValue("soldiers", cargo.soldiers);
        // The next journey begins when the train is unloaded, not when it arrived.
        data.setSetting(track.arrival, now + data.dict.railway.level(at->level).arrival_time);
        data.setSetting(track.steel, 0);
        data.setSetting(track.soldiers, 0);
      }
      data.setSetting(track.arrived, 0);
    }
    return true;
  });
  bus.send(TrainsChanged{});
}

// --- units ---

Economy::Slot Economy::findFutureFactory(int dictBuildingId) const {
  // Finds the building of this kind that is free first, and from when. A building is free after
  // the last end among its units, or now if it has none. With one building busy until 160 and
  // another until 130, the second is chosen. Without any building of the kind, the slot's building
  // is 0.
  const data::Time now = data.now();
  std::unordered_map<int, data::Time> ends;
  for (const data::Unit& unit : data.units)
    if (unit.status == data::Unit::inProduction)
      ends[unit.building_id] = std::max(ends[unit.building_id], unit.time_end);
  Slot best;
  for (const data::Building& building : data.buildings) {
    if (building.dict_building_id != dictBuildingId) continue;
    const auto end = ends.find(building.id);
    const data::Time free = end == ends.end() ? now : std::max(now, end->second);
    if (best.building == 0 || free < best.start) best = {building.id, free};
  }
  return best;
}

void Economy::produce(data::Time now) {
  std::vector<data::Unit> built, queued;
  for (const data::Unit& unit : data.units) {
    if (unit.status == data::Unit::inProduction && unit.time_end <= now) built.push_back(unit);
    if (unit.status == data::Unit::queued) queued.push_back(unit);
  }
  if (!built.empty()) {
    for (data::Unit& unit : built) unit.status = data::Unit::produced;
    // Announced only once the new status is stored.
    if (data.units.updateAll(built))
      for (const data::Unit& unit : built) bus.send(UnitBuilt{unit.id, unit.building_id});
  }

  // Laid back to back in the order in which they were ordered;
  // each one fills the queue that the next one sees.
  std::map<int, std::vector<Slot>> factories;  // by kind: when each building is free
  std::vector<data::Unit> scheduled;
  for (data::Unit& unit : queued) {
    const data::dict::Unit& meta = data.dict.units[unit.dict_unit_id];
    const int kind = meta.id == 0 ? 0 : factoryKind(meta, data.edition);
    // Units without a dictionary entry or a fitting factory stay queued, as do those whose factory
    // isn't built yet.
    if (kind == 0) continue;
    auto [found, isNew] = factories.try_emplace(kind);
    // The buildings of a kind are gathered once in a call. Afterwards only slot.start moves on,
    // since the units placed here aren't stored until the end.
    if (isNew) {
      std::unordered_map<int, data::Time> ends;
      for (const data::Unit& other : data.units)
        if (other.status == data::Unit::inProduction)
          ends[other.building_id] = std::max(ends[other.building_id], other.time_end);
      for (const data::Building& building : data.buildings)
        if (building.dict_building_id == kind)
          found->second.push_back({building.id, std::max(now, ends[building.id])});
    }
    if (found->second.empty()) continue;
    Slot& slot = *std::ranges::min_element(found->second, {}, &Slot::start);
    // This status also covers units that wait behind another one: their time_start lies in the
    // future.
    unit.status = data::Unit::inProduction;
    unit.building_id = slot.building;
    unit.time_start = slot.start;
    unit.time_end =
        slot.start + data::Data::productionTime(meta.build_time, data.buildings.find(slot.building)->level);
    // With one free factory at 1000 and two units of 60 seconds, the first runs from 1000 to 1060
    // and the second from 1060 to 1120.
    slot.start = unit.time_end;
    scheduled.push_back(unit);
  }
  if (!scheduled.empty()) data.units.updateAll(scheduled);
}

bool Economy::cancelUnitConstruction(int dictUnitId) {
  const data::Time now = data.now();
  // The last match in the table is cancelled. Units whose time is up no longer count, even if
  // produce() hasn't marked them yet.
  int last = 0;
  for (const data::Unit& unit : data.units)
    if (unit.status == data::Unit::inProduction && unit.time_end > now && unit.dict_unit_id == dictUnitId)
      last = unit.id;
  if (last == 0) return false;
  const data::dict::Unit& meta = data.dict.units[dictUnitId];
  const bool done = data.transaction([&] {
    data.units.remove(last);
    // The full price goes back: type 1 in steel, any other in soldiers.
    if (meta.resource_type == 1) data.addSettingValue("steel", meta.build_price);
    else data.addSettingValue("soldiers", meta.build_price);
    return true;
  });
  if (done) bus.send(UnitCancelled{last});
  return done;
}

std::vector<data::Unit> Economy::collectUnits(int buildingId) {
  std::vector<data::Unit> ready;
  for (const data::Unit* unit : data.getBuildingUnits(buildingId, data::Unit::produced))
    ready.push_back(*unit);
  for (data::Unit& unit : ready) unit.status = data::Unit::ready;
  // An empty list also means that storing failed; then the units aren't counted as produced
  // either.
  if (ready.empty() || !data.units.updateAll(ready)) return {};
  for (const data::Unit& unit : ready) data.countProduced(unit.dict_unit_id);
  return ready;
}

// --- research ---

void Economy::research(data::Time now) {
  std::vector<data::Research> done;
  for (const data::Research& row : data.researches)
    if (row.status == data::Research::running && row.time_end <= now) done.push_back(row);
  if (!done.empty()) {
    for (data::Research& row : done) row.status = data::Research::done;
    if (data.researches.updateAll(done)) {
      for (const data::Research& row : done) {
        bus.send(ResearchDone{row.dict_research_id, row.building_id});
        bus.send(ResearchChanged{row.dict_research_id});
      }
    }
  }

  std::map<int, std::optional<data::Research>> next;  // by laboratory; empty: it is busy
  for (const data::Research& row : data.researches) {
    // A running row clears the laboratory's entry even if a queued one was found earlier, and
    // try_emplace() leaves an existing entry as it is, cleared or not. So a busy laboratory starts
    // nothing, and a free one takes its first queued row.
    if (row.status == data::Research::running) next[row.building_id].reset();
    if (row.status == data::Research::queued) next.try_emplace(row.building_id, row);
  }
  for (auto& [laboratory, row] : next) {
    const data::Building* building = data.buildings.find(laboratory);
    if (!row || !building) continue;
    row->status = data::Research::running;
    // Starts from now, not from the end of the previous research, so a queue advances by one row
    // per laboratory in each call. Units, in contrast, are planned ahead in produce().
    row->time_start = now;
    row->time_end =
        now + data::Data::productionTime(data.dict.research[row->dict_research_id].time, building->level);
    if (data.researches.update(*row)) bus.send(ResearchChanged{row->dict_research_id});
  }
}

// --- upgrades ---

void Economy::upgrade(data::Time now) {
  // The ids are gathered first because the loop below changes the table.
  std::vector<int> due;
  for (const data::Building& building : data.buildings)
    if (building.status == data::Building::upgrading && building.time_end <= now) due.push_back(building.id);
  for (int id : due) {
    const bool done = data.transaction([&] {
      data.buildings.update(id, [](data::Building& building) {
        building.status = data::Building::upgraded;
        ++building.level;
        building.time_start = building.time_end = 0;
      });
      // Comes after the level has gone up, since fitBarrels() reads it from the table.
      if (data.buildings.find(id)->dict_building_id == OIL_RIG) fitBarrels(id);
      return true;
    });
    if (!done) continue;
    const data::Building building = *data.buildings.find(id);
    // Kind of building and type of the global mission that follows its level. 14 and 2 are
    // AIRFIELD and ARTILLERY in factoryKind().
    const std::pair<int, int> counted[] = {{data.edition.hqId, 4}, {14, 5}, {data.edition.labId, 13},
                                           {data.edition.tankId, 14}, {2, 15}, {33, 16}};
    for (const auto& [kind, type] : counted)
      if (kind == building.dict_building_id) data.updateGlobalMission(type, building.level);
    bus.send(BuildingUpgraded{id});
  }
}

void Economy::speedUpBuilding(int buildingId) {
  // Only the end is moved. upgrade() finishes the work in a later second, with its missions and
  // events.
  const data::Time soon = data.now() + 1;
  data.buildings.update(buildingId, [&](data::Building& building) { building.time_end = soon; });
}

void Economy::speedUpTrain(int track) {
  // Other numbers would reach outside TRACKS.
  if (track < 1 || track > 2) return;
  data.setSetting(TRACKS[track - 1].arrival, data.now() + 1);
  bus.send(TrainsChanged{});
}

// Finishes the research at once and so sends the events itself that research() would send. If
// there is no such row, nothing is sent. The laboratory's next research starts at the following
// second().
void Economy::speedUpResearch(int researchId) {
  if (!data.researches.update(researchId, [](data::Research& row) { row.status = data::Research::done; }))
    return;
  const data::Research row = *data.researches.find(researchId);
  bus.send(ResearchDone{row.dict_research_id, row.building_id});
  bus.send(ResearchChanged{row.dict_research_id});
}

// --- gifts

void Economy::drawGifts(data::Time now) {
  std::vector<data::Building> changed;
  for (data::Building building : data.buildings) {
    if (building.dict_building_id != core::GIFT_BUILDING || building.dict_resource_id != 0) continue;
    // A gift building without an end time begins its day of waiting. When the day is over it gets
    // a gadget, and then it rests until takeGift() empties it.
    if (building.time_end == 0) {
      building.time_end = now + GIFT_DELAY;
    } else if (building.time_end <= now && data.dict.gadgets.size() > 0) {
      // The drawn number serves as the gadget's id, so the ids must run from 1 without gaps.
      building.dict_resource_id = data.random.whole(1, data.dict.gadgets.size());
      building.resource_count = 1;
    } else {
      // Buildings that only wait aren't written every second.
      continue;
    }
    changed.push_back(building);
  }
  if (!changed.empty()) data.buildings.updateAll(changed);
}

void Economy::takeGift(int buildingId) {
  const data::Building* building = data.buildings.find(buildingId);
  if (!building || building->dict_resource_id == 0) return;
  // Read before the update below clears the row. A second call finds no gift and gives nothing.
  const int gadget = building->dict_resource_id, count = building->resource_count;
  data.transaction([&] {
    return data.addGadgets(gadget, count) && data.buildings.update(buildingId, [&](data::Building& row) {
      row.dict_resource_id = row.resource_count = 0;
      row.time_end = data.now() + GIFT_DELAY;
    });
  });
}

// Finds a new place for what a removed building held. Call it when the building has already left
// data.buildings, or findFutureFactory() could choose it again.
void Economy::buildingRemoved(int buildingId) {
  std::vector<data::Unit> units;
  std::vector<int> homeless;
  int steel = 0, soldiers = 0;
  for (data::Unit unit : data.units) {
    if (unit.building_id != buildingId) continue;
    if (unit.status == data::Unit::produced) {
      // Finished units need no factory, so they are handed over as if collected.
      unit.status = data::Unit::ready;
      units.push_back(unit);
    } else if (unit.status == data::Unit::inProduction || unit.status == data::Unit::queued) {
      const data::dict::Unit& meta = data.dict.units[unit.dict_unit_id];
      const Slot slot = findFutureFactory(factoryKind(meta, data.edition));
      if (slot.building != 0) {
        unit.building_id = slot.building;
        units.push_back(unit);
      } else {  // nobody could finish it
        // Removed below, with the prices summed up by resource and paid back.
        homeless.push_back(unit.id);
        (meta.resource_type == 1 ? steel : soldiers) += meta.build_price;
      }
    }
  }
  int laboratory = 0;
  for (const data::Building& building : data.buildings)
    if (building.dict_building_id == data.edition.labId && building.id != buildingId) laboratory = building.id;
  std::vector<data::Research> researches;
  for (data::Research row : data.researches) {
    // Without another laboratory the rows keep their old building, and research() starts none of
    // the queued ones.
    if (row.status == data::Research::done || row.building_id != buildingId || laboratory == 0) continue;
    row.building_id = laboratory;
    researches.push_back(row);
  }
  // Written together, so that no unit disappears without its price being returned.
  data.transaction([&] {
    if (!units.empty()) data.units.updateAll(units);
    if (!homeless.empty()) data.units.removeAll(homeless);
    if (steel) data.addSettingValue("steel", steel);
    if (soldiers) data.addSettingValue("soldiers", soldiers);
    if (!researches.empty()) data.researches.updateAll(researches);
    return true;
  });
}

}
