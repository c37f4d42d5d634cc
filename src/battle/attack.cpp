#include "battle/attack.h"

#include "battle/barrage.h"
#include "battle/constants.h"
#include "battle/map.h"
#include "battle/movement.h"
#include "battle/path_queue.h"
#include "battle/targets.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {
namespace {

// A path to a cell near `around` from which the unit can hit the target.
std::optional<Path> pathToFire(World& world, const Unit& unit, const Unit& target, core::Cell around) {
  constexpr int FARTHEST = 14, MOST_SEARCHES = 6;
  const Mover mover = moverOf(*unit.type);
  const float reach = unit.type->reach() * FULL_DAMAGE_RANGE_SHARE;
  int searches = 0;
  std::optional<Path> path;
  nearestCell(around, FARTHEST, [&](core::Cell cell) {
    const core::MapPoint at = core::centre(cell);
    if (cell == unit.cell || !world.map.passable(cell, mover)) return false;
    if (fireDistance(world, at, target.at) > reach || !hasLineOfFire(world, at, {}, target)) return false;
    path = world.pathQueue.finder.find(
        {.from = unit.cell, .to = cell, .mover = mover, .expansions = world.rules.pathExpansions});
    return path || ++searches == MOST_SEARCHES;
  });
  return path;
}

// For long-range guns and launchers. If the target is near enough, the unit stops and, if `attack.shells` is
// set, starts a barrage. For a target out of sight, the cell `unseenAt` counts instead. Returns false if the
// unit is still too far away.
bool stopAndShell(World& world, Unit& unit, AttackOrder attack, const Unit& target,
                  std::optional<core::Cell> unseenAt = {}) {
  const core::MapPoint at = unseenAt ? core::centre(*unseenAt) : target.at;
  if (screenDistance(unit.at, at) > unit.type->gun.range * FULL_DAMAGE_RANGE_SHARE) return false;
  halt(unit);
  if (attack.shells) startBarrage(unit, unseenAt ? *unseenAt : shellTarget(world, target), target.id);
  return true;
}

// A share of the attacker's range. If its target is nearer than this, the attacker stops even beside another
// unit.
constexpr float NEAR_ENOUGH = 0.5f;

// Whether a standing unit of the same side is so near that `unit` has no room to stop.
bool lacksRoom(const World& world, const Unit& unit) {
  const float room = unit.type->infantry() ? 24 : 80;
  bool taken = false;
  world.units.near(unit.side, unit.at, room, [&](const Unit& other) {
    taken = taken || (&other != &unit && !other.path && !other.isInside() &&
                      other.type->infantry() == unit.type->infantry());
  });
  return taken;
}

}

bool stopToFire(World& world, Unit& unit) {
  const UnitPath& path = *unit.path;
  const Unit* target = world.units.target(unit.attack->target);
  const bool isSeen = target && isLocated(world, unit.side, *target);
  if (unit.type->firesAtCells())
    return target && stopAndShell(world, unit, *unit.attack, *target, isSeen ? std::nullopt : path.goal());
  const float reach = unit.type->reach(), full = reach * FULL_DAMAGE_RANGE_SHARE;
  if (!target) {
    if (fireDistance(world, unit.at, core::centre(path.cells.back())) > full || lacksRoom(world, unit))
      return false;
    halt(unit);
    return true;
  }
  if (!isSeen) return false;
  const float away = fireDistance(world, unit.at, target->at);
  // While a house or wall stops its shots, the unit fires at others on its way.
  if (away > reach || !hasLineOfFire(world, unit, *target)) return false;
  if (unit.target != target->id) aimAt(unit, target->id);
  if (away > full) return false;
  if (away >= reach * NEAR_ENOUGH && lacksRoom(world, unit)) return false;
  halt(unit);
  attackFromHere(unit, target->id);
  return true;
}

void closeIn(World& world, Unit& unit, AttackOrder attack, const Unit& target) {
  constexpr int MOST_TRIES = 4;
  if (unit.speed() <= 0 && !unit.isDiggingOut()) return;
  if (unit.type->firesAtCells() && stopAndShell(world, unit, attack, target)) return;
  const float away = fireDistance(world, unit.at, target.at), reach = unit.type->reach();
  const bool isHidden = attack.tries > 0 && !isLocated(world, unit.side, target);  // a ship in the dark
  if (!isHidden && away <= reach && hasLineOfFire(world, unit, target))
    return attackFromHere(unit, target.id);
  if (attack.tries >= MOST_TRIES) return;
  auto path = !isHidden && away <= reach * 2 ? pathToFire(world, unit, target, unit.cell) : std::nullopt;
  if (!path) path = pathToFire(world, unit, target, target.cell);
  if (!path) return;
  ++attack.tries;
  startPath(world, unit, {.cells = std::move(*path)}, attack);
  world.tell(event::SetOut{unit.id});
}

void arriveToAttack(World& world, Unit& unit, const AttackOrder& attack) {
  const Unit* target = world.units.target(attack.target);
  if (!target) return;
  if (isLocated(world, unit.side, *target))
    closeIn(world, unit, attack, *target);
  else if (attack.tries == 0 && fireDistance(world, unit.at, target->at) <= unit.type->reach())
    attackFromHere(unit, target->id);  // the unit turns to look for the unseen target
}

void pursue(World& world, Unit& unit, const Unit& target) {
  if (unit.attack && unit.attack->target == target.id && unit.controller != Controller::peer && !unit.path &&
      unit.speed() > 0)
    world.pathQueue.add({.unit = unit.id,
                         .to = target.cell,
                         .mover = moverOf(*unit.type),
                         .attack = AttackOrder{.target = target.id, .tries = 1}});
}

void seekHiddenTarget(World& world, Unit& unit, const Unit& target, float ms) {
  const bool looks =
      unit.isUnderWay() || unit.turnRate() <= 0 || turnHull(world, unit, unit.facingTo(target.at), ms);
  if (!looks || (!unit.isUnderWay() && unit.viewChanged)) return;
  pursue(world, unit, target);
  dropTarget(unit);
}

}
