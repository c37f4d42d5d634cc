#include "battle/occupancy.h"

#include "battle/damage.h"
#include "battle/map.h"
#include "battle/movement.h"
#include "battle/posture.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {
namespace {

std::optional<core::Cell> exitOf(World& world, const Unit& unit) {
  const core::Cell door = world.map.building(unit.building).level->cell;
  std::vector<core::Cell> taken;  // the cells near the door where other units are
  for (const Unit& other : world.units)
    if (!other.isInside() && std::abs(other.cell.x - door.x) <= 5 && std::abs(other.cell.y - door.y) <= 5)
      taken.push_back(other.cell);
  auto cell = world.map.freeCell(door, 1, taken);
  return cell ? cell : world.map.freeCell(door, 1);
}

}

void putIntoBuilding(World& world, Unit& soldier, BuildingId id) {
  world.map.building(id).garrison.push_back(soldier.id);
  soldier.building = id;
}

void enterBuilding(World& world, Unit& soldier, BuildingId id) {
  const Building& house = world.map.building(id);
  if (!house.hasRoom()) return;
  if (!house.garrison.empty()) {
    const Unit* first = world.units.alive(house.garrison.front());
    if (first && first->side != soldier.side) return;
  }
  putIntoBuilding(world, soldier, id);
  getUp(soldier);
  world.vision.refresh();
  world.tell(event::GarrisonChanged{id});
}

void evacuate(World& world, BuildingId id) {
  auto garrison = world.map.building(id).garrison;  // a copy: leaving changes the list
  for (auto man = garrison.rbegin(); man != garrison.rend(); ++man) {
    Unit* unit = world.units.alive(*man);
    if (!unit) continue;
    if (!comeOut(world, *unit)) return;  // no free cell: this soldier and the rest stay in the ruin
    if (unit->pillbox) removeFromBattle(world, *unit);
  }
}

void reserveTrenchCell(World& world, Unit& soldier, TrenchId trench, TrenchCell& place) {
  leavePlace(world, soldier);
  place.holder = soldier.id;
  soldier.trench = trench;
  soldier.trenchCell = place.cell;
}

void enterTrench(World& world, Unit& soldier) {
  soldier.inTrench = true;
  getUp(soldier);
  world.vision.refresh(soldier);
}

void board(World& world, Unit& soldier, Unit& ship) {
  leavePlace(world, soldier);
  ship.aboard.push_back(soldier.id);
  soldier.carriedBy = ship.id;
}

void dock(World& world, Unit& ship) {
  ship.docked = true;
  landTroops(world, ship);
}

void landTroops(World& world, Unit& ship) {
  const std::vector<core::Cell> shore = world.map.landingsNear(ship.cell);
  if (shore.empty()) return;
  // Each soldier gets a cell of its own as long as there are enough.
  int next = world.random.whole(0, int(shore.size()) - 1);
  for (auto men = ship.aboard; !men.empty(); men.pop_back()) {
    Unit* man = world.units.alive(men.back());
    if (man) putAt(world, *man, core::centre(shore[std::size_t(next)]));
    next = (next + 1) % int(shore.size());
  }
  ship.aboard.clear();
}

void leavePlace(World& world, Unit& unit) {
  if (unit.trench) {
    TrenchCell* place = world.map.trenchCell(unit.trenchCell);
    if (place && place->holder == unit.id) place->holder = {};
    unit.trench = {};
    unit.inTrench = false;
  }
  if (unit.building) {
    const BuildingId id = unit.building;
    std::erase(world.map.building(id).garrison, unit.id);
    unit.building = {};
    world.tell(event::GarrisonChanged{id});
  }
  if (unit.carriedBy) {
    if (Unit* ship = world.units.find(unit.carriedBy)) std::erase(ship->aboard, unit.id);
    unit.carriedBy = {};
  }
  unit.docked = false;
}

bool comeOut(World& world, Unit& unit) {
  if (!unit.building) return true;
  const auto cell = exitOf(world, unit);
  if (cell) putAt(world, unit, core::centre(*cell));
  return cell.has_value();
}

core::Cell pathStart(World& world, const Unit& unit) {
  return unit.building ? exitOf(world, unit).value_or(unit.cell) : unit.cell;
}

}
