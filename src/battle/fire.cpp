#include "battle/fire.h"

#include "battle/air_support.h"
#include "battle/blast.h"
#include "battle/constants.h"
#include "battle/damage.h"
#include "battle/map.h"
#include "battle/movement.h"
#include "battle/path_queue.h"
#include "battle/posture.h"
#include "battle/projectiles.h"
#include "battle/targets.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {
namespace {

// splash() hurts soldiers up to this screenDistance() from the target.
constexpr float SPLASH = 50;
constexpr float SHOWN_MS = 1000, GUN_SHOWN_MS = 3000;
constexpr int LONGEST_STOP_MS = 2000;  // of a soldier after a shot
constexpr int SALVO = 5;
constexpr float SALVO_GAP_MS = 100;

enum class Barrel : bool { first, second };  // second: the gun of the second turret

// Whether the unit can aim at the target. To see a hidden target, a standing unit first turns towards it,
// because units see farther ahead than to the sides. If the target stays hidden, the unit drops it. If the
// unit was ordered to attack this target, it then drives there.
bool keepInSight(World& world, Unit& unit, const Unit& target, float ms) {
  if (isLocated(world, unit.side, target) || unit.wasHitInHoleBy(target.id)) return true;
  const bool looks =
      unit.moving() || unit.turnRate() <= 0 || turnHull(world, unit, unit.facingTo(target.at), ms);
  if (!looks || (!unit.moving() && unit.viewChanged)) return false;
  if (unit.orderedTarget == target.id && unit.origin != Origin::peer && !unit.path && unit.speed() > 0)
    world.paths.add({.unit = unit.id,
                     .to = target.cell,
                     .mover = moverOf(*unit.type),
                     .path = {.purpose = PathPurpose::attack, .unit = target.id, .tries = 1}});
  dropTarget(unit);
  return false;
}

bool hasWindow(const World& world, const Unit& soldier, const Unit& target) {
  const int side = sideToward(soldier.cell, target.cell);
  return !world.map.building(soldier.building).type->firePoints[std::size_t(side)].empty();
}

// Turns the weapon towards a point. True when it aims there.
bool aim(World& world, Unit& unit, core::MapPoint at, Barrel barrel, float ms) {
  const UnitType& type = *unit.type;
  const int facing = unit.facingTo(at);
  const float step = unit.turretRate() * ms / 1000;
  if (barrel == Barrel::second) return unit.secondTurret.turn(facing, step);
  if (type.mount == UnitType::Mount::turret) {
    // While the turret looks more than 90 degrees away from the bow, a standing ship turns its hull first.
    if (type.ship && !type.transportShip && std::abs(unit.hull.gapTo(unit.turret.facing())) > 4 &&
        !unit.moving() && !turnHull(world, unit, facing, ms)) {
      return false;
    }
    return unit.turret.turn(facing, step);
  }
  if (unit.moving()) return unit.hull.gapTo(facing) == 0;
  return turnHull(world, unit, facing, ms);
}

float gunHeading(const Unit& unit, Barrel barrel) {
  return barrel == Barrel::second                      ? unit.secondTurret.heading()
         : unit.type->mount == UnitType::Mount::turret ? unit.turret.heading()
                                                       : unit.hull.heading();
}

void show(Unit& unit, Action action) {
  unit.seenMs = SHOWN_MS;
  if (!unit.type->infantry() && unit.type->family != Family::artillery) return;
  unit.act(action);
}

// Damages soldiers of both sides near the target, but not the target itself.
void splash(World& world, const Unit& shooter, const Unit& target, float damage) {
  for (const Side side : {Side::own, Side::enemy}) {
    world.units.near(side, target.at, SPLASH * 2, [&](Unit& soldier) {
      if (!soldier.type->infantry() || &soldier == &target || &soldier == &shooter || soldier.isInside())
        return;
      const float away = screenDistance(soldier.at, target.at);
      if (away >= SPLASH) return;
      const float part = damage * (SPLASH - away) / SPLASH;
      if (part <= soldier.armour()) return;
      applyDamage(world, soldier, {part * soldier.exposure(), Attack::other, shooter.id});
      takeCover(soldier);
    });
  }
}

// The flame doesn't stop at the target. Damages the other units on its way, friends and enemies, but none in
// houses or ships.
void burnLine(World& world, const Unit& shooter, const Unit& target, const Gun& gun) {
  const int parts = int(gun.range / core::TILE);
  const float away = groundDistance(shooter.at, target.at);
  if (parts < 2 || away <= 0) return;
  std::array<core::Cell, 64> line;
  std::size_t length = 0;
  for (int i = 1; i < parts && length < line.size(); ++i) {
    const float part = gun.range * float(i) / float(parts) / away;
    const core::Cell cell = core::cellAt(shooter.at + (target.at - shooter.at) * part);
    if (world.map.holds(cell)) line[length++] = cell;
  }
  auto end = line.begin() + std::ptrdiff_t(length);
  for (const Side side : {Side::own, Side::enemy}) {
    world.units.near(side, shooter.at, gun.range, [&](Unit& unit) {
      if (&unit == &target || &unit == &shooter || unit.isInside()) return;
      if (std::find(line.begin(), end, unit.cell) == end) return;
      applyDamage(world, unit, {gun.damage, Attack::smallArms, shooter.id});
    });
  }
}

// The damage of a direct hit. `left`: the share that is left at this distance.
float directDamage(const Gun& gun, const Unit& target, float armourFactor, float left) {
  return gun.damage > target.armour() * armourFactor ? gun.damage * (2 - armourFactor) * left : 0;
}

// Damages the target of a shot that has no flight time.
void strike(World& world, Unit& unit, Unit& target, Barrel barrel) {
  const Gun& gun = unit.type->gun;
  const float away = fireDistance(world, unit.at, target.at);
  const float left = falloff(away, gun.range * MAX_DAMAGE_FIRE_DISTANCE);
  const bool shell = gun.munition == Munition::shell;
  if (shell) {
    world.tell(event::Burst{target.at, 0, gun.munition});
    if (!target.building && !target.type->ship) world.blasts.crater(target.at);
  } else if (gun.munition == Munition::autocannon && (target.building || !target.type->infantry())) {
    world.tell(event::Sparks{target.id, bool(target.building)});
  }

  float damage = 0;
  if (target.building) {
    if (gun.damage > world.map.building(target.building).type->armor) {
      hitBuilding(world, target.building, gun.damage * left);
      damage = gun.damage * left * world.rules.damageShareInHouses;
    }
  } else {
    damage = directDamage(gun, target, armourFactor(gunHeading(unit, barrel), target.hull.heading()), left);
    if (gun.munition != Munition::autocannon) splash(world, unit, target, damage);
    damage *= target.exposure();
    takeCover(target);
    if (target.deployed && target.type->artillery()) damage /= 2;  // its shield helps in all directions
  }
  if (gun.munition == Munition::flame) {
    damage = gun.damage;
    burnLine(world, unit, target, gun);
  }
  if (target.alive() && (damage > 0 || !target.building)) {
    applyDamage(world, target, {damage, barrel == Barrel::second ? Attack::other : Attack::tank, unit.id});
  }
}

// Flak isn't exact against ground targets: more than half of the shots burst on a cell beside the target.
void fireFlak(World& world, Unit& unit, Unit& target) {
  core::Cell cell = shellTarget(world, target);
  if (world.random.whole(1, 3) != 1) {
    cell = cell + core::Cell{world.random.whole(-1, 1), world.random.whole(-1, 1)};
  }
  if (!world.map.holds(cell)) return;
  world.blasts.blast({.at = cell,
                      .damage = unit.type->gun.damage,
                      .munition = Munition::flak,
                      .by = unit.id,
                      .side = unit.side,
                      .antiAir = true});
}

void fireAtPlane(World& world, Unit& unit, float ms) {
  Plane* plane = world.air.find(unit.plane);
  const Gun& gun = unit.type->gun;
  if (!plane || groundDistance(plane->at, unit.at) > gun.range) {
    dropPlane(unit);
    unit.lookAround = true;
    return;
  }
  if (!aim(world, unit, plane->at, Barrel::first, ms) || unit.reload.gun > 0) return;
  unit.reload.gun = gun.delayMs;
  show(unit, Action::shooting);
  world.tell(event::Shot{
      .by = unit.id, .atPlane = plane->id, .munition = gun.munition, .from = unit.at, .to = plane->at});
  plane->hp -= gun.damage;
  if (plane->hp < 0) {
    dropPlane(unit);
    world.air.shotDown(*plane);
  } else {
    world.tell(event::PlaneHit{plane->id});
  }
}

// Launches a munition that flies. The munition doesn't follow a target that moves.
void launch(World& world, Unit& unit, const Unit& target) {
  const Gun& gun = unit.type->gun;
  if (unit.building && !unit.type->mortar && !hasWindow(world, unit, target)) return;
  const core::Cell cell = shellTarget(world, target);
  world.projectiles.launch({.munition = gun.munition,
                            .from = unit.at,
                            .to = target.building ? core::centre(cell) : target.at,
                            .cell = cell,
                            .damage = gun.damage,
                            .by = unit.id,
                            .side = unit.side});
  if (gun.munition == Munition::grenade || gun.munition == Munition::mortarBomb)
    unit.pauseMs = gun.delayMs / 2;
  if (gun.munition == Munition::charge) unit.pauseMs = std::max(unit.pauseMs, munition(gun.munition).delayMs);
}

void fireGun(World& world, Unit& unit, Barrel barrel, float ms) {
  const UnitType& type = *unit.type;
  Unit* target = world.units.target(unit.target);
  const bool staged = unit.rounds > 0;  // by a developer's order::FireRounds: range and sight don't matter
  if (!target) return dropTarget(unit);
  if (const float away = fireDistance(world, unit.at, target->at); !staged && away > type.gun.range) {
    if (!type.machineGun || away > type.machineGun.range) dropTarget(unit);
    return;
  }
  if (!staged && !type.antiAir && !keepInSight(world, unit, *target, ms)) return;
  float& reload = barrel == Barrel::second ? unit.reload.second : unit.reload.gun;
  if (!aim(world, unit, target->at, barrel, ms) || reload > 0) return;
  reload = type.gun.delayMs;
  if (staged) --unit.rounds;
  const Munition kind = type.gun.munition;
  show(unit, kind == Munition::charge ? Action::throwing : Action::shooting);
  if (munition(kind).speed > 0) return launch(world, unit, *target);
  world.tell(event::Shot{.by = unit.id,
                         .munition = kind,
                         .from = unit.at,
                         .to = target->at,
                         .barrel = int(barrel),
                         .building = unit.building});
  if (kind == Munition::flak) return fireFlak(world, unit, *target);
  strike(world, unit, *target, barrel);
}

void fireMachineGun(World& world, Unit& unit, float ms) {
  const UnitType& type = *unit.type;
  const Gun& gun = type.machineGun;
  Unit* target = world.units.target(unit.target);
  if (!target) return;
  const bool staged = unit.rounds > 0;
  const float away = fireDistance(world, unit.at, target->at);
  if (!staged && (away > gun.range || !keepInSight(world, unit, *target, ms))) return;
  const int facing = unit.facingTo(target->at);
  if (unit.moving() ? unit.hull.gapTo(facing) != 0 : !turnHull(world, unit, facing, ms)) return;
  unit.reload.machineGun = gun.delayMs;
  if (staged) --unit.rounds;
  show(unit, Action::shooting);
  if (type.infantry()) unit.pauseMs = float(world.random.whole(1, LONGEST_STOP_MS));
  if (unit.building && !hasWindow(world, unit, *target)) return;
  world.tell(event::Shot{
      .by = unit.id, .munition = gun.munition, .from = unit.at, .to = target->at, .building = unit.building});

  const bool flame = gun.munition == Munition::flame;
  const float left = std::max(0.5f, falloff(away, gun.range / 2));
  if (flame) burnLine(world, unit, *target, gun);
  if (target->building) {
    if (!flame) world.tell(event::Sparks{target->id, true});
    if (flame || gun.damage > world.map.building(target->building).type->armor) {
      hitBuilding(world, target->building, gun.damage * left);
    }
    return;
  }
  if (!target->type->infantry()) world.tell(event::Sparks{target->id, false});
  const float face =
      type.infantry() ? 1 : armourFactor(gunHeading(unit, Barrel::first), target->hull.heading());
  takeCover(*target);
  const float damage = flame ? gun.damage : directDamage(gun, *target, face, left);
  applyDamage(world, *target, {damage, Attack::smallArms, unit.id});
}

}

bool isReadyToFireAt(World& world, Unit& unit, core::Cell cell, float ms) {
  return unit.reload.gun <= 0 && aim(world, unit, core::centre(cell), Barrel::first, ms);
}

void fireAtCell(World& world, Unit& unit, core::Cell cell, std::uint64_t seed) {
  const Gun& gun = unit.type->gun;
  unit.reload.gun = gun.delayMs;
  if (unit.rounds > 0) --unit.rounds;
  Random dice(seed);
  auto launch = [&](Munition kind, core::Cell at, float waitMs) {
    if (!world.map.holds(at)) return;
    world.projectiles.launch({.munition = kind,
                              .from = unit.at,
                              .to = core::centre(at),
                              .cell = at,
                              .waitMs = waitMs,
                              .damage = gun.damage,
                              .by = unit.id,
                              .side = unit.side});
  };
  world.tell(event::FiredAtCell{unit.id, cell, seed});
  if (gun.munition == Munition::salvoRocket) {
    unit.seenMs = SHOWN_MS;
    for (int rocket = 0; rocket < SALVO; ++rocket) {
      const core::Cell aside{dice.whole(-2, 2), dice.whole(-2, 2)};
      launch(Munition::salvoRocket, cell + aside, float(rocket) * SALVO_GAP_MS);
    }
    return;
  }
  show(unit, Action::shooting);
  unit.gunSeenMs = GUN_SHOWN_MS;
  world.vision.refresh();
  // About half of the shells hit the target cell if it is near the gun, and about a quarter if it is far away.
  const float share = screenDistance(unit.at, core::centre(cell)) / gun.range * 100;
  if (dice.whole(1, 100) > (share < 30 ? 50 : share < 70 ? 40 : 25)) {
    const core::Cell aside{dice.whole(-6, 6), dice.whole(-6, 6)};
    cell = cell + aside;
  }
  launch(Munition::barrageShell, cell, 0);
}

void shoot(World& world, Unit& unit, float ms) {
  const UnitType& type = *unit.type;
  if (!unit.canShoot()) return;
  if (unit.plane) return fireAtPlane(world, unit, ms);
  if (world.rules.unitsWaitForTargets) {
    if (unit.rounds <= 0 || !unit.target || type.firesAtCells()) return;
    if (type.gun)
      fireGun(world, unit, Barrel::first, ms);
    else if (type.machineGun && unit.reload.machineGun <= 0)
      fireMachineGun(world, unit, ms);
    return;
  }
  const Unit* target = unit.hasLineOfFire ? world.units.target(unit.target) : nullptr;
  if (!target) {
    if (unit.target) dropTarget(unit);
    if (type.mount == UnitType::Mount::turret) {
      unit.turret.turn(unit.hull.facing(), unit.turretRate() * ms / 1000);
      if (type.secondTurret) unit.secondTurret.turn(unit.hull.facing() + 8, unit.turretRate() * ms / 1000);
    }
    return;
  }
  const bool vehicle = target->type->vehicle();
  if (type.gun && !type.firesAtCells() && (!type.gunOnlyAtVehicles || vehicle)) {
    fireGun(world, unit, Barrel::first, ms);
    if (type.secondTurret && unit.target) fireGun(world, unit, Barrel::second, ms);
  }
  if (unit.target && type.machineGun && unit.reload.machineGun <= 0 &&
      (!type.gunOnlyAtVehicles || !vehicle)) {
    fireMachineGun(world, unit, ms);
  }
}

}
