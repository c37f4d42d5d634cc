/*
 * Decides which kind of factory makes a unit, which depends on the edition, the unit's country and
 * its family. Economy::continueProduction() first asks factoryKind() for the kind, then
 * factoriesFor() for the player's buildings of that kind and the times at which they are free.
 * factoryUnits() fills a factory's window and must agree with both, or the window would offer
 * units that are made elsewhere.
 */
#include "home/factories.h"

#include <algorithm>
#include <unordered_map>

#include "core/constants.h"
#include "player/army.h"
#include "player/home_base.h"

namespace home {

namespace {

using core::Family;

constexpr int COLUMNS = 3;

// The last digit of a unit's `type` is its column in the factory's window. In the American edition, vehicles
// with 4 to 6 come from the VEHICLE_FACTORY, where they have the columns 1 to 3.
int columnOf(const store::dict::Unit& unit) { return unit.type % 10; }
bool isTank(const store::dict::Unit& unit) {
  return unit.family() == Family::vehicle && columnOf(unit) >= 1 && columnOf(unit) <= COLUMNS;
}

// The country whose units a lent factory or the ALLIED_FACTORY makes; 0 for all other factories.
int guestOf(int factory) {
  return factory == core::LENT_SOVIET_FACTORY   ? core::SOVIETS
         : factory == core::LENT_GERMAN_FACTORY ? core::GERMANS
         : factory == core::ALLIED_FACTORY      ? core::AMERICANS
                                                : 0;
}

// Whether this building can do the work of this kind of factory. In the American edition, the ALLIED_FACTORY
// makes tanks, too.
bool makes(int building, int kind, const core::Edition& edition) {
  // Works in one direction only: the ALLIED_FACTORY takes over tanks, but the
  // AMERICAN_TANK_FACTORY doesn't do its work in return.
  return building == kind || (edition.party == core::AMERICANS && kind == core::AMERICAN_TANK_FACTORY &&
                              building == core::ALLIED_FACTORY);
}

}

int factoryKind(const store::dict::Unit& unit, const core::Edition& edition) {
  // Foreign units are sorted out by country before the family counts, so in the American edition
  // German infantry goes to the lent factory and not to the BARRACKS.
  const bool isAmerican = edition.party == core::AMERICANS;
  if (isAmerican && unit.country == core::SOVIETS) return core::LENT_SOVIET_FACTORY;
  if (isAmerican && unit.country == core::GERMANS) return core::LENT_GERMAN_FACTORY;
  if (!isAmerican && unit.country == core::AMERICANS) return core::ALLIED_FACTORY;
  switch (unit.family()) {
    case Family::vehicle:
      if (!isAmerican)
        return unit.country == core::GERMANS ? core::GERMAN_TANK_FACTORY : core::SOVIET_TANK_FACTORY;
      // A `type` ending in 2 is a tank, one in 5 belongs to the VEHICLE_FACTORY, and one in 8 has
      // no factory.
      return isTank(unit)                    ? core::AMERICAN_TANK_FACTORY
             : columnOf(unit) <= 2 * COLUMNS ? core::VEHICLE_FACTORY
                                             : 0;
    case Family::infantry:
      return core::BARRACKS;
    case Family::artillery:
      return core::ARTILLERY_FACTORY;
    case Family::aircraft:
      return core::AIRFIELD;
    default:
      return 0;
  }
}

std::vector<FactorySlot> factoriesFor(const player::Player& player, int kind) {
  const player::Time now = player.now();
  std::unordered_map<int, player::Time> ends;
  // Several units can be lined up in one building, so the latest end counts. If `now` is 100 and
  // units end at 150 and 200, the factory is free at 200; an idle one is free at 100.
  for (const player::Unit& unit : player.army.units)
    if (unit.status == player::Unit::inProduction)
      ends[unit.building_id] = std::max(ends[unit.building_id], unit.time_end);
  std::vector<FactorySlot> factories;
  for (const player::Building& building : player.homeBase.buildings)
    if (makes(building.dict_building_id, kind, player.edition))
      factories.push_back({building.id, std::max(now, ends[building.id])});
  return factories;
}

std::vector<FactoryUnit> factoryUnits(const player::Player& player, int kind) {
  const int guest = guestOf(kind);
  std::vector<FactoryUnit> found;
  for (const store::dict::Unit& unit : player.dict.units) {
    // A factory with a guest country shows that country's tanks and exported units, without asking
    // factoryKind().
    const bool isMade =
        guest ? unit.country == guest && (isTank(unit) || unit.is(core::Role::exported))
              : unit.country == player.edition.party && factoryKind(unit, player.edition) == kind;
    if (!isMade || unit.is(core::Role::unbuildable)) continue;
    int column = columnOf(unit);
    // Vehicle column 5 becomes 2. Whatever is still outside 1 to 3 is clamped below.
    if (unit.family() == Family::vehicle && column > COLUMNS) column -= COLUMNS;
    found.push_back({unit.id, isAllied(player.edition, kind) ? std::max(unit.hq_level, 1) : unit.level,
                     std::clamp(column, 1, COLUMNS)});
  }
  // Sorts by row, then column: level 1, column 3 gives 13 and comes before level 2, column 1 with
  // 21. Equal places keep the order of the dictionary.
  std::ranges::stable_sort(found, {}, [](const FactoryUnit& unit) { return unit.level * 10 + unit.column; });
  return found;
}

// The ALLIED_FACTORY isn't allied in the American edition, where its units are the player's own.
bool isAllied(const core::Edition& edition, int kind) {
  const int guest = guestOf(kind);
  return guest && guest != edition.party;
}

}
