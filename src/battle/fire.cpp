#include "battle/fire.h"

#include "battle/air_support.h"
#include "battle/blast.h"
#include "battle/constants.h"
#include "battle/damage.h"
#include "battle/map.h"
#include "battle/movement.h"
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

const Gun& gunOf(const UnitType& type, Weapon weapon) {
  return weapon == Weapon::lightGun ? type.lightGun : type.gun;
}

float& reloadOf(Unit& unit, Weapon weapon) {
  return weapon == Weapon::lightGun    ? unit.reload.lightGun
         : weapon == Weapon::secondGun ? unit.reload.second
                                       : unit.reload.gun;
}

bool hasWindow(const World& world, const Unit& soldier, const Unit& target) {
  const int side = sideToward(soldier.cell, target.cell);
  return !world.map.building(soldier.building).type->firePoints[std::size_t(side)].empty();
}

// Turns the weapon towards a point. True when it aims there.
bool aim(World& world, Unit& unit, core::MapPoint at, Weapon weapon, float ms) {
  const UnitType& type = *unit.type;
  const int facing = unit.facingTo(at);
  const float step = unit.turretRate() * ms / 1000;
  if (weapon == Weapon::secondGun) return unit.secondTurret.turn(facing, step);
  if (weapon == Weapon::gun && type.mount == UnitType::Mount::turret) {
    // While the turret looks more than 90 degrees away from the bow, a standing ship turns its hull first.
    if (type.ship && !type.transportShip && std::abs(unit.hull.gapTo(unit.turret.facing())) > 4 &&
        !unit.isUnderWay() && !turnHull(world, unit, facing, ms)) {
      return false;
    }
    return unit.turret.turn(facing, step);
  }
  if (unit.isUnderWay()) return unit.hull.gapTo(facing) == 0;
  return turnHull(world, unit, facing, ms);
}

float gunHeading(const Unit& unit, Weapon weapon) {
  return weapon == Weapon::secondGun                   ? unit.secondTurret.heading()
         : unit.type->mount == UnitType::Mount::turret ? unit.turret.heading()
                                                       : unit.hull.heading();
}

void showShot(Unit& unit, Action action) {
  unit.seenMs = SHOWN_MS;
  if (!unit.type->infantry() && unit.type->family != Family::artillery) return;
  unit.act(action);
}

// Damages soldiers of both sides near the target, but not the target itself.
void splash(World& world, const Unit& shooter, const Unit& target, float damage) {
  for (const Side side : {Side::own, Side::enemy}) {
    world.units.near(side, target.at, SPLASH * GROUND_PER_SCREEN, [&](Unit& soldier) {
      if (!soldier.type->infantry() || &soldier == &target || &soldier == &shooter || soldier.isInside())
        return;
      const float away = screenDistance(soldier.at, target.at);
      if (away >= SPLASH) return;
      const float part = damage * (SPLASH - away) / SPLASH;
      if (part <= soldier.armour()) return;
      applyDamage(world, soldier, {.damage = part, .by = shooter.id, .impact = Impact::splinters});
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
      applyDamage(world, unit, {gun.damage, Attack::antiPersonnel, shooter.id});
    });
  }
}

void showHit(World& world, const Unit& target, const Gun& gun, Weapon weapon) {
  if (gun.munition == Munition::shell) {
    world.tell(event::Burst{target.at, 0, gun.munition, target.building});
    if (!target.building && !target.type->ship) world.blasts.addCrater(target.at);
    return;
  }
  const bool isHard = target.building || !target.type->infantry();
  // A flame makes no sparks, but for a soldier's flame on a vehicle.
  if (isHard && (gun.munition != Munition::flame || (weapon == Weapon::lightGun && !target.building)))
    world.tell(event::Sparks{target.id, bool(target.building)});
}

// Damages the house that the target is in. A gun's shot can also hurt the target, a light gun's can't. So a
// tank's flame burns soldiers in houses, but a soldier's flame only burns the house.
void strikeHouse(World& world, const Unit& unit, Unit& target, Weapon weapon, float damage) {
  const Gun& gun = gunOf(*unit.type, weapon);
  const bool isFlame = gun.munition == Munition::flame;
  if (!breaksWalls(gun, *world.map.building(target.building).type)) return;
  hitBuilding(world, target.building, damage);
  if (weapon == Weapon::lightGun) return;
  const float inside = isFlame ? gun.damage : damage * world.rules.damageShareInHouses;
  if (inside > 0) applyDamage(world, target, {.damage = inside, .by = unit.id});
}

// Damages the target of a shot that has no flight time. Neither distance nor armour lowers what a flame does to a
// unit. Soldiers beside the target of a flame tank take both the splash and the flame.
void strike(World& world, const Unit& unit, Unit& target, Weapon weapon) {
  const Gun& gun = gunOf(*unit.type, weapon);
  const bool isLight = weapon == Weapon::lightGun, isFlame = gun.munition == Munition::flame;
  const float full = gun.range * (isLight ? 0.5f : FULL_DAMAGE_RANGE_SHARE);
  const float left = falloff(fireDistance(world, unit.at, target.at), full);
  showHit(world, target, gun, weapon);
  if (isFlame) burnLine(world, unit, target, gun);
  if (target.building) return strikeHouse(world, unit, target, weapon, gun.damage * left);

  const float factor =
      unit.type->infantry() ? 1 : armourFactor(gunHeading(unit, weapon), target.hull.heading());
  const float damage = damageThroughArmour(gun.damage, target.armour(), factor) * left;
  if (!isLight && gun.munition != Munition::autocannon) splash(world, unit, target, damage);
  applyDamage(world, target,
              {.damage = isFlame ? gun.damage : damage,
               .attack = isLight ? Attack::antiPersonnel : Attack::other,
               .by = unit.id,
               .impact = isLight || isFlame ? Impact::full : Impact::shell});
  takeCover(target);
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
                      .side = unit.side});
}

// Launches a munition that flies. The munition doesn't follow a target that moves.
void launch(World& world, Unit& unit, const Unit& target) {
  const Gun& gun = unit.type->gun;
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

}

bool breaksWalls(const Gun& gun, const BuildingType& house) {
  return gun.munition == Munition::flame || gun.damage > house.armor;
}

bool fire(World& world, Unit& unit, Unit& target, Weapon weapon, float ms) {
  const Gun& gun = gunOf(*unit.type, weapon);
  float& reload = reloadOf(unit, weapon);
  if (!aim(world, unit, target.at, weapon, ms) || reload > 0) return false;
  reload = gun.delayMs;
  showShot(unit, gun.munition == Munition::charge ? Action::throwing : Action::shooting);
  if (weapon == Weapon::lightGun && unit.type->infantry())
    unit.pauseMs = float(world.random.whole(1, LONGEST_STOP_MS));
  // Without a window on that side, the soldier doesn't fire, but loses the time.
  if (unit.building && gun.munition != Munition::mortarBomb && !hasWindow(world, unit, target)) return true;
  if (munition(gun.munition).speed > 0) {
    launch(world, unit, target);
    return true;
  }
  world.tell(event::Shot{.by = unit.id,
                         .munition = gun.munition,
                         .from = unit.at,
                         .to = target.at,
                         .barrel = weapon == Weapon::secondGun,
                         .building = unit.building});
  if (gun.munition == Munition::flak)
    fireFlak(world, unit, target);
  else
    strike(world, unit, target, weapon);
  return true;
}

void fireAtPlane(World& world, Unit& unit, float ms) {
  Plane* plane = world.air.find(unit.plane);
  const Gun& gun = unit.type->gun;
  if (!plane || groundDistance(plane->at, unit.at) > gun.range) {
    dropPlane(unit);
    unit.lookAround = true;
    return;
  }
  if (!aim(world, unit, plane->at, Weapon::gun, ms) || unit.reload.gun > 0) return;
  unit.reload.gun = gun.delayMs;
  showShot(unit, Action::shooting);
  world.tell(event::Shot{
      .by = unit.id, .atPlane = plane->id, .munition = gun.munition, .from = unit.at, .to = plane->at});
  plane->hp -= gun.damage;
  if (plane->hp < 0) {
    dropPlane(unit);
    world.air.shootDown(*plane);
  } else {
    world.tell(event::PlaneHit{plane->id});
  }
}

bool turnLoadedGunTo(World& world, Unit& unit, core::Cell cell, float ms) {
  return unit.reload.gun <= 0 && aim(world, unit, core::centre(cell), Weapon::gun, ms);
}

void fireAtCell(World& world, Unit& unit, core::Cell cell, std::uint64_t seed) {
  const Gun& gun = unit.type->gun;
  unit.reload.gun = gun.delayMs;
  Random random(seed);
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
      const core::Cell aside{random.whole(-2, 2), random.whole(-2, 2)};
      launch(Munition::salvoRocket, cell + aside, float(rocket) * SALVO_GAP_MS);
    }
    return;
  }
  showShot(unit, Action::shooting);
  unit.gunSeenMs = GUN_SHOWN_MS;
  world.vision.refresh();
  // About half of the shells hit the target cell if it is near the gun, and about a quarter if it is far away.
  const float share = screenDistance(unit.at, core::centre(cell)) / gun.range * 100;
  if (random.whole(1, 100) > (share < 30 ? 50 : share < 70 ? 40 : 25)) {
    const core::Cell aside{random.whole(-6, 6), random.whole(-6, 6)};
    cell = cell + aside;
  }
  launch(Munition::barrageShell, cell, 0);
}

}
