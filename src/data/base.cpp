/*
 * Works out what the player's base allows, costs and holds by walking his building, unit, road and
 * barrel rows and looking their levels up in the dictionary. Nothing is cached here, so a limit
 * follows a changed row at the next call. The headquarters scans feed the number of base
 * extensions and of warehouses, and the highest factory level feeds the warehouse level. Adding an
 * unknown dictionary id is refused with 0.
 */
#include <algorithm>

#include "core/constants.h"
#include "data/data.h"

namespace data {

Data::HQLimits Data::calcHQLimits() const {
  HQLimits limits;
  int count = 0, expansion = 0;
  for (const Building& building : buildings) {
    if (building.dict_building_id != edition.hqId) continue;
    const dict::Headquarters& level = dict.headquarters.level(building.level);
    limits.building_copy_number += level.building_copy_number;
    limits.buiding_at_the_same_time += level.buiding_at_the_same_time;
    limits.building_max_upgrade = std::max(limits.building_max_upgrade, level.building_max_upgrade);
    expansion = std::max(expansion, level.base_expansion);
    ++count;
  }
  // Expansions of 3 and 5 in two headquarters give 5 + 2 - 1 = 6. Without a headquarters this is
  // -1, so callers must expect a negative value.
  limits.base_expansion = expansion + count - 1;
  return limits;
}

// The comparison is strict, so the first of several equal headquarters is kept. With none, level
// and row both stay 0.
Data::HQLevel Data::getHQLevel() const {
  HQLevel best;
  for (const Building& building : buildings)
    if (building.dict_building_id == edition.hqId && building.level > best.level)
      best = {building.level, building.id};
  return best;
}

int Data::highestLevel(int dictBuildingId) const {
  int level = 0;
  for (const Building& building : buildings)
    if (building.dict_building_id == dictBuildingId) level = std::max(level, building.level);
  return level;
}

int Data::getMoneyLimit() const {
  int limit = 0;
  for (const Building& building : buildings)
    if (building.dict_building_id == core::OIL_RIG)
      limit += tuning.pump_money_max + dict.pump_price.level(building.level).limit_up;
  return limit;
}

Data::WarehouseLimit Data::getWarehouseLimit() const {
  WarehouseLimit limit;
  limit.total = core::INIT_WAREHOUSE_CAPACITY + int(getSetting("extra_space"));
  for (const Building* warehouse : getAllWarehouses())
    limit.total += dict.storage.level(warehouse->level).capacity;
  limit.used = units.size();
  // Ids below the threshold get a fixed figure whatever they own. For the others this goes
  // negative once units outnumber the capacity.
  limit.free = getSetting("id") < core::WAREHOUSE_LIMIT_USERID ? 10'000 : limit.total - limit.used;
  for (int factory : {core::ARTILLERY_FACTORY, core::BARRACKS, core::AIRFIELD, edition.tankId})
    limit.maxLevel = std::max(limit.maxLevel, highestLevel(factory));
  // std::clamp needs a lower bound that doesn't exceed the upper one, so an empty storage table
  // counts as one level.
  limit.maxLevel = std::clamp(limit.maxLevel, 1, std::max(dict.storage.size(), 1));
  // Whole division: headquarters level 9 gives 1 warehouse, level 25 gives 3, and from level 30 on
  // it stays at 4.
  limit.maxNumber = std::min(1 + getHQLevel().level / 10, 4);
  return limit;
}

Price Data::getBuildingPrice(int id) const {
  const int price = dict.buildings[id].price;
  switch (id) {
    case 1:
    case 29:
    case 35:
    case 36:
    case 37:
      return {price, Currency::badges};
    case core::OIL_RIG:
    case core::ALLIED_FACTORY:
    case core::VEHICLE_FACTORY:
    case 38:
      return {price, Currency::steel};
    case core::WAREHOUSE:
      return {price, Currency::soldiers};
  }
  return {price, id >= 15 && id <= 27 ? Currency::badges : Currency::balance};  // monuments: medals
}

// The loop doesn't stop at a match, so the last fitting row wins: a building's rows must stand in
// rising order of level. An unknown building, or one with no fitting row, gives an empty string.
std::string Data::getBuildingPic(int buildingId) const {
  std::string pic;
  if (const Building* building = buildings.find(buildingId))
    for (const dict::BuildingLevelPic& row : dict.building_level_pic)
      if (row.building_id == building->dict_building_id && row.building_level <= building->level)
        pic = row.pic;
  return pic;
}

// The stored size counts from 1: size 3 means two extensions used, so an allowance of 5 leaves 3.
int Data::getAvailableBaseExtensions() const {
  return std::max(calcHQLimits().base_expansion - (int(getSetting("base_location_size")) - 1), 0);
}

// The bonus is a sum of steps, added level by level: durations depend on its last digits.
Data::LevelBonus Data::calcBuildingLevel(int level) {
  const auto step = [](int level) {
    return level <= 1      ? 0
           : level <= 6    ? 5
           : level <= 10   ? 3
           : level <= 20   ? 1
           : level <= 120  ? 0.1
           : level <= 1120 ? 0.01
                           : 0.001;
  };
  LevelBonus bonus;
  // Level 1 brings nothing, so the sum starts at 2. For level 8, levels 2 to 6 add 5 each and
  // levels 7 and 8 add 3 each, 31 in all.
  for (int i = 2; i <= level; ++i) bonus.percent += step(i);
  bonus.percentNext = level <= 1 ? 0 : step(level + 1);
  return bonus;
}

// The bonus raises speed, so the time is divided: 100 seconds at level 6, with 25 per cent, become
// 100 / 1.25 = 80. Fractions are dropped, but at least one second remains.
int Data::productionTime(int seconds, int buildingLevel) {
  return std::max(int(seconds / (1 + calcBuildingLevel(buildingLevel).percent / 100)), 1);
}

int Data::addBuilding(int dictBuildingId, bool isPremium) {
  if (!dict.buildings.find(dictBuildingId)) return 0;
  const bool isPlain = dictBuildingId == core::ALLIED_FACTORY && !isPremium;
  return buildings.add({.dict_building_id = dictBuildingId, .resource_count = isPlain});
}

Prebuilded Data::getPrebuilded(int dictBuildingId) const {
  const Prebuilded* row = prebuilded.find(&Prebuilded::dict_building_id, dictBuildingId);
  return row ? *row : Prebuilded{};
}

bool Data::addPrebuilded(int dictBuildingId, int count, int parts) {
  // A copy of the existing row keeps its id; a first one starts from zeros with id 0.
  Prebuilded row = getPrebuilded(dictBuildingId);
  row.dict_building_id = dictBuildingId;
  row.parts += parts;
  // Full sets of pieces become whole buildings before the remainder is kept. Were a set 10 pieces,
  // 7 stored and 5 new ones would add one building and leave 2.
  row.count += count + row.parts / core::PREBUILDED_PIECES;
  row.parts %= core::PREBUILDED_PIECES;
  return prebuilded.add(row) != 0;
}

bool Data::removePrebuilded(int dictBuildingId) {
  const Prebuilded row = getPrebuilded(dictBuildingId);
  // The count is tested first, so a missing row, which reads as zeros, never reaches the update.
  return row.count > 0 && prebuilded.update(row.id, [](Prebuilded& changed) { --changed.count; });
}

const Road* Data::getBuildingRoad(int buildingId) const { return roads.find(&Road::building_id, buildingId); }

// Where roads share a cell, the first in table order is returned; a cell without a road gives
// null.
const Road* Data::getRoadByCell(RoadCell cell) const {
  for (const Road& road : roads)
    if (std::find(road.cells.begin(), road.cells.end(), cell) != road.cells.end()) return &road;
  return nullptr;
}

Data::BarrelList Data::getBuildingBarrels(int buildingId) const {
  BarrelList found;
  for (const Barrel& barrel : barrels) {
    if (barrel.building_id != buildingId) continue;
    found.push_back(&barrel);
    found.total_value += barrel.value;
  }
  return found;
}

std::vector<const Building*> Data::getAllWarehouses() const {
  std::vector<const Building*> found;
  for (const Building& building : buildings)
    if (building.dict_building_id == core::WAREHOUSE) found.push_back(&building);
  return found;
}

bool Data::emptyBarrels(int buildingId) {
  std::vector<Barrel> empty;
  // The list points to const rows, so copies are changed and then handed over in a single update.
  for (const Barrel* barrel : getBuildingBarrels(buildingId)) empty.push_back(*barrel);
  for (Barrel& barrel : empty) barrel.value = 0;
  return barrels.updateAll(std::move(empty));
}

std::vector<const Unit*> Data::getAllUnits(int status) const {
  std::vector<const Unit*> found;
  for (const Unit& unit : units)
    if (unit.status == status) found.push_back(&unit);
  return found;
}

// `!status` asks whether a status was given, not whether it is 0: passing Unit::queued still
// filters.
std::vector<const Unit*> Data::getBuildingUnits(int buildingId, std::optional<int> status) const {
  std::vector<const Unit*> found;
  for (const Unit& unit : units)
    if (unit.building_id == buildingId && (!status || unit.status == *status)) found.push_back(&unit);
  return found;
}

int Data::addUnitsNumber(int dictUnitId, int number, int status) {
  // The number must be positive before the cast below, which would turn a negative one into a huge
  // size.
  if (!dict.units.find(dictUnitId) || number <= 0) return 0;
  return units.addAll(std::vector<Unit>(std::size_t(number), {.dict_unit_id = dictUnitId, .status = status}));
}

}
