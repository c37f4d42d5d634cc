#include "battle/movement.h"

#include <utility>

#include "battle/attack.h"
#include "battle/blast.h"
#include "battle/damage.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/occupancy.h"
#include "battle/path_queue.h"
#include "battle/posture.h"
#include "battle/referee.h"
#include "battle/towing.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {
namespace {

constexpr float REACHED = 12;  // a unit this close to a cell (screenDistance()) heads for the next cell
constexpr std::size_t LOOK_AHEAD = 24;

core::MapPoint pointOf(const UnitPath& path, std::size_t index) {
  const core::MapPoint at = core::centre(path.cells[index]);
  const bool exact = path.purpose == PathPurpose::enterTrench && index + 1 == path.cells.size();
  return exact ? at : at + path.lane;
}

// Whether a unit can go in a straight line from one point to the other.
bool isWayFree(const World& world, core::MapPoint from, core::MapPoint to, Mover mover) {
  const core::MapPoint way = to - from;
  const int steps = int(std::max(std::abs(way.x), std::abs(way.y)) / (core::TILE / 4)) + 1;
  for (int i = 1; i <= steps; ++i) {
    const float part = float(i) / float(steps);
    if (!world.map.passable(core::cellAt(from + way * part), mover)) return false;
  }
  return true;
}

// Takes a shortcut: the unit heads for the farthest of the next LOOK_AHEAD cells of its path that it can reach
// in a straight line.
void chooseAim(const World& world, const Unit& unit, UnitPath& path) {
  path.aim = path.next;
  const std::size_t last = std::min(path.cells.size() - 1, path.next + LOOK_AHEAD);
  for (std::size_t i = last; i > path.next; --i) {
    if (isWayFree(world, unit.at, pointOf(path, i), moverOf(*unit.type))) {
      path.aim = i;
      return;
    }
  }
}

void crushUnder(World& world, const Unit& unit) {
  if (unit.type->infantry()) return;
  world.blasts.destroyOn(unit.cell, false);
  core::Cell last = unit.cell;
  for (const core::MapPoint corner : unit.type->outline[std::size_t(unit.hull.facing() - 1)]) {
    const core::Cell cell = core::cellAt(unit.at + corner);
    if (cell != last) world.blasts.destroyOn(last = cell, false);
  }
}

void enterCell(World& world, Unit& unit, core::Cell cell) {
  const core::Cell from = unit.cell;
  if (from == cell) return;
  unit.cell = cell;
  unit.lookAround = true;
  world.units.updateSquare(unit);
  world.vision.refresh(unit);
  crushUnder(world, unit);
  world.tell(event::UnitMoved{unit.id, from, cell});
  world.referee.unitMoved(unit);
}

// Carries out what the mission script wants at the end of the path.
void finishDuty(World& world, Unit& unit) {
  Duty& duty = *unit.duty;
  if (duty.leavesAtEnd()) return removeFromBattle(world, unit);
  if (std::exchange(duty.bringsGun, false)) {
    duty.kind = core::EventKind::none;
    duty.start.reset();
    unhook(world, unit);
  }
  if (unit.type->minelayer && duty.mines > 0) startLayingMine(world, unit);
}

void arrive(World& world, Unit& unit) {
  const UnitPath path = std::move(*unit.path);
  const std::optional<AttackOrder> attack = std::exchange(unit.attack, std::nullopt);
  unit.path.reset();
  unit.lookAround = true;
  if (unit.action == Action::moving) unit.act(Action::idle);
  setDeployedWithoutOrder(unit, true);
  if (attack) arriveToAttack(world, unit, *attack);
  switch (path.purpose) {
    case PathPurpose::enterBuilding:
      enterBuilding(world, unit, path.building);
      break;
    case PathPurpose::enterTrench:
      if (unit.trench) enterTrench(world, unit);
      break;
    case PathPurpose::board:
      if (Unit* ship = world.units.alive(path.unit);
          ship && ship->docked && ship->cell == path.shipCell && !ship->isFull())
        board(world, unit, *ship);
      break;
    case PathPurpose::dock:
      dock(world, unit);
      break;
    case PathPurpose::hook:
      if (Unit* gun = world.units.alive(path.unit); gun && !gun->pulledBy && gun->cell == unit.cell)
        return hook(world, unit, *gun);
      break;
    default:
      break;
  }
  if (unit.duty) finishDuty(world, unit);
}

// Before the end of its path, an attacker stops where it can fire, and a tractor where it can hook its gun.
// Returns false if the unit moves on.
bool stopEarly(World& world, Unit& unit) {
  if (unit.attack) return stopToFire(world, unit);
  if (unit.path->purpose != PathPurpose::hook) return false;
  Unit* gun = world.units.alive(unit.path->unit);
  if (!gun || gun->pulledBy || !unit.near(*gun, gun->type->towingDistance)) return false;
  hook(world, unit, *gun);
  return true;
}

}

void moveTo(World& world, Unit& unit, core::MapPoint to) {
  unit.at = to;
  const core::Cell cell = core::cellAt(to);
  if (cell != unit.cell && world.map.holds(cell)) enterCell(world, unit, cell);
}

bool canReachAim(const World& world, const Unit& unit, core::MapPoint from) {
  return isWayFree(world, from, pointOf(*unit.path, unit.path->aim), moverOf(*unit.type));
}

void halt(Unit& unit) {
  unit.path.reset();
  unit.attack.reset();
  unit.lookAround = true;
  unit.turnTo.reset();
  unit.pauseMs = 0;
  if (unit.action == Action::moving) unit.act(Action::idle);
}

void startPath(World& world, Unit& unit, UnitPath path, std::optional<AttackOrder> attack) {
  if (!comeOut(world, unit)) return;
  // On the way to a trench, the unit keeps the cell that is reserved for it there.
  if (path.purpose != PathPurpose::enterTrench) leavePlace(world, unit);
  // A unit carries out its order at the end of its path. So a tank that is still getting out of its hole needs
  // a path even if it is already at its goal: the order has to wait until the tank is out.
  if (path.cells.empty() && unit.isDiggingOut()) path.cells = {unit.cell};
  const bool isThere = path.cells.empty();
  halt(unit);
  path.next = 0;
  unit.path = std::move(path);
  unit.attack = attack;
  if (isThere) return arrive(world, unit);
  setDeployedWithoutOrder(unit, false);
  unit.timers.untilCollisionCheck = 0;
  chooseAim(world, unit, *unit.path);
}

void pathNotFound(World& world, Unit& unit, const std::optional<AttackOrder>& attack) {
  if (!attack) return halt(unit);
  if (const Unit* target = world.units.target(attack->target)) closeIn(world, unit, *attack, *target);
}

void followPath(World& world, Unit& unit, float ms) {
  UnitPath& path = *unit.path;
  if (path.done()) return arrive(world, unit);
  if (unit.deployed && unit.type->deployable()) {  // a deployed gun can turn, but not drive
    turnHull(world, unit, unit.facingTo(pointOf(path, path.aim)), ms);
    return;
  }
  if (stopEarly(world, unit)) return;

  core::MapPoint goal = pointOf(path, path.aim);
  float left = screenDistance(unit.at, goal);
  if (left < REACHED && path.aim + 1 < path.cells.size()) {
    path.next = path.aim + 1;
    chooseAim(world, unit, path);
    goal = pointOf(path, path.aim);
    left = screenDistance(unit.at, goal);
  }

  const int facing = unit.facingTo(goal);
  const int off = left > 1 && unit.type->family != Family::train ? std::abs(unit.hull.gapTo(facing)) : 0;
  if (off) turnHull(world, unit, facing, ms);
  // A vehicle drives at full speed if its hull has at most one facing left to turn. With two facings left, it
  // drives at half speed. With more, it only turns.
  const float ease = off <= 1 || unit.type->infantry() ? 1.f : off == 2 ? 0.5f : 0.f;
  const float step = unit.speed() * ease * unit.pace * ms / 1000;
  if (step <= 0) return;
  if (unit.action == Action::idle || (unit.action == Action::shooting && unit.type->infantry()))
    unit.act(Action::moving);

  if (step >= left) {
    moveTo(world, unit, goal);
    path.next = path.aim + 1;
    if (path.done()) return arrive(world, unit);
    return chooseAim(world, unit, path);
  }
  const float part = step / left;
  moveTo(world, unit, unit.at + (goal - unit.at) * part);
  // Skip the cells of the path that the unit has passed on its shortcut.
  while (path.next < path.aim && screenDistance(unit.at, pointOf(path, path.next + 1)) <=
                                     screenDistance(unit.at, pointOf(path, path.next))) {
    ++path.next;
  }
}

void setFacing(World& world, Unit& unit, int facing) {
  const int turned = facing - unit.hull.facing();
  if (!turned) return;
  unit.hull.set(facing);
  unit.turret.turnBy(turned);
  unit.secondTurret.turnBy(turned);
  world.vision.refresh(unit);
}

bool turnHull(World& world, Unit& unit, int facing, float ms) {
  if (unit.type->family == Family::train) return true;  // trains never turn
  const int before = unit.hull.facing();
  bool there;
  if (unit.type->infantry()) {
    unit.hull.set(facing);
    there = true;
  } else {
    there = unit.hull.turn(facing, unit.turnRate() * ms / 1000);
  }
  const int turned = unit.hull.facing() - before;
  if (turned) {
    unit.turret.turnBy(turned);
    unit.secondTurret.turnBy(turned);
    world.vision.refresh(unit);
    crushUnder(world, unit);
  }
  return there;
}

void putAt(World& world, Unit& unit, core::MapPoint at) {
  leavePlace(world, unit);
  halt(unit);
  moveTo(world, unit, at);
  world.vision.refresh(unit);
}

}
