#include "player/home_base.h"

#include <algorithm>

#include "core/constants.h"
#include "core/edition.h"
#include "core/tuning.h"
#include "player/army.h"
#include "player/building_kind.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace player {

HomeBase::HomeBase(Player& player, store::Store& store)
    : PlayerModule(player), buildings(store), roads(store), barrels(store), prebuilded(store) {}

HomeBase::HQLimits HomeBase::calcHQLimits() const {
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
  limits.base_expansion = expansion + count - 1;
  return limits;
}

HomeBase::HQLimits HomeBase::limitsAt(int level, const Building& headquarters) const {
  const dict::Headquarters &next = dict.headquarters.level(level),
                           &own = dict.headquarters.level(headquarters.level),
                           &best = dict.headquarters.level(getHQLevel().level);
  const auto more = [&](int dict::Headquarters::* limit, const dict::Headquarters& before) {
    return std::max(next.*limit - before.*limit, 0);
  };
  using Row = dict::Headquarters;
  HQLimits limits = calcHQLimits();
  limits.building_copy_number += more(&Row::building_copy_number, own);
  limits.buiding_at_the_same_time += more(&Row::buiding_at_the_same_time, own);
  limits.building_max_upgrade += more(&Row::building_max_upgrade, best);
  limits.base_expansion += more(&Row::base_expansion, best);
  return limits;
}

int HomeBase::hqLevelWith(int HQLimits::* limit, int wanted) const {
  const Building* best = buildings.find(getHQLevel().building);
  const Building headquarters = best ? *best : Building{.level = 0};
  for (int level = headquarters.level + 1; level <= dict.headquarters.size(); ++level)
    if (limitsAt(level, headquarters).*limit >= wanted) return level;
  return 0;
}

HomeBase::HQLevel HomeBase::getHQLevel() const {
  HQLevel best;
  for (const Building& building : buildings)
    if (building.dict_building_id == edition.hqId && building.level > best.level)
      best = {building.level, building.id};
  return best;
}

int HomeBase::highestLevel(int dictBuildingId) const {
  int level = 0;
  for (const Building& building : buildings)
    if (building.dict_building_id == dictBuildingId) level = std::max(level, building.level);
  return level;
}

int HomeBase::count(int dictBuildingId) const {
  return int(std::ranges::count(buildings, dictBuildingId, &Building::dict_building_id));
}

int HomeBase::upgradesRunning() const {
  return int(std::ranges::count(buildings, int(Building::upgrading), &Building::status));
}

int HomeBase::getMoneyLimit() const {
  int limit = 0;
  for (const Building& building : buildings)
    if (roleOf(building.dict_building_id) == BuildingRole::oilRig)
      limit += tuning.pump_money_max + dict.pump_price.level(building.level).limit_up;
  return limit;
}

HomeBase::WarehouseLimit HomeBase::getWarehouseLimit() const {
  WarehouseLimit limit;
  constexpr int WITHOUT_WAREHOUSES = 50;
  limit.total = WITHOUT_WAREHOUSES + int(getSetting("extra_space"));
  for (const Building* warehouse : getAllWarehouses())
    limit.total += dict.storage.level(warehouse->level).capacity;
  limit.used = player.army.units.size();
  limit.free = getSetting("id") < core::WAREHOUSE_LIMIT_USERID ? 10'000 : limit.total - limit.used;
  for (int factory : {core::ARTILLERY_FACTORY, core::BARRACKS, core::AIRFIELD, edition.tankFactoryId})
    limit.maxLevel = std::max(limit.maxLevel, highestLevel(factory));
  limit.maxLevel = std::clamp(limit.maxLevel, 1, std::max(dict.storage.size(), 1));
  limit.maxNumber = std::min(1 + getHQLevel().level / 10, 4);
  return limit;
}

Price HomeBase::getBuildingPrice(int id) const {
  return {dict.buildings[id].price, buildingKind(id).currency};
}

Price HomeBase::priceOfNext(int id) const {
  Price price = getBuildingPrice(id);
  if (getPrebuilded(id).count > 0) price.amount = 0;
  return price;
}

std::string HomeBase::getBuildingPic(int buildingId) const {
  std::string pic;
  if (const Building* building = buildings.find(buildingId))
    for (const dict::BuildingLevelPic& row : dict.building_level_pic)
      if (row.building_id == building->dict_building_id && row.building_level <= building->level)
        pic = row.pic;
  return pic;
}

int HomeBase::getAvailableBaseExtensions() const {
  return std::max(calcHQLimits().base_expansion - (int(getSetting("base_location_size")) - 1), 0);
}

Price HomeBase::landPrice() const {
  return {tuning.baseExtendPrice(int(getSetting("base_location_size")) + 1), Currency::badges};
}

// Adds up the steps of all levels. A formula would round differently, and durations depend on the last
// digits.
HomeBase::LevelBonus HomeBase::levelBonus(int level) {
  const auto step = [](int reached) {
    return reached <= 1      ? 0
           : reached <= 6    ? 5
           : reached <= 10   ? 3
           : reached <= 20   ? 1
           : reached <= 120  ? 0.1
           : reached <= 1120 ? 0.01
                             : 0.001;
  };
  LevelBonus bonus;
  for (int i = 2; i <= level; ++i) bonus.percent += step(i);
  bonus.percentNext = step(level + 1);
  return bonus;
}

int HomeBase::productionTime(int seconds, int buildingLevel) {
  return std::max(int(seconds / (1 + levelBonus(buildingLevel).percent / 100)), 1);
}

Prebuilded HomeBase::getPrebuilded(int dictBuildingId) const {
  const Prebuilded* row = prebuilded.find(&Prebuilded::dict_building_id, dictBuildingId);
  return row ? *row : Prebuilded{};
}

bool HomeBase::addPrebuilded(int dictBuildingId, int count, int parts) {
  Prebuilded row = getPrebuilded(dictBuildingId);
  row.dict_building_id = dictBuildingId;
  row.parts += parts;
  row.count += count + row.parts / core::PREBUILDED_PIECES;
  row.parts %= core::PREBUILDED_PIECES;
  return prebuilded.addOrUpdate(row) != 0;
}

bool HomeBase::removePrebuilded(int dictBuildingId) {
  const Prebuilded row = getPrebuilded(dictBuildingId);
  return row.count > 0 && prebuilded.update(row.id, [](Prebuilded& changed) { --changed.count; });
}

const Road* HomeBase::getBuildingRoad(int buildingId) const {
  return roads.find(&Road::building_id, buildingId);
}

const Road* HomeBase::getRoadByCell(RoadCell cell) const {
  for (const Road& road : roads)
    if (std::find(road.cells.begin(), road.cells.end(), cell) != road.cells.end()) return &road;
  return nullptr;
}

HomeBase::BarrelList HomeBase::getBuildingBarrels(int buildingId) const {
  BarrelList found;
  for (const Barrel& barrel : barrels) {
    if (barrel.building_id != buildingId) continue;
    found.push_back(&barrel);
    found.total_value += barrel.value;
  }
  return found;
}

constexpr int MAX_BARRELS = 3;

static int capacityOf(const dict::PumpPrice& level, int barrel) {
  const int count = std::min(level.barrel_number, MAX_BARRELS);
  return level.oil_store_limit / count + (barrel == MAX_BARRELS ? level.oil_store_limit % count : 0);
}

bool HomeBase::createBarrels(int buildingId) {
  const Building* rig = buildings.find(buildingId);
  if (!rig) return false;
  if (roleOf(rig->dict_building_id) != BuildingRole::oilRig) return true;
  const dict::PumpPrice& level = dict.pump_price.level(rig->level);
  const int count = std::min(level.barrel_number, MAX_BARRELS);
  std::vector<Barrel> missing;
  for (int number = 1; number <= count; ++number) {
    const bool exists = std::ranges::any_of(barrels, [&](const Barrel& barrel) {
      return barrel.building_id == buildingId && barrel.barrel_number == number;
    });
    if (!exists) missing.push_back({0, buildingId, number, capacityOf(level, number), 0});
  }
  return missing.empty() || barrels.addAll(missing) != 0;
}

bool HomeBase::fitBarrels(int buildingId) {
  if (!createBarrels(buildingId)) return false;
  const dict::PumpPrice& level = dict.pump_price.level(buildings.find(buildingId)->level);
  const int count = std::min(level.barrel_number, MAX_BARRELS);
  std::vector<Barrel> changed;
  // An upgrade can bring more, but smaller barrels. Oil that no longer fits into a barrel goes to the next one.
  int over = 0;
  for (Barrel barrel : barrels) {
    if (barrel.building_id != buildingId || barrel.barrel_number > count) continue;
    barrel.capacity = capacityOf(level, barrel.barrel_number);
    const int oil = barrel.value + over;
    barrel.value = std::min(oil, barrel.capacity);
    over = oil - barrel.value;
    changed.push_back(barrel);
  }
  if (over > 0) changed.back().value += over;
  return barrels.updateAll(changed);
}

std::vector<const Building*> HomeBase::getAllWarehouses() const {
  std::vector<const Building*> found;
  for (const Building& building : buildings)
    if (roleOf(building.dict_building_id) == BuildingRole::warehouse) found.push_back(&building);
  return found;
}

bool HomeBase::emptyBarrels(int buildingId) {
  std::vector<Barrel> empty;
  for (const Barrel* barrel : getBuildingBarrels(buildingId)) empty.push_back(*barrel);
  for (Barrel& barrel : empty) barrel.value = 0;
  return barrels.updateAll(std::move(empty));
}

}
