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

HomeBase::Limits HomeBase::limitsWith(const Building& headquarters, int level) const {
  Limits limits;
  for (const Building& building : buildings) {
    if (building.dict_building_id != edition.hqId) continue;
    const dict::Headquarters& row =
        dict.headquarters.level(building.id == headquarters.id ? level : building.level);
    limits.copies += row.building_copy_number;
    limits.upgradesAtOnce += row.buiding_at_the_same_time;
    limits.buildingLevel = std::max(limits.buildingLevel, row.building_max_upgrade);
    limits.extensions = std::max(limits.extensions, row.base_expansion);
  }
  limits.extensions += count(edition.hqId) - 1;
  return limits;
}

int HomeBase::hqLevelFor(int Limits::* limit, int wanted) const {
  if (const Building* best = bestHeadquarters())
    for (int level = best->level + 1; level <= dict.headquarters.size(); ++level)
      if (limitsWith(*best, level).*limit >= wanted) return level;
  return 0;
}

const Building* HomeBase::bestHeadquarters() const {
  const Building* best = nullptr;
  for (const Building& building : buildings)
    if (building.dict_building_id == edition.hqId && (!best || building.level > best->level))
      best = &building;
  return best;
}

int HomeBase::hqLevel() const { return highestLevel(edition.hqId); }

int HomeBase::highestLevel(int kind) const {
  int level = 0;
  for (const Building& building : buildings)
    if (building.dict_building_id == kind) level = std::max(level, building.level);
  return level;
}

int HomeBase::count(int kind) const {
  return int(std::ranges::count(buildings, kind, &Building::dict_building_id));
}

int HomeBase::upgradesRunning() const {
  return int(std::ranges::count_if(buildings, &Building::isUpgrading));
}

int HomeBase::treasuryLimit() const {
  int limit = 0;
  for (const Building& building : buildings)
    if (roleOf(building.dict_building_id) == BuildingRole::oilRig)
      limit += tuning.pump_money_max + dict.pump_price.level(building.level).limit_up;
  return limit;
}

HomeBase::WarehouseSpace HomeBase::warehouseSpace() const {
  WarehouseSpace limit;
  constexpr int WITHOUT_WAREHOUSES = 50;
  limit.total = WITHOUT_WAREHOUSES + int(getSetting("extra_space"));
  for (const Building* warehouse : warehouses()) limit.total += dict.storage.level(warehouse->level).capacity;
  limit.used = player.army.units.size();
  limit.free = limit.total - limit.used;
  limit.factory = core::BARRACKS;
  for (int kind : {core::ARTILLERY_FACTORY, core::AIRFIELD, edition.tankFactoryId})
    if (highestLevel(kind) > highestLevel(limit.factory)) limit.factory = kind;
  limit.maxLevel = std::clamp(highestLevel(limit.factory), 1, std::max(dict.storage.size(), 1));
  limit.maxNumber = std::min(1 + hqLevel() / 10, 4);
  return limit;
}

Price HomeBase::priceOf(int kind) const { return {dict.buildings[kind].price, buildingKind(kind).currency}; }

Price HomeBase::priceOfNext(int kind) const {
  Price price = priceOf(kind);
  if (stockOf(kind).count > 0) price.amount = 0;
  return price;
}

std::string HomeBase::pictureOf(int buildingId) const {
  std::string pic;
  if (const Building* building = buildings.find(buildingId))
    for (const dict::BuildingLevelPic& row : dict.building_level_pic)
      if (row.building_id == building->dict_building_id && row.building_level <= building->level)
        pic = row.pic;
  return pic;
}

int HomeBase::extensionsLeft() const {
  return std::max(limits().extensions - (int(getSetting("base_location_size")) - 1), 0);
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

BuildingStock HomeBase::stockOf(int kind) const {
  const BuildingStock* row = prebuilded.find(&BuildingStock::dict_building_id, kind);
  return row ? *row : BuildingStock{};
}

bool HomeBase::addToStock(int kind, int count, int parts) {
  BuildingStock row = stockOf(kind);
  row.dict_building_id = kind;
  row.parts += parts;
  row.count += count + row.parts / core::PARTS_PER_BUILDING;
  row.parts %= core::PARTS_PER_BUILDING;
  return prebuilded.addOrUpdate(row) != 0;
}

bool HomeBase::takeFromStock(int kind) {
  const BuildingStock row = stockOf(kind);
  return row.count > 0 && prebuilded.update(row.id, [](BuildingStock& changed) { --changed.count; });
}

HomeBase::BarrelList HomeBase::barrelsOf(int buildingId) const {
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

bool HomeBase::resizeBarrels(int buildingId) {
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

std::vector<const Building*> HomeBase::warehouses() const {
  std::vector<const Building*> found;
  for (const Building& building : buildings)
    if (roleOf(building.dict_building_id) == BuildingRole::warehouse) found.push_back(&building);
  return found;
}

bool HomeBase::emptyBarrels(int buildingId) {
  std::vector<Barrel> empty;
  for (const Barrel* barrel : barrelsOf(buildingId)) empty.push_back(*barrel);
  for (Barrel& barrel : empty) barrel.value = 0;
  return barrels.updateAll(std::move(empty));
}

}
