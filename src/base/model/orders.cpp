#include "base/model/orders.h"

#include <algorithm>

#include "core/constants.h"

namespace base {

using data::Currency, data::Data;

namespace {

constexpr int SOVIET_FACTORY = 36, GERMAN_FACTORY = 37;
constexpr int NEVER_OFFERED[] = {43, 41, 17, 132};
constexpr int EXTRA_ALLIES[] = {68, 126, 143, 162, 169, 172, 147, 154, 157};

template <class List>
bool has(const List& list, int id) {
  return std::ranges::find(list, id) != std::end(list);
}

int upgradesRunning(const Data& data) {
  return int(std::ranges::count(data.buildings, int(data::Building::upgrading), &data::Building::status));
}

int copies(const Data& data, int kind) {
  return int(std::ranges::count(data.buildings, kind, &data::Building::dict_building_id));
}

// The lowest level of a headquarters that grants this much; 0: none.
int hqLevelWith(const Data& data, int data::dict::Headquarters::*limit, int wanted) {
  for (const data::dict::Headquarters& level : data.dict.headquarters)
    if (level.*limit >= wanted) return level.id;
  return 0;
}

bool isResearched(const Data& data, int research) {
  return std::ranges::any_of(data.researches, [&](const data::Research& row) {
    return row.dict_research_id == research && row.status == data::Research::done;
  });
}

bool isAllied(const Data& data, int kind) {
  return data.edition.party == 3 ? kind == SOVIET_FACTORY || kind == GERMAN_FACTORY
                                 : kind == core::ALLIED_FACTORY;
}

}

// --- upgrades

Upgrade upgradeOf(const Data& data, const data::Building& building) {
  const int kind = building.dict_building_id, next = building.level + 1;
  const data::dict::Railway& row = data.dict.railway.level(next);
  Upgrade upgrade{{row.upgrade_price, Currency::balance}, row.upgrade_time};
  bool isLast = next > data.dict.railway.size();
  if (kind == data.edition.hqId) {
    const data::dict::Headquarters& hq = data.dict.headquarters.level(next);
    return {{hq.price, Currency::badges},
            hq.upgrade_time,
            next <= data.dict.headquarters.size() && building.status != data::Building::upgrading};
  }
  if (kind == core::OIL_RIG) {
    const data::dict::PumpPrice& rig = data.dict.pump_price.level(building.level);
    upgrade = {{rig.price, Currency::steel}, rig.time};
    isLast = false;
  } else if (kind == core::WAREHOUSE) {
    const data::dict::Storage& storage = data.dict.storage.level(building.level);
    // Never above the best factory; other upgrades don't matter.
    return {
        {storage.price, Currency::soldiers},
        storage.time,
        building.status != data::Building::upgrading && building.level < data.getWarehouseLimit().maxLevel};
  } else if (kind == data.edition.labId) {
    isLast = false;
  } else if (kind == SOVIET_FACTORY || kind == GERMAN_FACTORY) {
    upgrade.price = {next, Currency::badges};
  } else if (kind == core::BARRACKS) {
    upgrade.price.currency = Currency::soldiers;
  }
  const Data::HQLimits limits = data.calcHQLimits();
  upgrade.isAvailable = !isLast && building.status != data::Building::upgrading &&
                        upgradesRunning(data) < limits.buiding_at_the_same_time &&
                        building.level < limits.building_max_upgrade;
  return upgrade;
}

bool startUpgrade(Data& data, int id) {
  const data::Building* building = data.buildings.find(id);
  if (!building) return false;
  const Upgrade upgrade = upgradeOf(data, *building);
  if (!upgrade.isAvailable) return false;
  return data.transaction([&] {
    return data.pay(upgrade.price) && data.buildings.update(id, [&](data::Building& row) {
      row.status = data::Building::upgrading;
      row.time_start = data.now();
      row.time_end = row.time_start + upgrade.time;
    });
  });
}

// --- new buildings

std::vector<int> constructionMenu(const Data& data) {
  static const std::vector<int> ORDER[] = {
      {3, 5, 1, 2, 6, 14, 15, 28, 33, 32, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27},
      {3, 31, 29, 2, 6, 14, 28, 33, 32},
      {35, 38, 3, 34, 2, 6, 14, 33, 36, 37}};
  std::vector<int> kinds;
  for (int id : ORDER[data.edition.party - 1])
    if (const data::dict::Building* kind = data.dict.buildings.find(id);
        kind && (!kind->is_hidden || data.getPrebuilded(id).count > 0))
      kinds.push_back(id);
  return kinds;
}

Construction constructionOf(const Data& data, int id) {
  const data::dict::Building& kind = data.dict.buildings[id];
  const data::Prebuilded stock = data.getPrebuilded(id);
  Construction tile{.price = data.getBuildingPrice(id), .stock = stock.count, .parts = stock.parts};
  if (data.missing(tile.price) > 0) tile.state = Construction::notEnough;
  if (tile.price.amount == 0) tile.state = Construction::comingSoon;
  if (id > 1) {
    const Data::HQLimits limits = data.calcHQLimits();
    if (const int running = upgradesRunning(data); running >= limits.buiding_at_the_same_time) {
      tile.state = Construction::busy;
      tile.hqLevel = hqLevelWith(data, &data::dict::Headquarters::buiding_at_the_same_time, running + 1);
    }
    if (const int count = copies(data, id); count >= limits.building_copy_number) {
      tile.state = Construction::hqLevelNeeded;
      tile.hqLevel = hqLevelWith(data, &data::dict::Headquarters::building_copy_number, count + 1);
    }
  }
  if (data.getHQLevel().level < kind.headquarters_level) {
    tile.state = Construction::hqLevelNeeded;
    tile.hqLevel = kind.headquarters_level;
  }
  if (id == core::WAREHOUSE && copies(data, id) >= data.getWarehouseLimit().maxNumber)
    tile.state = Construction::warehouseLimit;
  if (stock.count > 0) tile.state = Construction::prebuilt;
  return tile;
}

// --- units

std::vector<FactoryUnit> factoryUnits(const Data& data, int kind) {
  const int own = data.edition.party;
  std::vector<FactoryUnit> found;
  for (const data::dict::Unit& unit : data.dict.units) {
    if (has(NEVER_OFFERED, unit.id)) continue;
    const int type = unit.type;
    int column = type % 10, level = unit.level;
    bool isMade = false;
    if (kind == data.edition.tankId)
      isMade = type >= 11 && type <= 13 && unit.country == own;
    else if (kind == core::BARRACKS)
      isMade = type >= 21 && type <= 29 && unit.country == own;
    else if (kind == core::ARTILLERY_FACTORY)
      isMade = type >= 31 && type <= 39 && unit.country == own;
    else if (kind == core::AIRFIELD)
      isMade = ((type >= 41 && type <= 49) || type == 4) && unit.country == own;
    else if (kind == core::VEHICLE_FACTORY)
      isMade = type >= 14 && type <= 16 && unit.country == own, column -= 3;
    else if (kind == SOVIET_FACTORY || kind == GERMAN_FACTORY)
      isMade = type >= 11 && type <= 13 && unit.country == (kind == SOVIET_FACTORY ? 1 : 2);
    else if (kind == core::ALLIED_FACTORY)
      isMade = ((type >= 11 && type <= 13) || has(EXTRA_ALLIES, unit.id)) && unit.country == 3;
    if (!isMade) continue;
    if (isAllied(data, kind)) level = std::max(unit.hq_level, 1);
    if (column > 3 && kind == core::ALLIED_FACTORY) column -= 3;
    found.push_back({unit.id, level, std::clamp(column, 1, 3)});
  }
  std::ranges::stable_sort(found, {}, [](const FactoryUnit& unit) { return unit.level * 10 + unit.column; });
  return found;
}

std::vector<int> missingResearch(const Data& data, const data::dict::Unit& unit) {
  std::vector<int> missing;
  for (int research : {unit.research_1, unit.research_2})
    if (research > 0 && !isResearched(data, research)) missing.push_back(research);
  return missing;
}

std::vector<const data::dict::Unit*> unlockedBy(const Data& data, int research) {
  // Where a unit needs two, the other one counts as soon as it has been begun.
  const auto isBegun = [&](int id) {
    return id == 0 || id == research || data.researches.find(&data::Research::dict_research_id, id);
  };
  std::vector<const data::dict::Unit*> units;
  for (const data::dict::Unit& unit : data.dict.units)
    if (unit.country == data.edition.party && (unit.research_1 == research || unit.research_2 == research) &&
        isBegun(unit.research_1) && isBegun(unit.research_2))
      units.push_back(&unit);
  return units;
}

bool isUnitLocked(const Data& data, const data::dict::Unit& unit, int kind) {
  return isAllied(data, kind) ? data.highestLevel(kind) < unit.hq_level
                              : !missingResearch(data, unit).empty();
}

data::Price priceOf(const data::dict::Unit& unit) {
  return {unit.build_price, unit.resource_type == 1 ? Currency::steel : Currency::soldiers};
}

data::Price salePriceOf(const data::dict::Unit& unit) {
  return {std::max(unit.build_price / 2, 1), priceOf(unit).currency};
}

bool orderUnits(Data& data, int id, int count) {
  const data::dict::Unit* unit = data.dict.units.find(id);
  if (!unit || count <= 0 || count >= data.getWarehouseLimit().free) return false;
  const data::Price price = priceOf(*unit);
  return data.transaction([&] {
    return data.pay({price.amount * count, price.currency}) &&
           data.addUnitsNumber(id, count, data::Unit::queued) != 0;
  });
}

int sellUnits(Data& data, int id, int count) {
  std::vector<int> sold;
  for (const data::Unit& unit : data.units)
    if (int(sold.size()) < count && unit.dict_unit_id == id && unit.status == data::Unit::ready)
      sold.push_back(unit.id);
  if (sold.empty()) return 0;
  const data::Price price = salePriceOf(data.dict.units[id]);
  const bool done = data.transaction([&] {
    const int sum = price.amount * int(sold.size());
    return data.units.removeAll(sold) &&
           (price.currency == Currency::steel ? data.addSettingValue("steel", sum)
                                              : data.addSettingValue("soldiers", sum));
  });
  return done ? int(sold.size()) : 0;
}

bool orderUnit(Data& data, int id, int building) {
  const data::dict::Unit* unit = data.dict.units.find(id);
  const data::Building* factory = data.buildings.find(building);
  if (!unit || !factory || isUnitLocked(data, *unit, factory->dict_building_id)) return false;
  if (data.getWarehouseLimit().free <= 0) return false;
  return data.transaction([&] {
    if (!data.pay(priceOf(*unit)) || !data.units.add({.dict_unit_id = id, .building_id = building}))
      return false;
    if (id == 9) return data.addSettingValue("peon_built", 1);
    if (id == 7) return data.addSettingValue("moto_built", 1);
    return id != 10 || data.addSettingValue("pushka_built", 1);
  });
}

// --- research

ResearchState researchOf(const Data& data, int id, int laboratory) {
  const data::dict::Research& research = data.dict.research[id];
  bool isBusy = false;
  for (const data::Research& row : data.researches) {
    const bool isWaiting = row.status != data::Research::done;
    if (row.dict_research_id == id)
      return {!isWaiting                              ? ResearchState::done
              : row.status == data::Research::running ? ResearchState::running
                                                      : ResearchState::queued};
    isBusy = isBusy || (isWaiting && row.building_id == laboratory);
  }
  const data::Building* building = data.buildings.find(laboratory);
  if (isBusy) return {ResearchState::busy};
  if (!building || building->level < research.level) return {ResearchState::levelNeeded};
  for (int needed : {research.research_2, research.research_1})
    if (needed > 0 && !isResearched(data, needed)) return {ResearchState::researchNeeded, needed};
  return {};
}

bool startResearch(Data& data, int id, int laboratory) {
  if (researchOf(data, id, laboratory).state != ResearchState::available) return false;
  return data.transaction([&] {
    return data.pay({data.dict.research[id].price, Currency::balance}) &&
           data.researches.add({.dict_research_id = id, .building_id = laboratory}) != 0;
  });
}

}
