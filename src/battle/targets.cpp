#include "battle/targets.h"

#include "battle/air_support.h"
#include "battle/attack.h"
#include "battle/map.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {
namespace {

// Ground distance. If the direct line of fire is blocked, a parallel line this far to its left or right is
// enough. So a unit at the corner of a house can fire past the house, and can be hit there.
constexpr float BESIDE_LINE = 45;

// Locomotives and unarmed wagons are attacked last.
bool isCargo(const Unit& unit) { return unit.type->family == Family::train && !unit.type->armedWagon; }

// Shells at a train would also hurt the soldiers of this side beside it.
bool isNearSoldiers(const World& world, Side side, const Unit& train) {
  constexpr float BESIDE = 150;  // ground distance; the soldiers may come closer until the shell hits
  bool isNear = false;
  world.units.near(side, train.at, BESIDE,
                   [&](const Unit& unit) { isNear |= unit.type->infantry() && !unit.isInside(); });
  return isNear;
}

// Whether the gun can turn to the target. A dug-in tank without a turret only fires straight ahead.
bool canTurnTo(const Unit& unit, const Unit& target) {
  return !unit.dug || unit.type->mount == UnitType::Mount::turret ||
         unit.hull.gapTo(unit.facingTo(target.at)) == 0;
}

void keepOrDrop(World& world, Unit& unit, const Unit& target) {
  unit.hasLineOfFire = fireDistance(world, unit.at, target.at) <= unit.type->reachTo(*target.type) &&
                       canHit(world, unit, target);
  if (unit.hasLineOfFire) return;
  unit.target = {};
  pursue(world, unit, target);  // it has driven behind a house or out of range
}

}

bool canHit(const World& world, const Unit& unit, const Unit& target) {
  return canTurnTo(unit, target) && hasLineOfFire(world, unit, target);
}

bool hasLineOfFire(const World& world, const Unit& unit, const Unit& target) {
  return hasLineOfFire(world, unit.at, unit.building, target);
}

bool hasLineOfFire(const World& world, core::MapPoint from, BuildingId inside, const Unit& target) {
  const float away = groundDistance(from, target.at);
  const int parts = int(away / core::TILE);
  const core::MapPoint way = target.at - from;
  auto passes = [&](float aside) {
    const core::MapPoint start = from + core::MapPoint{-way.y, way.x} * aside;
    for (int i = 1; i < parts; ++i) {
      const float part = float(i) / float(parts);
      const core::Cell cell = core::cellAt(start + way * part);
      if (!world.map.is(cell, BLOCKS_FIRE) && (aside == 0 || world.map.holds(cell))) continue;
      const BuildingId house = world.map.buildingAt(cell);
      if (!house || (house != inside && house != target.building)) return false;
    }
    return true;
  };
  if (passes(0)) return true;
  return passes(BESIDE_LINE / away) || passes(-BESIDE_LINE / away);
}

float fireDistance(const World& world, core::MapPoint from, core::MapPoint to) {
  return world.rules.fireByScreenDistance ? screenDistance(from, to) : groundDistance(from, to);
}

bool sees(const World& world, const Unit& by, const Unit& other) {
  if (other.type->ranger && other.seenMs <= 0 && !other.building) return false;
  return world.vision.sees(by.side, other.cell);
}

bool isLocated(const World& world, Side by, const Unit& target) {
  return target.building || world.vision.sees(by, target.cell);
}

core::Cell shellTarget(World& world, const Unit& unit) {
  if (!unit.building) return unit.cell;
  const auto& base = world.map.building(unit.building).level->base;
  return base.empty() ? unit.cell : world.random.pick(base);
}

void chooseTarget(World& world, Unit& unit) {
  if (!unit.lookAround) return;
  unit.lookAround = false;
  const UnitType& type = *unit.type;
  const bool seeks = world.rules.unitsSeekTargets && (!type.artillery() || unit.deployed);
  const Unit* old = world.units.target(unit.target);
  if (old && (!isCargo(*old) || !seeks)) return keepOrDrop(world, unit, *old);
  unit.target = {};
  unit.hasLineOfFire = false;
  if (!seeks) return;

  // Soldiers prefer targets that their rifles can hurt. Of these, they take the one with the highest
  // number, usually the last that joined the battle, not the nearest one. So a squad tends to fire at the same
  // enemy. Without such a target, they take the nearest one, as all units do.
  const float reach = type.longestReach();
  if (reach <= 0) return;
  bool rifle = type.infantry() && type.lightGun;
  const Unit *nearest = nullptr, *soft = nullptr, *cargo = nullptr;
  float best = reach;
  world.units.near(other(unit.side), unit.at, reach, [&](const Unit& enemy) {
    if (isCargo(enemy)) {
      if (type.gun && (!cargo || enemy.number < cargo->number) && sees(world, unit, enemy) &&
          hasLineOfFire(world, unit, enemy) && !isNearSoldiers(world, unit.side, enemy))
        cargo = &enemy;
      return;
    }
    const float away = fireDistance(world, unit.at, enemy.at);
    if (away > type.reachTo(*enemy.type)) return;
    const bool nearer = away < best || (away == best && (!nearest || enemy.number > nearest->number));
    const bool softer =
        rifle && type.lightGun.damage > enemy.armour() && (!soft || enemy.number > soft->number);
    if ((!nearer && !softer) || !canTurnTo(unit, enemy)) return;
    if (!sees(world, unit, enemy) && !unit.wasHitInHoleBy(enemy.id)) return;
    if (!hasLineOfFire(world, unit, enemy)) return;
    if (softer) soft = &enemy;
    if (!nearer) return;
    best = away;
    nearest = &enemy;
  });
  const Unit* target = soft ? soft : nearest ? nearest : cargo;
  if (!target) return;
  unit.target = target->id;
  unit.isOrderedToFire = false;
  unit.hasLineOfFire = true;
}

void aimAt(Unit& unit, UnitId target) {
  unit.target = target;
  unit.isOrderedToFire = bool(target);
  unit.hasLineOfFire = false;
  unit.lookAround = true;
}

void attackFromHere(Unit& unit, UnitId target) {
  aimAt(unit, target);
  unit.attack = {.target = target};
}

void dropTarget(Unit& unit) { aimAt(unit, {}); }

void dropPlane(Unit& unit) { unit.plane = {}; }

void choosePlane(World& world, Unit& unit) {
  if (world.air.planes().empty() || unit.plane) return;
  for (const Plane& plane : world.air.planes()) {
    if (plane.side == unit.side || groundDistance(plane.at, unit.at) > unit.type->gun.range) continue;
    unit.plane = plane.id;
    return;
  }
}

}
