#include "battle/peer/apply_report.h"

#include <algorithm>

#include "battle/air_support.h"
#include "battle/blast.h"
#include "battle/damage.h"
#include "battle/fire.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/movement.h"
#include "battle/peer/report_validator.h"
#include "battle/peer/score_validator.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {

namespace {
constexpr int MOST_UNITS = 300;  // living units of the other player; a real army has fewer
constexpr int MOST_PLANES = 50;

// Applies the reports. The other device decides everything about its own player's units. It may also report
// damage and deaths of all other units.
class Reader {
 public:
  Reader(World& world, ReportValidator& validator, ScoreValidator& scoreValidator)
      : world(world),
        validator(validator),
        scoreValidator(scoreValidator),
        side(world.setup.online.arePartners ? Side::own : Side::enemy) {}

  void operator()(const report::Joined& joined) {
    const UnitType* type = world.catalogue().unit(joined.kind);
    if (!type || type->family == Family::aircraft || type->family == Family::train) return;
    if (joined.side != side || !world.map.holds(joined.cell) || joined.number <= 0) return;
    if (world.units.byNumber(joined.number) || world.referee.dead().contains(joined.number)) return;
    if (world.units.count(side) >= MOST_UNITS || !validator.mayJoin(*type, core::centre(joined.cell))) return;
    world.units.spawn({.kind = joined.kind,
                       .side = side,
                       .cell = joined.cell,
                       .group = joined.group,
                       .origin = Origin::peer,
                       .number = joined.number});
    world.vision.refresh();
  }

  void operator()(const report::SetOut& told) {
    Unit* unit = theirs(told.number);
    if (!unit) return;
    face(*unit, told.facing);
    UnitPath path;
    for (auto cell : told.path)
      if (world.map.holds(cell)) path.cells.push_back(cell);
    if (told.into && !(exists(told.into) && unit->type->infantry())) return halt(*unit);
    // If the path doesn't end at the house, the soldier only walks to its end. A later report says when the
    // soldier is inside.
    if (told.into && !path.cells.empty() &&
        std::ranges::count(world.map.entrances(world.map.building(told.into)), path.cells.back())) {
      path.purpose = PathPurpose::enterBuilding;
      path.building = told.into;
    }
    if (!path.cells.empty()) startPath(world, *unit, std::move(path));
  }

  // Corrects small differences between the devices before they grow.
  void operator()(const report::Stands& told) {
    if (world.referee.dead().contains(told.number)) return world.tell(event::SpokenOfDead{told.number});
    Unit* unit = theirs(told.number);
    const core::Cell cell = core::cellAt(told.at);
    if (!unit || !world.map.holds(cell) || !validator.mayStand(*unit, told.at)) return;
    unit->hp -= validator.harm(*unit, unit->hp - told.hp);
    const bool isElsewhere = unit->inTrench && unit->trenchCell != cell;
    // Takes the unit out of its house, ship or trench if the report about that was lost.
    if (unit->building || unit->ship || isElsewhere) putAt(world, *unit, told.at);
    if (told.stepsLeft <= 0) {
      halt(*unit);
    } else if (unit->path && int(unit->path->cells.size() - unit->path->next) > told.stepsLeft) {
      unit->path->next = unit->path->cells.size() - std::size_t(told.stepsLeft);
      unit->path->aim = std::max(unit->path->aim, unit->path->next);
    }
    face(*unit, told.facing);
    moveTo(world, *unit, told.at);
  }

  void operator()(const report::HitPoints& told) {
    if (told.hp <= 0) return (*this)(report::Died{told.number});
    Unit* unit = alive(told.number);
    if (unit) unit->hp -= validator.harm(*unit, unit->hp - told.hp);
  }

  void operator()(const report::Died& told) {
    Unit* unit = alive(told.number);
    if (!unit || (told.leaves && unit->origin != Origin::peer && unit->origin != Origin::script)) return;
    unit->hp -= validator.harm(*unit, unit->hp);
    if (unit->hp > 0) return;
    unit->isReportedDead = true;
    if (told.leaves)
      removeFromBattle(world, *unit);
    else
      killUnit(world, *unit, unit->lastBy);
  }

  void operator()(const report::InBuilding& told) {
    Unit* unit = soldier(told.number);
    if (!unit) return;
    if (!told.building) return void(comeOut(world, *unit));
    if (!exists(told.building) || unit->building) return;
    const Building& house = world.map.building(told.building);
    if (!validator.mayStand(*unit, core::centre(house.level->cell))) return;
    // Move the soldier to the nearest entrance first. A soldier in a house counts for the zone of the cell
    // from which it went in.
    const auto away = [&](core::Cell door) { return screenDistance(core::centre(door), unit->at); };
    const auto doors = world.map.entrances(house);
    if (!doors.empty()) moveTo(world, *unit, core::centre(*std::ranges::min_element(doors, {}, away)));
    startPath(world, *unit, {.purpose = PathPurpose::enterBuilding, .building = told.building});
  }

  void operator()(const report::BuildingLost& told) {
    if (!exists(told.building)) return;
    Building& house = world.map.building(told.building);
    if (house.isDestroyed || !validator.mayRaze(house)) return;
    house.isReportedLost = true;
    hitBuilding(world, told.building, house.hp + 1);
  }

  void operator()(const report::InTrench& told) {
    Unit* unit = soldier(told.number);
    if (!unit) return;
    const auto trenches = world.map.trenches();
    if (!told.trench || told.trench.index >= trenches.size()) return leavePlace(world, *unit);
    const auto& cells = trenches[told.trench.index].cells;
    if (told.place < 0 || told.place >= int(cells.size())) return;
    TrenchCell& place = *world.map.trenchCell(cells[std::size_t(told.place)].cell);
    if (unit->inTrench && unit->trenchCell == place.cell) return;
    if (!validator.mayStand(*unit, core::centre(place.cell))) return;
    leavePlace(world, *unit);
    place.holder = unit->id;
    unit->trench = told.trench;
    unit->trenchCell = place.cell;
    startPath(world, *unit, {.purpose = PathPurpose::enterTrench});
  }

  void operator()(const report::Aboard& told) {
    Unit *unit = theirs(told.number), *ship = theirs(told.ship);
    if (!unit || unit->ship || unit->type->ship || !ship || !ship->type->transportShip || ship->isFull())
      return;
    if (!validator.mayStand(*unit, ship->at)) return;
    leavePlace(world, *unit);
    halt(*unit);
    unit->ship = ship->id;
    ship->aboard.push_back(unit->id);
  }

  void operator()(const report::Landed& told) {
    if (Unit* ship = theirs(told.ship)) landTroops(world, *ship);
  }

  void operator()(const report::Hooked& told) {
    Unit *tow = theirs(told.tow), *gun = theirs(told.gun);
    if (!tow) return;
    // Unhooks the previous gun, even if the report about that was lost.
    if (!gun || tow->load != gun->id) unhook(world, *tow);
    if (!gun || gun == tow || gun->tow || !validator.mayStand(*gun, tow->at)) return;
    hook(world, *tow, *gun);
    gun->towBar = std::max(told.bar, 1.f);
  }

  void operator()(const report::Dug& told) {
    Unit* unit = theirs(told.number);
    if (!unit || !unit->type->digsIn || unit->dug == told.in) return;
    if (told.in) halt(*unit);  // a tank that comes out keeps the path that it got meanwhile
    unit->diggingMs = 0;
    unit->dug = told.in;
  }

  void operator()(const report::Deployed& told) {
    Unit* unit = theirs(told.number);
    if (unit && unit->type->deployable()) unit->deployed = told.ready;
  }

  void operator()(const report::Raised& told) {
    Unit* unit = theirs(told.number);
    if (!unit || !unit->type->launcher) return;
    face(*unit, told.facing);
    unit->act(told.up ? Action::raised : Action::idle);
  }

  void operator()(const report::FiredAtCell& told) {
    Unit* unit = theirs(told.number);
    if (!unit || !unit->type->firesAtCells() || !world.map.holds(told.cell)) return;
    if (!validator.mayShell(*unit, told.cell)) return;
    face(*unit, told.facing);
    fireAtCell(world, *unit, told.cell, told.seed);
  }

  void operator()(const report::MineLaid& told) {
    if (told.side != side || !world.map.holds(core::cellAt(told.at))) return;
    // Ignores a mine that was already reported.
    for (const Mine& mine : world.mines.all())
      if (mine.origin == Origin::peer && screenDistance(mine.at, told.at) < 1) return;
    if (validator.mayMine(told.at, told.damage)) world.mines.lay(side, told.at, told.damage, Origin::peer);
  }

  void operator()(const report::Raid& told) {
    if (validator.knows(told.seed) || !world.map.holds(told.target)) return;
    if (!mayFly(told.kind, told.side, told.count)) return;
    validator.flies(told.seed);
    validator.strikesAt(core::centre(told.target), *world.catalogue().unit(told.kind), told.count);
    battle::Raid raid{.type = &world.units.type(side, told.kind), .side = side, .targets = {told.target}};
    raid.count = std::clamp(told.count, 1, 20);
    for (auto cell : told.formation)
      if (world.map.holds(cell)) raid.formation.push_back(cell);
    raid.group = told.group;
    raid.origin = Origin::peer;
    raid.numbersAfter = std::max(told.numbersAfter, 0);
    raid.seed = told.seed;
    world.air.call(std::move(raid));
  }

  void operator()(const report::Patrol& told) {
    if (validator.knows(told.seed) || !mayFly(told.kind, told.side, 1)) return;
    validator.flies(told.seed);
    world.air.patrol(world.units.type(side, told.kind), side, told.seed, Origin::peer);
  }

  // Ignored between partners: they lose together, and the host detects that itself.
  void operator()(const report::Beaten& told) {
    if (world.setup.online.arePartners) return;
    world.referee.end(told.surrenders ? EndReason::winSurrender : EndReason::winArmy);
  }

  void operator()(report::Score told) {
    if (world.referee.over() || scoreValidator.isTrue(told))  // over: the host repeats the end
      world.referee.receiveScore(told);
    else
      world.isCheated = true;
  }

 private:
  Unit* alive(int number) {
    Unit* unit = number > 0 ? world.units.byNumber(number) : nullptr;
    return unit && unit->alive() ? unit : nullptr;
  }
  Unit* theirs(int number) {
    Unit* unit = alive(number);
    return unit && unit->origin == Origin::peer ? unit : nullptr;
  }
  Unit* soldier(int number) {
    Unit* unit = theirs(number);
    return unit && unit->type->infantry() ? unit : nullptr;
  }
  bool exists(BuildingId id) const { return id && id.index < world.map.buildings().size(); }
  bool mayFly(int kind, Side by, int count) const {
    const UnitType* type = world.catalogue().unit(kind);
    return type && type->family == Family::aircraft && by == side &&
           world.air.planes().size() < std::size_t(MOST_PLANES) && validator.mayFly(*type, count);
  }
  void face(Unit& unit, int facing) {
    if (facing < 1 || facing > FACINGS || unit.type->infantry() || unit.hull.facing() == facing) return;
    unit.turret.by(facing - unit.hull.facing());
    unit.hull.set(facing);
    unit.viewChanged = true;
    world.vision.refresh();
  }

  World& world;
  ReportValidator& validator;
  ScoreValidator& scoreValidator;
  const Side side;  // of the other player's units on this device
};
}

void applyReport(World& world, ReportValidator& validator, ScoreValidator& scoreValidator,
                 const Report& report) {
  if (world.isCheated) return;
  validator.reportReceived();
  // When the battle has stopped, only the reports about its end still count.
  if (world.stopped && !std::holds_alternative<report::Score>(report)) return;
  std::visit(Reader(world, validator, scoreValidator), report);
}

}
