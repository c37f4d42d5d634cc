/*
 * Works out what a player can build, upgrade, order, sell or research at the moment and at what
 * price, and carries out these deals. The state functions read the dictionary, the home base and
 * the army, and report the first obstacle they meet. The functions that change the player mostly
 * hand their row changes as a lambda to the wallet's charge() or credit(), whose result covers
 * both the money and the rows. Units and researches refer to buildings by id, so removing a
 * building also means dealing with the rows that name it.
 */
#include "home/deals.h"

#include <algorithm>

#include "core/constants.h"
#include "core/edition.h"
#include "core/lessons.h"
#include "home/factories.h"
#include "home/first_buildings.h"
#include "player/army.h"
#include "player/building_kind.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace home {

using store::Currency, player::Player;
using Limits = player::HomeBase::Limits;

// --- upgrades

// The price and the time of the next level. The state is `last` if the building can never reach it.
static Upgrade nextLevelOf(const Player& player, const player::Building& building) {
  const store::Dictionary& dict = player.dict;
  const player::BuildingKind& kind = player::buildingKind(building.dict_building_id);
  const int next = building.level + 1;
  // The cap in the last headquarters row, so the ceiling for the whole game. What the player's
  // present headquarters allow is checked later, in stateOf().
  const int highest = dict.headquarters.level(dict.headquarters.size()).building_max_upgrade;
  const auto stateUpTo = [next](int last) { return next > last ? Upgrade::last : Upgrade::available; };
  using enum player::BuildingRole;
  // headquarters and railway: a row has the upgrade to its level; storage and pump_price: the upgrade from it
  switch (kind.role) {
    case headquarters: {
      const store::dict::Headquarters& row = dict.headquarters.level(next);
      return {{row.price, kind.upgradeCurrency}, row.upgrade_time, stateUpTo(dict.headquarters.size())};
    }
    case warehouse: {
      // A warehouse at level 3 reads row 3 for its step to level 4, while headquarters at level 3
      // read row 4.
      const store::dict::Storage& row = dict.storage.level(building.level);
      return {{row.price, kind.upgradeCurrency}, row.time, stateUpTo(dict.storage.size())};
    }
    case oilRig: {
      const store::dict::PumpPrice& row = dict.pump_price.level(building.level);
      return {{row.price, kind.upgradeCurrency}, row.time, stateUpTo(highest)};
    }
    default: {
      const store::dict::Railway& row = dict.railway.level(next);
      // If this kind of factory is upgraded for medals, the upgrade to level N costs N medals.
      const int price = kind.upgradeCurrency == Currency::badges ? next : row.upgrade_price;
      // For factories the smaller cap wins: with a ceiling of 12 and 10 railway rows, a factory at
      // level 10 has next = 11 and gets `last`.
      const int last = kind.role == laboratory ? highest : std::min(highest, dict.railway.size());
      return {{price, kind.upgradeCurrency}, row.upgrade_time, stateUpTo(last)};
    }
  }
}

// Tells whether the base allows the next level now; upgradeOf() asks only if that level exists and
// no upgrade is running on the building. Headquarters and warehouses return before the limit on
// simultaneous upgrades is looked at.
static Upgrade::State stateOf(const player::HomeBase& base, const player::Building& building) {
  switch (player::roleOf(building.dict_building_id)) {
    case player::BuildingRole::headquarters:
      return Upgrade::available;
    case player::BuildingRole::warehouse:
      return building.level < base.warehouseSpace().maxLevel ? Upgrade::available : Upgrade::levelNeeded;
    default:
      const Limits limits = base.limits();
      // The level comes before the free slot, so a building that needs better headquarters says so
      // even while other upgrades fill all slots. With buildingLevel 4, a building at level 3 may
      // still go up, one at level 4 may not.
      if (building.level >= limits.buildingLevel) return Upgrade::levelNeeded;
      return base.upgradesRunning() < limits.upgradesAtOnce ? Upgrade::available : Upgrade::busy;
  }
}

Upgrade upgradeOf(const Player& player, const player::Building& building) {
  Upgrade upgrade = nextLevelOf(player, building);
  // `last` from nextLevelOf() is kept; only `available` is narrowed down to what holds right now.
  // Price and time stay filled in for every state.
  if (upgrade.isAvailable())
    upgrade.state = building.isUpgrading() ? Upgrade::running : stateOf(player.homeBase, building);
  return upgrade;
}

bool startUpgrade(player::Player& player, int buildingId) {
  const player::Building* building = player.homeBase.buildings.find(buildingId);
  // A closed factory is turned away here although upgradeOf() may call it available; openLevels()
  // is its way on.
  if (!building || areLevelsClosed(*building)) return false;
  const Upgrade upgrade = upgradeOf(player, *building);
  if (!upgrade.isAvailable()) return false;
  return player.wallet.charge(upgrade.price, [&] {
    return player.homeBase.buildings.update(
        buildingId, [&](player::Building& row) { row.setUpgrading(player.now(), upgrade.time); });
  });
}

// resource_count 1 serves as a mark on allied factories: build() sets it on those not taken from
// stock, openLevels() clears it. It has an effect only at exactly level 5, so the levels before
// that are upgraded as usual.
bool areLevelsClosed(const player::Building& building) {
  constexpr int LAST_LEVEL = 5;
  return building.dict_building_id == core::ALLIED_FACTORY && building.level == LAST_LEVEL &&
         building.resource_count == 1 && !building.isUpgrading();
}

bool openLevels(player::Player& player, int buildingId) {
  const player::Building* factory = player.homeBase.buildings.find(buildingId);
  // If the given building isn't a closed factory, the first closed one in the base is opened
  // instead; false if there is none. Nothing is charged here.
  if (!factory || !areLevelsClosed(*factory)) {
    const auto other = std::ranges::find_if(player.homeBase.buildings, areLevelsClosed);
    if (other == player.homeBase.buildings.end()) return false;
    factory = &*other;
  }
  // One update starts the upgrade from level 5 with a duration of 1 and clears the mark, so
  // areLevelsClosed() no longer holds for this factory.
  return player.homeBase.buildings.update(factory->id, [&](player::Building& row) {
    row.setUpgrading(player.now(), 1);
    row.resource_count = 0;
  });
}

// --- buildings and land

std::vector<int> constructionMenu(const player::Player& player) {
  using namespace core;
  // Indexed by party - 1 below, so the order of these lists must match the party numbers, which
  // start at 1.
  static const std::vector<int> ORDER[] = {
      {BARRACKS, SOVIET_TANK_FACTORY, SOVIET_HEADQUARTERS, ARTILLERY_FACTORY, OIL_RIG, AIRFIELD,
       FIRST_MONUMENT, ALLIED_FACTORY, WAREHOUSE, GIFT_BUILDING},
      {BARRACKS, GERMAN_TANK_FACTORY, GERMAN_HEADQUARTERS, ARTILLERY_FACTORY, OIL_RIG, AIRFIELD,
       ALLIED_FACTORY, WAREHOUSE, GIFT_BUILDING},
      {AMERICAN_HEADQUARTERS, AMERICAN_TANK_FACTORY, BARRACKS, VEHICLE_FACTORY, ARTILLERY_FACTORY, OIL_RIG,
       AIRFIELD, WAREHOUSE, LENT_SOVIET_FACTORY, LENT_GERMAN_FACTORY}};
  std::vector<int> kinds;
  // Drops ids without a dictionary row, and hidden kinds unless the player has one in stock.
  const auto offer = [&](int id) {
    const store::dict::Building* kind = player.dict.buildings.find(id);
    if (kind && (!kind->is_hidden || player.homeBase.stockOf(id).count > 0)) kinds.push_back(id);
  };
  for (const int id : ORDER[player.edition.party - 1]) offer(id);
  // Starts one after FIRST_MONUMENT because the first list already contains it. The ids up to
  // GOLDEN_FIR must stay consecutive.
  if (player.edition.party == SOVIETS)
    for (int id = FIRST_MONUMENT + 1; id <= GOLDEN_FIR; ++id) offer(id);
  // Buildings that the player was given or has bought are offered even if this country doesn't build them.
  for (const player::BuildingStock& stock : player.homeBase.prebuilded)
    if (stock.count > 0 && std::ranges::find(kinds, stock.dict_building_id) == kinds.end())
      offer(stock.dict_building_id);
  return kinds;
}

// If all units of this factory are locked: a research that its first unit needs. Otherwise 0.
static int researchFor(const player::Player& player, int factory) {
  // Allied factories unlock their units by factory level, as isUnitLocked() shows, so no research
  // can help there.
  if (isAllied(player.edition, factory)) return 0;
  const std::vector<FactoryUnit> units = factoryUnits(player, factory);
  const auto isLocked = [&](const FactoryUnit& unit) {
    return isUnitLocked(player, player.dict.units[unit.id], factory);
  };
  // all_of() is true for an empty list, so without the first test front() below would be called on
  // an empty vector.
  if (units.empty() || !std::ranges::all_of(units, isLocked)) return 0;
  // The first unit is locked and the factory isn't allied, so missingResearch() has at least one
  // entry here.
  return missingResearch(player, player.dict.units[units.front().id]).front();
}

// The checks run in order and the first that applies sets the state. Price, stock, parts and
// research are filled in whatever the state.
Construction constructionOf(const player::Player& player, int kind) {
  const player::HomeBase& base = player.homeBase;
  const player::BuildingStock stock = base.stockOf(kind);
  Construction offer{.price = base.priceOf(kind),
                     .stock = stock.count,
                     .parts = stock.parts,
                     .research = researchFor(player, kind)};
  const auto in = [&offer](Construction::State state, int hqLevel = 0) {
    offer.state = state;
    offer.hqLevel = hqLevel;
    return offer;
  };
  // A building in stock skips the limits and the price checks below.
  if (stock.count > 0) return in(Construction::prebuilt);
  const int count = base.count(kind);
  if (kind == core::WAREHOUSE && count >= base.warehouseSpace().maxNumber)
    return in(Construction::warehouseLimit);
  const int neededLevel = player.dict.buildings[kind].headquarters_level;
  if (base.hqLevel() < neededLevel) return in(Construction::hqLevelNeeded, neededLevel);
  if (kind != core::SOVIET_HEADQUARTERS) {  // only these have no limits
    const Limits limits = base.limits();
    // With a limit of 2 copies and 2 built, hqLevelFor() is asked for the level that allows 3.
    if (count >= limits.copies)
      return in(Construction::hqLevelNeeded, base.hqLevelFor(&Limits::copies, count + 1));
    if (base.upgradesRunning() >= limits.upgradesAtOnce) return in(Construction::busy);
  }
  // A price of 0 marks a kind that isn't on sale. It must be tested before canPay(), since it
  // would otherwise be treated as an ordinary price.
  if (offer.price.amount == 0) return in(Construction::comingSoon);
  return in(player.wallet.canPay(offer.price) ? Construction::buy : Construction::notEnough);
}

int build(player::Player& player, player::Building building) {
  const int kind = building.dict_building_id;
  // Read before the deal, because takeFromStock() changes the stock inside the lambda.
  const bool isInStock = player.homeBase.stockOf(kind).count > 0;
  if (kind == core::ALLIED_FACTORY && !isInStock) building.resource_count = 1;  // see areLevelsClosed()
  const bool done = player.wallet.charge(player.homeBase.priceOfNext(kind), [&] {
    if (isInStock && !player.homeBase.takeFromStock(kind)) return false;
    // The new id is needed by createBarrels(), so the row has to be added first; an id of 0 means
    // that adding failed.
    building.id = player.homeBase.buildings.addOrUpdate(building);
    return building.id != 0 && player.homeBase.createBarrels(building.id);
  });
  // building.id may already be set when a later step fails, so the result depends on `done`.
  return done ? building.id : 0;
}

// Gathers all changes in lists first and writes them in one deal at the end, so the rows aren't
// altered while the loops walk over them.
bool removeBuilding(player::Player& player, int buildingId) {
  const player::Building* removed = player.homeBase.buildings.find(buildingId);
  if (!removed || !canRemoveBuilding(player, *removed)) return false;
  std::vector<player::Unit> units;
  std::vector<int> homeless;
  store::GoodsList prices;  // refunds for orders that no other factory can finish
  for (player::Unit unit : player.army.units) {
    if (unit.building_id != buildingId) continue;
    // Finished units that still wait in the factory become ready; units with other statuses than
    // these and the open orders below are left alone.
    if (unit.status == player::Unit::produced) {
      unit.status = player::Unit::ready;
      units.push_back(unit);
    } else if (unit.status == player::Unit::inProduction || unit.status == player::Unit::queued) {
      const store::dict::Unit& dictUnit = player.dict.units[unit.dict_unit_id];
      auto factories = factoriesFor(player, factoryKind(dictUnit, player.edition));
      // Without this, an order could be moved to the very building that is being removed.
      std::erase_if(factories, [&](const FactorySlot& slot) { return slot.building == buildingId; });
      if (!factories.empty()) {
        // The order goes to the factory with the earliest start: of 300 and 120, the one with 120.
        // On a tie the first in the list wins.
        unit.building_id = std::ranges::min_element(factories, {}, &FactorySlot::start)->building;
        units.push_back(unit);
      } else {
        homeless.push_back(unit.id);
        // One entry with the full price for each order, unlike a sale, which pays about half.
        prices.push_back(store::goodsOf(dictUnit.price()));
      }
    }
  }
  int laboratory = 0;
  for (const player::Building& building : player.homeBase.buildings)
    if (building.dict_building_id == player.edition.labId && building.id != buildingId)
      laboratory = building.id;
  std::vector<player::Research> researches;
  for (player::Research row : player.army.researches) {
    // Finished research keeps its row unchanged, and so does open research if there is no other
    // laboratory to take it.
    if (row.status == player::Research::done || row.building_id != buildingId || laboratory == 0) continue;
    row.building_id = laboratory;
    researches.push_back(row);
  }
  return player.wallet.credit(prices, [&] {
    // The steps are joined by &&, so the first failure skips the rest and becomes the result for
    // the wallet.
    return player.homeBase.buildings.remove(buildingId) && player.army.units.updateAll(units) &&
           player.army.units.removeAll(homeless) && player.army.researches.updateAll(researches);
  });
}

bool buyLand(player::Player& player) {
  if (player.homeBase.extensionsLeft() == 0) return false;
  // No lambda is needed, as the extension is passed as goods in the same deal as the price.
  return player.wallet.settle({player.homeBase.landPrice(), {{store::Goods::baseExtension}}});
}

// --- units

std::vector<int> missingResearch(const player::Player& player, const store::dict::Unit& unit) {
  // Keeps the order of the unit's own list, which researchFor() relies on when it takes the first
  // entry. Entries of 0 are empty places.
  std::vector<int> missing;
  for (int research : unit.research)
    if (research > 0 && !player.army.isResearched(research)) missing.push_back(research);
  return missing;
}

std::vector<const store::dict::Unit*> unlockedBy(const player::Player& player, int research) {
  // If a unit needs a second research, too, the player must at least have ordered that one.
  const auto isBegun = [&](int id) {
    // A row of any status counts as begun, whether queued, running or done; 0 is an empty place.
    return id == 0 || id == research || player.army.researches.find(&player::Research::dict_research_id, id);
  };
  std::vector<const store::dict::Unit*> units;
  for (const store::dict::Unit& unit : player.dict.units)
    if (unit.country == player.edition.party && std::ranges::count(unit.research, research) &&
        std::ranges::all_of(unit.research, isBegun))
      units.push_back(&unit);
  // The pointers lead into player.dict.units and are valid only as long as those rows stay in
  // place.
  return units;
}

bool isUnitLocked(const player::Player& player, const store::dict::Unit& unit, int kind) {
  // For allied kinds, hq_level is compared with the player's highest factory of that kind, not
  // with the headquarters: a unit with 3 is locked while the best factory has level 2.
  return isAllied(player.edition, kind) ? player.homeBase.highestLevel(kind) < unit.hq_level
                                        : !missingResearch(player, unit).empty();
}

store::Price salePriceOf(const store::dict::Unit& unit) {
  // Half the build price, rounded down, but at least 1: 25 gives 12, and 1 gives 1.
  return {std::max(unit.build_price / 2, 1), unit.price().currency};
}

bool orderUnits(player::Player& player, int dictUnitId, int count) {
  const store::dict::Unit* unit = player.dict.units.find(dictUnitId);
  // A count of 0 or less must not get through, as it would make the total price zero or negative.
  if (!unit || count <= 0 || count > player.homeBase.warehouseSpace().free) return false;
  const store::Price price = unit->price();
  return player.wallet.charge({price.amount * count, price.currency}, [&] {
    // The lesson setting is written only after the units were added, and only for units from the
    // tank factory; if writing it fails, the lambda reports failure.
    return player.army.addUnits(dictUnitId, count, player::Unit::queued) != 0 &&
           (!unit->isFromTankFactory() || player.setSetting("first_tank", core::lesson::TANK_ORDERED));
  });
}

// Sells as many ready units as there are, up to `count`, and returns how many: 3 if 5 are asked
// for and 3 are ready. 0 means that nothing was sold.
int sellUnits(player::Player& player, int dictUnitId, int count) {
  std::vector<int> sold;
  for (const player::Unit& unit : player.army.units)
    if (int(sold.size()) < count && unit.dict_unit_id == dictUnitId && unit.status == player::Unit::ready)
      sold.push_back(unit.id);
  if (sold.empty()) return 0;
  store::Price sum = salePriceOf(player.dict.units[dictUnitId]);
  // Rounding happens per unit: three units with a build price of 25 bring 3 * 12 = 36, not 37.
  sum.amount *= int(sold.size());
  const bool done =
      player.wallet.credit({store::goodsOf(sum)}, [&] { return player.army.units.removeAll(sold); });
  return done ? int(sold.size()) : 0;
}

bool cancelUnit(player::Player& player, int dictUnitId) {
  const player::Time now = player.now();
  int last = 0;
  for (const player::Unit& unit : player.army.units)
    if (unit.status == player::Unit::inProduction && unit.time_end > now && unit.dict_unit_id == dictUnitId)
      last = unit.id;
  if (last == 0) return false;
  const store::Price price = player.dict.units[dictUnitId].price();
  return player.wallet.credit({store::goodsOf(price)}, [&] { return player.army.units.remove(last); });
}

// --- research

ResearchState researchOf(const player::Player& player, int dictResearchId, int laboratory) {
  const store::dict::Research& research = player.dict.research[dictResearchId];
  bool isBusy = false;
  for (const player::Research& row : player.army.researches) {
    const bool isWaiting = row.status != player::Research::done;
    // A row for this research decides at once, whichever laboratory it belongs to, so a research
    // never reports `busy` because of itself.
    if (row.dict_research_id == dictResearchId)
      return {!isWaiting                                ? ResearchState::done
              : row.status == player::Research::running ? ResearchState::running
                                                        : ResearchState::queued};
    isBusy = isBusy || (isWaiting && row.building_id == laboratory);
  }
  const player::Building* building = player.homeBase.buildings.find(laboratory);
  int missing = 0;
  for (int needed : research.research)
    if (needed > 0 && !player.army.isResearched(needed)) missing = needed;
  // A laboratory that doesn't exist is treated like one whose level is too low. `missing` goes
  // along, so the caller can learn of both obstacles; it is 0 if no research is lacking.
  if (!building || building->level < research.level) return {ResearchState::levelNeeded, missing};
  if (isBusy) return {ResearchState::busy};
  return {missing ? ResearchState::researchNeeded : ResearchState::available, missing};
}

store::Price priceOf(const store::dict::Research& research) { return {research.price, Currency::balance}; }

bool startResearch(player::Player& player, int dictResearchId, int laboratory) {
  // `available` also means that this research has no row yet, so it can't be ordered twice.
  if (researchOf(player, dictResearchId, laboratory).state != ResearchState::available) return false;
  return player.wallet.charge(priceOf(player.dict.research[dictResearchId]), [&] {
    return player.army.researches.add({.dict_research_id = dictResearchId, .building_id = laboratory}) != 0;
  });
}

}
