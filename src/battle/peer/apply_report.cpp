#include "battle/peer/apply_report.h"

#include <algorithm>

#include "battle/air_support.h"
#include "battle/blast.h"
#include "battle/damage.h"
#include "battle/fire.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/movement.h"
#include "battle/occupancy.h"
#include "battle/peer/counts_hit.h"
#include "battle/peer/report_limits.h"
#include "battle/posture.h"
#include "battle/referee.h"
#include "battle/targets.h"
#include "battle/towing.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {

namespace {
constexpr int MOST_UNITS = 300;  // living units of the other player; a real army has fewer

// The other device decides about its own player's units. About all other units, it can only report damage and
// deaths.
class Reader {
 public:
  Reader(World& world, ReportLimits& limits)
      : world(world), limits(limits), side(world.setup.online.arePartners() ? Side::own : Side::enemy) {}

  void operator()(const report::Joined& joined) {
    const UnitType* type = world.catalogue().unit(joined.kind);
    if (!type || type->family == Family::aircraft || type->family == Family::train) return;
    if (joined.side != side || !world.map.holds(joined.cell) || joined.number <= 0) return;
    if (world.units.byNumber(joined.number) || world.referee.dead().contains(joined.number)) return;
    if (world.units.count(side) >= MOST_UNITS) return;
    // Dozens of soldiers may get out of their vehicles at once.
    if (!type->infantry() && !limits.arrivals.take()) return;
    world.units.spawn({.kind = joined.kind,
                       .side = side,
                       .cell = joined.cell,
                       .controller = Controller::peer,
                       .number = joined.number});
    world.zones.unitJoined(world.map.zoneOf(joined.cell), joined.kind);
    world.vision.refresh();
  }

  void operator()(const report::SetOut& report) {
    Unit* unit = theirs(report.number);
    if (!unit) return;
    face(*unit, report.facing);
    UnitPath path;
    for (auto cell : report.path)
      if (world.map.holds(cell)) path.cells.push_back(cell);
    if (report.into && !(world.map.exists(report.into) && unit->type->infantry())) return halt(*unit);
    // If the path doesn't end at an entrance of the house, the soldier only follows the path. A later report
    // says when the soldier is inside.
    if (report.into && !path.cells.empty() &&
        std::ranges::count(world.map.entrances(world.map.building(report.into)), path.cells.back())) {
      path.purpose = PathPurpose::enterBuilding;
      path.building = report.into;
    }
    if (!path.cells.empty()) startPath(world, *unit, std::move(path));
  }

  // Corrects small differences between the devices before they grow.
  void operator()(const report::UnitPlace& report) {
    Unit* unit = theirs(report.number);
    const core::Cell cell = core::cellAt(report.at);
    if (!unit || !world.map.holds(cell)) return;
    if (!lacksHealing(*unit)) unit->hp = std::min(unit->hp, report.hp);
    const bool isElsewhere = unit->inTrench && unit->trenchCell != cell;
    // The unit stands at `report.at`. The report that it left its house, ship or trench may have been lost.
    if (unit->building || unit->carriedBy || isElsewhere) putAt(world, *unit, report.at);
    if (report.stepsLeft <= 0) {
      halt(*unit);
    } else if (unit->path && int(unit->path->cells.size() - unit->path->next) > report.stepsLeft) {
      unit->path->next = unit->path->cells.size() - std::size_t(report.stepsLeft);
      unit->path->aim = std::max(unit->path->aim, unit->path->next);
    }
    face(*unit, report.facing);
    moveTo(world, *unit, report.at);
  }

  void operator()(const report::HitPoints& report) {
    if (report.hp <= 0) return (*this)(report::Died{report.number});
    if (Unit* unit = alive(report.number); unit && !lacksHealing(*unit)) hurt(*unit, report.hp);
  }

  // The other device has counted the hit. The player has to see it, too.
  void hurt(Unit& unit, float hp) {
    if (hp >= unit.hp) return;
    world.tell(event::UnitHit{unit.id, unit.hp - hp});
    unit.hp = hp;
  }

  void operator()(const report::Died& report) {
    Unit* unit = alive(report.number);
    if (!unit ||
        (report.leaves && unit->controller != Controller::peer && unit->controller != Controller::script))
      return;
    if (unit->controller != Controller::peer && !limits.deaths.take()) return;
    hurt(*unit, 0);
    unit->isReportedDead = true;
    if (report.leaves)
      removeFromBattle(world, *unit);
    else
      killUnit(world, *unit);
  }

  void operator()(const report::InBuilding& report) {
    Unit* unit = soldier(report.number);
    if (!unit) return;
    if (!report.building) return void(comeOut(world, *unit));
    if (!world.map.exists(report.building) || unit->building) return;
    const Building& house = world.map.building(report.building);
    // First move the soldier to the nearest entrance, because a soldier in a house counts for the zone of the
    // entrance.
    const auto away = [&](core::Cell door) { return screenDistance(core::centre(door), unit->at); };
    const auto doors = world.map.entrances(house);
    if (!doors.empty()) moveTo(world, *unit, core::centre(*std::ranges::min_element(doors, {}, away)));
    startPath(world, *unit, {.purpose = PathPurpose::enterBuilding, .building = report.building});
  }

  void operator()(const report::BuildingLost& report) {
    if (!world.map.exists(report.building)) return;
    Building& house = world.map.building(report.building);
    if (house.isDestroyed) return;
    house.isReportedLost = true;
    hitBuilding(world, report.building, house.hp + 1);
  }

  void operator()(const report::InTrench& report) {
    Unit* unit = soldier(report.number);
    if (!unit) return;
    const auto trenches = world.map.trenches();
    if (!report.trench || report.trench.index >= trenches.size()) return leavePlace(world, *unit);
    const auto& cells = trenches[report.trench.index].cells;
    if (report.place < 0 || report.place >= int(cells.size())) return;
    TrenchCell& place = *world.map.trenchCell(cells[std::size_t(report.place)].cell);
    if (unit->inTrench && unit->trenchCell == place.cell) return;
    reserveTrenchCell(world, *unit, report.trench, place);
    startPath(world, *unit, {.purpose = PathPurpose::enterTrench});
  }

  void operator()(const report::Aboard& report) {
    Unit *unit = theirs(report.number), *ship = theirs(report.ship);
    if (!unit || unit->carriedBy || unit->type->ship || !ship || !ship->type->transportShip || ship->isFull())
      return;
    halt(*unit);
    board(world, *unit, *ship);
  }

  void operator()(const report::Landed& report) {
    if (Unit* ship = theirs(report.ship)) landTroops(world, *ship);
  }

  void operator()(const report::Hooked& report) {
    Unit *tractor = theirs(report.tractor), *gun = theirs(report.gun);
    if (!tractor) return;
    // Releases the tractor's previous gun. The report about its release may have been lost.
    if (!gun || tractor->pulls != gun->id) unhook(world, *tractor);
    if (!gun || gun == tractor || gun->pulledBy) return;
    hook(world, *tractor, *gun);
    couple(*tractor, *gun, std::max(report.bar, 1.f));  // with the distance on the other device
  }

  void operator()(const report::Dug& report) {
    Unit* unit = theirs(report.number);
    if (!unit || !unit->type->digsIn || unit->dug == report.in) return;
    // When a tank leaves its hole, its new path may have arrived before this report.
    if (report.in) halt(*unit);
    setDug(*unit, report.in);
  }

  void operator()(const report::Lying& report) {
    Unit* unit = theirs(report.number);
    if (!unit || !unit->canLieDown() || unit->liesByOrder() == report.down) return;
    report.down ? lieDown(*unit) : getUp(*unit);
    world.vision.refresh(*unit);
  }

  void operator()(const report::Aimed& report) {
    Unit *unit = theirs(report.number), *target = alive(report.target);
    if (unit && target && target->side != unit->side && unit->target != target->id) aimAt(*unit, target->id);
  }

  void operator()(const report::Deployed& report) {
    Unit* unit = theirs(report.number);
    if (unit && unit->type->deployable()) setDeployed(*unit, report.ready);
  }

  void operator()(const report::Raised& report) {
    Unit* unit = theirs(report.number);
    if (!unit || !unit->type->rocketLauncher) return;
    face(*unit, report.facing);
    unit->act(report.up ? Action::raised : Action::idle);
  }

  void operator()(const report::FiredAtCell& report) {
    Unit* unit = theirs(report.number);
    if (!unit || !unit->type->firesAtCells() || !world.map.holds(report.cell)) return;
    if (unit->reload.gun > unit->type->gun.delayMs / 2) return;  // an honest salvo isn't so much too early
    face(*unit, report.facing);
    fireAtCell(world, *unit, report.cell, report.seed);
  }

  void operator()(const report::MineLaid& report) {
    if (report.side != side || !world.map.holds(core::cellAt(report.at))) return;
    // Ignores a mine that was already reported.
    for (const Mine& mine : world.mines.all())
      if (mine.laidBy == Controller::peer && screenDistance(mine.at, report.at) < 1) return;
    const UnitType* mine = world.catalogue().unit(core::unit::MINE);
    if (mine && limits.arrivals.take())
      world.mines.lay(side, report.at, std::min(report.damage, mine->gun.damage), Controller::peer);
  }

  void operator()(const report::Raid& report) {
    const int count = std::clamp(report.count, 1, 20);
    if (!world.map.holds(report.target) || !mayFly(report, count)) return;
    battle::Raid raid{.type = &typeOf(report.kind), .side = side, .targets = {report.target}};
    raid.count = count;
    for (auto cell : report.landingCells)
      if (world.map.holds(cell)) raid.landingCells.push_back(cell);
    raid.group = report.group;
    raid.controller = Controller::peer;
    raid.numbersAfter = std::max(report.numbersAfter, 0);
    raid.seed = report.seed;
    world.air.callRaid(std::move(raid));
  }

  void operator()(const report::Patrol& report) {
    if (!mayFly(report, 1)) return;
    world.air.callPatrol(typeOf(report.kind), side, report.seed, Controller::peer);
  }

  // Ignored between partners: they lose when both armies are gone, which the host notices itself.
  void operator()(const report::Beaten& report) {
    if (world.setup.online.arePartners()) return;
    world.referee.end(report.surrenders ? EndReason::winSurrender : EndReason::winArmy);
  }

  void operator()(report::Score report) {
    if (report.end != EndReason::none && !world.referee.over()) {
      for (const int number : report.dead) (*this)(report::Died{number});
      const bool areDead = std::ranges::none_of(report.dead, [&](int number) { return alive(number); });
      // An end that can't be true yet comes again.
      if (!areDead || !mayEnd(report.end)) report.end = EndReason::none;
    }
    world.referee.receiveScore(report);
  }

 private:
  // The host decides how the battle ends. But a living army isn't lost, and no battle is lost at once.
  bool mayEnd(EndReason reason) const {
    if (reason == EndReason::loseArmy)
      return std::ranges::none_of(world.units.of(Side::own),
                                  [](Unit* unit) { return unit->alive() && unit->isStarter; });
    return isVictory(reason) || world.referee.proposedEnd() == reason || world.now > EARLIEST_DEFEAT * 1000;
  }
  Unit* alive(int number) {
    Unit* unit = number > 0 ? world.units.byNumber(number) : nullptr;
    return unit && unit->alive() ? unit : nullptr;
  }
  // Both devices heal a unit, but not at the same moment. So a report of its hit points may be older than what was
  // healed here. If this device counts the hits on the unit, it doesn't need the report.
  bool lacksHealing(const Unit& unit) const { return unit.healedMs > 0 && countsHit(world, &unit); }
  Unit* theirs(int number) {
    Unit* unit = alive(number);
    return unit && unit->controller == Controller::peer ? unit : nullptr;
  }
  Unit* soldier(int number) {
    Unit* unit = theirs(number);
    return unit && unit->type->infantry() ? unit : nullptr;
  }
  bool mayFly(const auto& flight, int planes) {
    const UnitType* type = world.catalogue().unit(flight.kind);
    return type && type->family == Family::aircraft && flight.side == side &&
           !limits.flights.contains(flight.seed) && limits.arrivals.take(planes) &&
           limits.flights.insert(flight.seed).second;
  }
  const UnitType& typeOf(int kind) { return world.units.type(world.armyOf(side, Controller::peer), kind); }
  void face(Unit& unit, int facing) {
    if (facing >= 1 && facing <= FACINGS && !unit.type->infantry()) setFacing(world, unit, facing);
  }

  World& world;
  ReportLimits& limits;
  const Side side;  // of the other player's units on this device
};
}

void applyReport(World& world, ReportLimits& limits, const Report& report) {
  // After the battle has stopped, only Score is still read: with it, the two devices agree on the end.
  if (world.stopped && !std::holds_alternative<report::Score>(report)) return;
  std::visit(Reader(world, limits), report);
}

}
