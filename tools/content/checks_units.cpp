/*
 * Checks rows of a built dictionary for values that contradict each other, and reports what it
 * finds through the shared Audit. checkUnits walks all units once, hands each to three helpers for
 * abilities, weapons and shape, and then looks at the recruit and the buildings of a battle.
 * checkFactories works on the research table of one edition and on the buildable units of that
 * edition's country. No check stops the ones after it, so one row can collect several reports.
 */
#include <algorithm>
#include <map>
#include <set>
#include <sstream>

#include "checks.h"
#include "core/constants.h"
#include "core/units.h"
#include "geometry.h"
#include "store/dictionary.h"

namespace content {

using core::Family, core::Role;
using store::dict::Unit;

namespace {

// Looks up the words first and then compares them with the unit's family. An unknown word is
// reported by itself, so a typing error doesn't pass as a missing ability.
void checkAbilities(const Audit& audit, const Unit& unit) {
  const auto wrong = [&](std::string_view column, const std::string& what) {
    audit.wrong("units", unit.id, column, what);
  };
  // The roles stand in one cell, separated by white space. An empty cell gives no words, so a unit
  // without roles passes.
  std::istringstream roles(unit.roles);
  for (std::string word; roles >> word;)
    if (!core::find(core::ROLES, word)) wrong("roles", "there is no role \"" + word + "\"");
  if (!unit.munition.empty() && !core::find(core::MUNITIONS, unit.munition))
    wrong("munition", "there is no munition \"" + unit.munition + "\"");
  if (!unit.raid.empty() && !core::find(core::RAIDS, unit.raid))
    wrong("raid", "there is no raid \"" + unit.raid + "\"");

  const Family family = unit.family();
  const bool isPlane = family == Family::aircraft, isCarrier = !unit.passengers.empty();
  // Both sides must agree, so this works in two directions. A plane without passengers and without
  // a raid gives true != false and is reported, and so is a tank with a raid, which gives false !=
  // true.
  if (unit.raid.empty() != (!isPlane || isCarrier))
    wrong("raid", "planes without passengers need one, and nobody else");
  if (family != Family::artillery && (unit.is(Role::antiAir) || unit.is(Role::longRange) ||
                                      unit.is(Role::rocketLauncher) || unit.is(Role::selfPropelled)))
    wrong("type", "must be 3x, artillery");
  // Passengers alone don't make a unit wrong here, because planes may have them, too. Any other
  // carrier must be a vehicle.
  if (family != Family::vehicle && (unit.is(Role::miner) || unit.is(Role::tow) || unit.commands > 0 ||
                                    unit.heals > 0 || (isCarrier && !isPlane)))
    wrong("type", "must be a vehicle");

  constexpr std::size_t MOST = 6;
  if (unit.passengers.size() > MOST) wrong("passengers", "at most " + std::to_string(MOST));
  // The order of the branches matters: the later ones use the passenger, so the lookup has to
  // succeed first. An id that stands there twice is looked up twice and isn't a mistake.
  for (const int id : unit.passengers) {
    const Unit* passenger = audit.dict.units.find(id);
    if (!passenger)
      wrong("passengers", std::to_string(id) + " doesn't exist");
    else if (passenger->country != unit.country)
      wrong("passengers", std::to_string(id) + " is a unit of another country");
    else if (passenger->family() != Family::infantry && !(isPlane && passenger->family() == Family::vehicle))
      wrong("passengers", std::to_string(id) + " is no soldier; only planes carry vehicles, too");
  }
}

void checkWeapons(const Audit& audit, const Unit& unit) {
  const auto wrong = [&](std::string_view column, std::string_view what) {
    audit.wrong("units", unit.id, column, what);
  };
  // A type of 0 means that there is no gun, and then the other columns aren't looked at. The
  // machine gun below follows the same rule.
  if (unit.gun_type && (unit.fire_damage <= 0 || unit.fire_distance <= 0 || unit.fire_delay <= 0))
    wrong("gun_type", "a gun needs fire_damage, fire_distance and fire_delay");
  if (unit.machine_gun_type &&
      (unit.machine_gun_damage <= 0 || unit.machine_gun_distance <= 0 || unit.machine_gun_fire_delay <= 0))
    wrong("machine_gun_type", "a machine gun needs damage, distance and delay");
  if ((unit.commands > 0 || unit.heals > 0) && unit.fire_distance <= 0)
    wrong("fire_distance", "commanders and healers need the range of their effect");
  if (unit.is(Role::antiAir) && unit.gun_type != 2) wrong("gun_type", "must be 2, a turret");
  // Only these two train types are barred from having a gun. Other units of the train family may
  // have one.
  if ((unit.family() == Family::aircraft || unit.type == core::LOCOMOTIVE || unit.type == core::WAGON) &&
      unit.gun_type)
    wrong("gun_type", "planes, locomotives and plain wagons have none");
  if (unit.gun_type == 2 && unit.tower_rotation_speed <= 0) wrong("tower_rotation_speed", "a turret turns");
}

// The dictionary build has already run completeShape, which fills only empty lists. A wrong length
// therefore comes from a cell or from a measured picture: a list with 3 muzzles isn't topped up to
// 16, but reported here.
void checkShape(const Audit& audit, const Unit& unit) {
  const auto needs = [&](std::string_view column, std::size_t has, std::size_t wanted) {
    if (has != wanted) audit.wrong("units", unit.id, column, "needs " + std::to_string(wanted) + " entries");
  };
  if (unit.family() != Family::decoration)
    needs("machine_gun_rotation_positions", unit.machine_gun_rotation_positions.size(), 16);
  if (unit.is(Role::antiAir))
    needs("machine_gun_rotation_positions_upper", unit.machine_gun_rotation_positions_upper.size(), 16);
  // This and the next check want 16 and 8 entries of the same column. A unit to which both apply
  // can't pass, so these roles exclude aiming in eight steps.
  if (unit.is(Role::antiAir) || unit.is(Role::longRange))
    needs("machine_gun_rotation_angles", unit.machine_gun_rotation_angles.size(), 16);
  if (aimsInEightSteps(unit))
    needs("machine_gun_rotation_angles", unit.machine_gun_rotation_angles.size(), 8);
  if (unit.is(Role::twoTurrets) && unit.machine_gun_rotation_angles.size() < 2)
    audit.wrong("units", unit.id, "machine_gun_rotation_angles", "holds the pivot of the second turret");
  if ((unit.is(Role::towable) || unit.family() == Family::train) && unit.towing_distance <= 0)
    audit.wrong("units", unit.id, "towing_distance", "units that are towed need one");
}

}

void checkUnits(const Audit& audit) {
  for (const Unit& unit : audit.dict.units) {
    const auto wrong = [&](std::string_view column, std::string_view what) {
      audit.wrong("units", unit.id, column, what);
    };
    const Family family = unit.family();
    // Comparing two conditions with != checks both directions at once: a mine with a picture is as
    // wrong as another unit without one. The next check does the same for infantry and its names.
    if (unit.pic.empty() != (unit.id == core::unit::MINE || unit.id == core::unit::HEAVY_MINE))
      wrong("pic", "only mines have none");
    if ((unit.pic.find("sol") != std::string::npos) != (family == Family::infantry))
      wrong("pic", "names with \"sol\" are infantry, and infantry's names have it");
    if (unit.country < 1 || unit.country > 3) wrong("country", "must be 1, 2 or 3");
    if (unit.hp <= 0) wrong("hp", "must be above 0");
    if (unit.weight < 1) wrong("weight", "must be at least 1");
    if (unit.build_price < 1) wrong("build_price", "must be at least 1");
    if (unit.build_time < 1) wrong("build_time", "must be at least 1");
    if (unit.resource_type != (family == Family::infantry ? 2 : 1))
      wrong("resource_type", "soldiers for infantry, else steel");
    checkAbilities(audit, unit);
    checkWeapons(audit, unit);
    checkShape(audit, unit);
  }
  // This reads one fixed unit instead of walking the table. Its price may be at most 2, and its
  // first research slot must be 0, which means that nothing has to be researched.
  if (const Unit& recruit = audit.dict.units[core::unit::RECRUIT];
      recruit.build_price > 2 || recruit.research[0])
    audit.wrong("units", recruit.id, "build_price", "recruits are everybody's first army");

  std::set<std::string> pictures;
  for (const store::dict::IngameBuilding& building : audit.dict.buildings_ingame) {
    // insert() gives false in `second` if the picture is already in the set, so the report names
    // the later row and not the first.
    if (!pictures.insert(building.pic).second)
      audit.wrong("buildings_ingame", building.id, "pic", "stands there twice; the first row would win");
    for (const auto& [column, cells] : {std::pair{"width", building.width}, {"height", building.height}})
      if (cells < 1 || cells > 20)
        audit.wrong("buildings_ingame", building.id, column, "a base has 1 to 20 cells each way");
    // Pillboxes are recognised by their id, with both ends of the range included. Ids are row
    // numbers, so a row added above them shifts them, and a building that isn't a pillbox can slip
    // into the range.
    const bool isPillbox = building.id >= core::FIRST_PILLBOX && building.id <= core::LAST_PILLBOX;
    // The size has to be compared as well, because any_of is false for an empty list. With four
    // sides, each one still needs at least one point.
    if (isPillbox && (building.units < 1 || building.fire_points.size() != 4 ||
                      std::any_of(
                          building.fire_points.begin(), building.fire_points.end(),
                          [](const auto& side) { return side.empty(); })))
      audit.wrong("buildings_ingame", building.id, "pic",
                  "this row is a pillbox, which holds units and fires to all sides");
  }
}

void checkFactories(const Audit& audit) {
  const int side = audit.edition.party;
  const std::string table = audit.ofEdition("research");
  // The key is level and column, the value is the id of the research that came first.
  std::map<std::pair<int, int>, int> places;
  for (const store::dict::Research& research : audit.dict.research) {
    if (!places.emplace(std::pair(research.level, research.type), research.id).second)
      audit.wrong(table, research.id, "type", "another research stands in this level and column");
    if (research.price <= 0 || research.time <= 0)
      audit.wrong(table, research.id, "price", "price and time above 0");
    // A slot with 0 is empty. The other slots must name an existing row.
    for (const int first : research.research)
      if (first) {
        audit.refers(table, research.id, "research_1", first, audit.dict.research);
        // A requirement always has a smaller id, so there are no circular requirements.
        if (first >= research.id)
          audit.wrong(table, research.id, "research_1", "requires a research with the same or a higher id");
      }
  }

  // Each factory shows its units as cards: a row for each level, with three columns.
  std::map<std::tuple<int, int, int>, int> cards;
  for (const Unit& unit : audit.dict.units) {
    // Only types 11 to 49 that can be built have a card.
    if (unit.type < 11 || unit.type > 49 || unit.is(Role::unbuildable)) continue;
    if (unit.country == side) {
      for (const int research : unit.research)
        if (research) audit.refers("units", unit.id, "research_1", research, audit.dict.research);
      // The tens of the type give the factory, and vehicles from type 14 on get one of their own.
      // Type 23 outside the vehicle family gives factory 20 and column 3, while a vehicle of type
      // 14 gives factory 11 and column 4.
      const int factory = unit.type / 10 * 10 + (unit.family() == Family::vehicle && unit.type >= 14 ? 1 : 0);
      // emplace() keeps the first unit at a place and returns its entry, so the message can name
      // the unit that was there before.
      const auto [card, isNew] = cards.emplace(std::tuple(factory, unit.level, unit.type % 10), unit.id);
      if (!isNew)
        audit.wrong("units", unit.id, "level",
                    "unit " + std::to_string(card->second) + " has the same place in the factory");
    }
  }
}

}
