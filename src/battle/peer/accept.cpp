/*
 * Carries out on this device what the other one reports. accept() hands the report to a Reader,
 * whose overload for that type looks the unit up by number, checks the cells, places and buildings
 * it names, and then changes the unit directly or through the calls for movement, towing and
 * raids. What doesn't fit the battle here is dropped, and the caller isn't told.
 */
#include "battle/peer/accept.h"

#include <algorithm>

#include "battle/air_support.h"
#include "battle/behaviour.h"
#include "battle/blast.h"
#include "battle/damage.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/movement.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {

namespace {
class Reader {
 public:
  explicit Reader(World& world) : world(world) {}

  void operator()(const report::Joined& joined) {
    if (!world.catalogue().unit(joined.kind) || !world.map.holds(joined.cell) || joined.number <= 0) return;
    if (world.units.byNumber(joined.number)) return;  // told twice
    world.units.spawn({.kind = joined.kind,
                       .side = joined.side,
                       .cell = joined.cell,
                       .group = joined.group,
                       .computer = joined.computer,
                       .number = joined.number});
    world.vision.refresh();
  }

  void operator()(const report::SetOut& told) {
    Unit* unit = find(told.number);
    if (!unit) return;
    face(*unit, told.facing);
    Way way;
    // Cells off the map are left out and the rest keep their order. If none remain, the unit goes
    // on with what it was doing.
    for (auto cell : told.way)
      if (world.map.holds(cell)) way.cells.push_back(cell);
    if (told.into && !exists(told.into)) return halt(*unit);
    if (told.into) {
      way.errand = Errand::enterBuilding;
      way.building = told.into;
    }
    if (!way.cells.empty()) setOut(world, *unit, std::move(way));
  }

  // Small differences between the devices are put right here, before they grow.
  void operator()(const report::Stands& told) {
    // A unit in a building or aboard a ship is left alone, since moving it would contradict where
    // it is kept.
    Unit* unit = find(told.number);
    if (!unit || unit->building || unit->ship || !world.map.holds(core::cellAt(told.at))) return;
    unit->hp = std::min(unit->hp, told.hp);
    if (told.stepsLeft <= 0) {
      halt(*unit);
    } else if (unit->way && int(unit->way->cells.size() - unit->way->next) > told.stepsLeft) {
      // Only skips ahead, never back. With 10 cells and next at 3, seven are left here; if the
      // other device says 4, next becomes 10 - 4 = 6. aim must not fall behind next, so it is
      // raised with it.
      unit->way->next = unit->way->cells.size() - std::size_t(told.stepsLeft);
      unit->way->aim = std::max(unit->way->aim, unit->way->next);
    }
    face(*unit, told.facing);
    moveTo(world, *unit, told.at);
  }

  void operator()(const report::HitPoints& told) {
    if (Unit* unit = find(told.number)) unit->hp = std::min(unit->hp, told.hp);
  }

  // A unit that leaves is removed at once. For a death only the hit points drop, to 0 or to a
  // lower value they already had.
  void operator()(const report::Died& told) {
    Unit* unit = find(told.number);
    if (unit && told.leaves)
      vanish(world, *unit);
    else if (unit)
      unit->hp = std::min(unit->hp, 0.f);
  }

  void operator()(const report::InBuilding& told) {
    Unit* unit = find(told.number);
    if (!unit) return;
    if (!told.building) {
      comeOut(world, *unit);
    } else if (exists(told.building) && !unit->building) {
      // The way has an errand but no cells: the unit has already arrived on the other device.
      setOut(world, *unit, {.errand = Errand::enterBuilding, .building = told.building});
    }
  }

  void operator()(const report::BuildingLost& told) {
    // One point more than the building has left, so 40 hit points take 41 damage.
    if (exists(told.building)) hitBuilding(world, told.building, world.map.building(told.building).hp + 1);
  }

  void operator()(const report::InTrench& told) {
    Unit* unit = find(told.number);
    if (!unit) return;
    // Comes before the checks on the trench, so that an empty or unknown trench still makes the
    // unit leave its old place.
    leavePlace(world, *unit);
    auto trenches = world.map.trenches();
    if (!told.trench || told.trench.index >= trenches.size()) return;
    const auto& cells = trenches[told.trench.index].cells;
    if (told.place < 0 || told.place >= int(cells.size())) return;
    TrenchCell& place = *world.map.trenchCell(cells[std::size_t(told.place)].cell);
    // The trench cell and the unit point at each other; both ends have to be set together.
    place.holder = unit->id;
    unit->trench = told.trench;
    unit->trenchCell = place.cell;
    setOut(world, *unit, {.errand = Errand::enterTrench});
  }

  void operator()(const report::Aboard& told) {
    Unit *unit = find(told.number), *ship = find(told.ship);
    if (!unit || !ship || unit == ship || unit->ship) return;
    // The unit gives up its place and its way before it is linked to the ship. The link has two
    // ends, unit->ship and the ship's aboard list, and the check above for a unit already on a
    // ship keeps it from being listed twice.
    leavePlace(world, *unit);
    halt(*unit);
    unit->ship = ship->id;
    ship->aboard.push_back(unit->id);
  }

  void operator()(const report::Landed& told) {
    if (Unit* ship = find(told.ship)) landTroops(world, *ship);
  }

  void operator()(const report::Hooked& told) {
    Unit *tow = find(told.tow), *gun = find(told.gun);
    if (!tow) return;
    // Gun 0 isn't found and so means letting go. A gun that is dead or unknown here has the same
    // effect.
    if (!gun) return unhook(world, *tow);
    if (tow->load || gun == tow) return;
    hook(world, *tow, *gun);
    gun->towBar = std::max(told.bar, 1.f);
  }

  void operator()(const report::Dug& told) {
    Unit* unit = find(told.number);
    if (!unit || !unit->type->digsIn) return;
    halt(*unit);
    // Drops any digging under way, because the report gives the finished state.
    unit->diggingMs = 0;
    unit->dug = told.in;
  }

  void operator()(const report::Deployed& told) {
    Unit* unit = find(told.number);
    if (unit && unit->type->artillery()) unit->deployed = told.ready;
  }

  void operator()(const report::Raised& told) {
    Unit* unit = find(told.number);
    if (!unit) return;
    face(*unit, told.facing);
    unit->action = told.up ? Action::raised : Action::idle;
    unit->actionMs = 0;
  }

  void operator()(const report::FiredAtCell& told) {
    Unit* unit = find(told.number);
    if (!unit || !unit->type->firesAtCells() || !world.map.holds(told.cell)) return;
    face(*unit, told.facing);
    fireAtCell(world, *unit, told.cell, told.seed);
  }

  void operator()(const report::MineLaid& told) {
    if (world.map.holds(core::cellAt(told.at))) world.mines.lay(told.side, told.at, told.damage);
  }

  void operator()(const report::Raid& told) {
    if (!plane(told.kind) || !world.map.holds(told.target)) return;
    battle::Raid raid{
        .type = &world.units.type(told.side, told.kind), .side = told.side, .targets = {told.target}};
    // 0 planes become 1, and 25 become 20.
    raid.count = std::clamp(told.count, 1, 20);
    for (auto cell : told.formation)
      if (world.map.holds(cell)) raid.formation.push_back(cell);
    raid.group = told.group;
    // The raid's own numbers start right after the reported one: 500 gives 501. 0 stays 0.
    raid.firstNumber = told.numbersAfter ? told.numbersAfter + 1 : 0;
    raid.obeys = true;
    raid.seed = told.seed;
    world.air.call(std::move(raid));
  }

  void operator()(const report::Patrol& told) {
    if (plane(told.kind)) world.air.patrol(world.units.type(told.side, told.kind), told.side, told.seed);
  }

  void operator()(const report::Beaten& told) {
    told.surrenders ? world.referee.surrender(Side::enemy) : world.referee.peerLost();
  }

  void operator()(const report::Score& told) {
    if (told.end != EndReason::none) world.referee.conclude(told.end);
  }

 private:
  // Gives null for numbers below 1, unknown units and dead ones, so callers need only one check.
  Unit* find(int number) {
    Unit* unit = number > 0 ? world.units.byNumber(number) : nullptr;
    return unit && unit->alive() ? unit : nullptr;
  }
  bool exists(BuildingId id) const { return id && id.index < world.map.buildings().size(); }
  bool plane(int kind) const {
    auto type = world.catalogue().unit(kind);
    return type && type->family == Family::aircraft;
  }
  // A facing outside 1 to FACINGS, such as 0, means "as it is". The turret turns by the same
  // difference as the hull, from 3 to 7 by 4, and has to go first, while the hull still has its
  // old facing.
  void face(Unit& unit, int facing) {
    if (facing < 1 || facing > FACINGS || unit.type->infantry() || unit.hull.facing() == facing) return;
    unit.turret.by(facing - unit.hull.facing());
    unit.hull.set(facing);
    unit.viewChanged = true;
  }

  World& world;
};
}

void accept(World& world, const Report& report) { std::visit(Reader(world), report); }

}
