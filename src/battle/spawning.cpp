/*
 * Fills a new battle with units from two sources: the level and the armies of the setup. The
 * level's garrisons and its other units are created in two passes, and a multimap then brings
 * their ids into the order of the level's file. From the armies, ground units go onto the map at
 * once, while planes are only counted and then offered to the air support as wings.
 */
#include "battle/spawning.h"

#include <map>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/occupancy.h"
#include "battle/trains.h"
#include "battle/units.h"
#include "battle/world.h"
#include "core/units.h"

namespace battle {
namespace {
using core::unit::MINE, core::unit::HEAVY_MINE;

// Creates the garrisons. In the result, the key of a soldier is LevelBuilding::fileOrder of the house.
std::multimap<int, UnitId> spawnGarrisons(World& world) {
  std::multimap<int, UnitId> men;
  if (!world.rules.garrisons) return men;
  for (const auto& house : world.map.buildings()) {
    const LevelBuilding& plan = *house.level;
    for (int count = 0; count < plan.garrisonCount; ++count) {
      Unit& unit = world.units.spawn({.kind = plan.garrisonUnit,
                                      .side = plan.garrisonSide,
                                      .cell = plan.cell,
                                      .controller = Controller::script,
                                      .pillbox = plan.isPillbox(),
                                      .at = core::toMap(plan.at)});
      putIntoBuilding(world, unit, house.id);
      men.emplace(plan.fileOrder, unit.id);
    }
  }
  return men;
}

// Creates the level's units, except the garrisons. In the result, the key of a unit is LevelUnit::fileOrder.
// The result contains each car of a train, because path-cache files count the cars as units.
std::multimap<int, UnitId> spawnOthers(World& world) {
  std::multimap<int, UnitId> ids;
  for (const auto& plan : world.setup.level->units) {
    const UnitType& type = *world.catalogue().unit(plan.kind);
    if (plan.kind == MINE || plan.kind == HEAVY_MINE) {
      // Mines are not spawned as units: they go to world.mines and leave no entry in the result.
      if (world.rules.mines) world.mines.lay(plan.side, plan.at, type.gun.damage, Controller::script);
    } else if (type.family == Family::train) {
      if (!world.rules.trains) continue;
      Train train{{{plan.kind, plan.side}}, plan.cell, plan.cell};
      // Cars of a kind that the catalogue lacks are left out of the train.
      for (const int car : plan.cars)
        if (world.catalogue().unit(car)) train.cars.push_back({car, plan.side});
      const Unit* car = world.units.find(placeTrain(world, train, plan.at, plan.trainHeading));
      // Follows `pulls` from car to car until no unit is found. The cars share one key, and a
      // multimap keeps equal keys in the order of insertion, so they stay in this order.
      for (; car; car = world.units.find(car->pulls)) ids.emplace(plan.fileOrder, car->id);
    } else {
      const Unit& unit = world.units.spawn({.kind = plan.kind,
                                            .side = plan.side,
                                            .cell = plan.cell,
                                            .rotation = plan.rotation,
                                            .controller = Controller::script,
                                            .at = plan.at});
      ids.emplace(plan.fileOrder, unit.id);
    }
  }
  return ids;
}

}

std::vector<UnitId> spawnLevelUnits(World& world) {
  std::multimap<int, UnitId> placed = spawnGarrisons(world);
  // Example: a house with fileOrder 2 and two men, between units with 1 and 3, gives the keys 1,
  // 2, 2, 3, although the men were created first.
  placed.merge(spawnOthers(world));
  std::vector<UnitId> ids;
  for (const auto& [place, id] : placed) ids.push_back(id);
  return ids;
}

void spawnArmies(World& world) {
  std::map<int, Wing> wings;  // by group
  for (const auto& entry : world.setup.army) {
    const UnitType* type = world.catalogue().unit(entry.kind);
    if (!type) continue;
    if (type->family == Family::aircraft) {
      if (entry.side != Side::own) continue;
      // The first plane of a group sets the kind of the wing, as try_emplace() leaves an existing
      // wing alone. Three entries of group 2 give one wing with a count of 3.
      Wing& wing = wings.try_emplace(entry.group, Wing{entry.group, entry.kind, 0}).first->second;
      ++wing.count;
    } else if (world.map.holds(entry.cell)) {
      world.units
          .spawn({.kind = entry.kind,
                  .side = entry.side,
                  .cell = entry.cell,
                  .facing = entry.facing,
                  .group = entry.group,
                  .controller = entry.controller,
                  .number = entry.number})
          .isLent = entry.isLent;
    }
  }
  // The wings must wait until the loop has ended, because only then are their counts complete.
  for (const auto& [group, wing] : wings) world.air.offer(wing);
}

}
