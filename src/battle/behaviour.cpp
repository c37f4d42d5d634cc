#include "battle/behaviour.h"

#include "battle/air_support.h"
#include "battle/attack.h"
#include "battle/barrage.h"
#include "battle/collision_avoidance.h"
#include "battle/damage.h"
#include "battle/fire.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/movement.h"
#include "battle/path_queue.h"
#include "battle/peer/counts_hit.h"
#include "battle/posture.h"
#include "battle/targets.h"
#include "battle/towing.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {
namespace {

constexpr float CONTACT_MS = 50, INFLUENCE_MS = 1000, SEARCH_MS = 1000, NUDGE_MS = 30000, IDLE_MS = 30000;
constexpr float THROW_MS = 1000, HEALED_MS = 3000;
// A moving vehicle crushes enemy soldiers and destroyed vehicles up to this distance on the screen.
constexpr float CRUSH = 60;

// Counts a timer down to 0. True in the step in which it ends.
bool countDown(float& left, float ms) {
  if (left <= 0) return false;
  left -= ms;
  if (left > 0) return false;
  left = 0;
  return true;
}

void passTime(World& world, Unit& unit, float ms) {
  unit.actionMs += ms;
  countDown(unit.seenMs, ms);
  if (countDown(unit.gunSeenMs, ms)) world.vision.refresh();
  countDown(unit.reload.gun, ms);
  countDown(unit.reload.second, ms);
  countDown(unit.reload.lightGun, ms);
  countDown(unit.pauseMs, ms);
  countDown(unit.paralysedMs, ms);
  countDown(unit.healedMs, ms);
  countDown(unit.timers.untilSearch, ms);
  if (unit.path) countDown(unit.path->startMs, ms);
  stepPosture(world, unit, ms);
  if (countDown(unit.layingMs, ms)) finishLayingMine(world, unit);
  if (unit.action == Action::shooting || unit.action == Action::throwing) {
    const float lasts = unit.action == Action::throwing ? THROW_MS
                        : unit.type->infantry()         ? std::max(400.f, unit.pauseMs)
                                                        : unit.reload.gun;
    if (unit.actionMs >= lasts) unit.act(Action::idle);
  }
}

// A moving vehicle crushes enemy soldiers and wrecks. Units outside buildings set off enemy mines.
void collide(World& world, Unit& unit) {
  if (!world.rules.unitsCollide) return;
  if (unit.type->vehicle() && unit.isUnderWay()) {
    Unit* crushed = nullptr;
    world.units.near(other(unit.side), unit.at, CRUSH * GROUND_PER_SCREEN, [&](Unit& soldier) {
      if (soldier.type->infantry() && !soldier.isInside() && screenDistance(soldier.at, unit.at) <= CRUSH) {
        if (!crushed || soldier.number < crushed->number) crushed = &soldier;
      }
    });
    if (crushed && countsHit(world, crushed)) killUnit(world, *crushed);
    for (const UnitId id : world.units.remains()) {
      const Unit* wreck = world.units.find(id);
      if (wreck->type->infantry() || screenDistance(wreck->at, unit.at) > CRUSH) continue;
      const auto& side = world.units.of(wreck->side);
      // `side` still contains a unit that died in this step. The view needs its wreck to show the death.
      if (std::ranges::find(side, wreck) != side.end()) continue;
      world.units.clear(id);
      break;
    }
  }
  if (!world.mines.all().empty() && !unit.building) world.mines.setOffNear(unit.at, unit.side);
}

// Friendly vehicles near a commander do more damage. Friendly units near a healer regain hit points if their
// family is UnitType::patients.
void helpUnitsNearby(World& world, Unit& unit) {
  const UnitType& type = *unit.type;
  if (type.commandFactor > 1) {
    world.units.near(unit.side, unit.at, type.influenceRange, [&](Unit& vehicle) {
      if (&vehicle == &unit || !vehicle.type->vehicle() || vehicle.damageFactor == type.commandFactor) return;
      vehicle.damageFactor = type.commandFactor;
      vehicle.commander = unit.id;
    });
  } else if (unit.damageFactor != 1) {
    const Unit* commander = world.units.alive(unit.commander);
    if (!commander || !unit.near(*commander, commander->type->influenceRange)) {
      unit.damageFactor = 1;
      unit.commander = {};
    }
  }
  if (type.healingRate <= 0) return;
  world.units.near(unit.side, unit.at, type.influenceRange, [&](Unit& patient) {
    if (&patient == &unit || patient.type->family != type.patients || patient.hp >= patient.type->hp) return;
    // The other device counts a patient without hit points as dead.
    if (patient.hp <= 0 && world.connection != Connection::none) return;
    patient.hp = std::min(patient.type->hp, patient.hp + type.healingRate);
    patient.healedMs = HEALED_MS;
    world.tell(event::UnitHealed{patient.id});
  });
}

// The super-heavy tank drives from zone to zone. Without a target, it aims at the last unit that hit
// it, if that unit is within range.
void continueTour(World& world, Unit& unit, float ms) {
  if (const Unit* attacker = world.units.alive(unit.lastHitBy);
      attacker && !world.units.alive(unit.target) && unit.near(*attacker, unit.type->reach()))
    aimAt(unit, attacker->id);
  Duty& duty = *unit.duty;
  duty.checkMs = unit.path ? 0 : duty.checkMs + ms;
  if (duty.checkMs < duty.restMs) return;
  duty.checkMs = 0;
  const core::Cell next = world.random.pick(duty.tour);
  if (next != unit.cell) world.pathQueue.add({.unit = unit.id, .to = next, .mover = VEHICLE});
}

// If a unit of the mission script still stands on its first cell, it is sent to its goal again.
void continueDuty(World& world, Unit& unit, float ms) {
  Duty& duty = *unit.duty;
  if (!duty.tour.empty()) return continueTour(world, unit, ms);
  duty.checkMs += ms;
  if (duty.checkMs < NUDGE_MS) return;
  duty.checkMs = 0;
  if (!duty.exit || !duty.start || unit.cell != *duty.start || unit.path) return;
  world.pathQueue.add({.unit = unit.id, .to = *duty.exit, .mover = moverOf(*unit.type)});
}

void turnTurretsAhead(Unit& unit, float ms) {
  if (unit.type->mount != UnitType::Mount::turret) return;
  const float step = unit.turretRate() * ms / 1000;
  unit.turret.turn(unit.hull.facing(), step);
  if (unit.type->secondTurret) unit.secondTurret.turn(unit.hull.facing() + 8, step);
}

// Fires the weapons that reach the target.
void fight(World& world, Unit& unit, float ms) {
  const UnitType& type = *unit.type;
  if (!unit.canShoot()) return;
  if (unit.plane) return fireAtPlane(world, unit, ms);
  if (world.rules.unitsWaitForTargets) return;
  Unit* target = unit.hasLineOfFire ? world.units.target(unit.target) : nullptr;
  if (!target) {
    if (unit.target) dropTarget(unit);
    return turnTurretsAhead(unit, ms);
  }
  const bool isVehicle = target->type->vehicle();
  const bool usesGun = type.gun && !type.firesAtCells() && (!type.gunOnlyAtVehicles || isVehicle);
  const bool usesLightGun = type.lightGun && (!type.gunOnlyAtVehicles || !isVehicle);
  const auto away = [&] { return fireDistance(world, unit.at, target->at); };
  if (usesGun && away() > type.longestReach()) {
    pursue(world, unit, *target);
    return dropTarget(unit);
  }
  const auto use = [&](Weapon weapon, const Gun& gun) {
    // An earlier shot may have destroyed the target's house. The target then stands elsewhere, or is gone.
    if (!unit.target || !target->alive() || away() > gun.range) return;
    const bool isFound = isLocated(world, unit.side, *target) || unit.wasHitInHoleBy(target->id);
    if (isFound || type.antiAir)
      fire(world, unit, *target, weapon, ms);
    else
      seekHiddenTarget(world, unit, *target, ms);
  };
  if (usesGun) use(Weapon::gun, type.gun);
  if (usesGun && type.secondTurret) use(Weapon::secondGun, type.gun);
  if (usesLightGun && unit.reload.lightGun <= 0) use(Weapon::lightGun, type.lightGun);
}

// Idle soldiers look around now and then.
void turnWhileIdle(World& world, Unit& unit, float ms) {
  if (!unit.type->infantry() || unit.type->keepsFacing || unit.action != Action::idle || unit.lying ||
      unit.inTrench)
    return;
  unit.timers.sinceTurn += ms;
  if (unit.timers.sinceTurn < IDLE_MS) return;
  unit.timers.sinceTurn = 0;
  if (world.random.percent(50)) turnHull(world, unit, world.random.whole(1, 8) * 2 - 1, ms);
}

}

void stepUnit(World& world, Unit& unit, float ms) {
  if (unit.carriedBy) return;
  if (unit.hp <= 0) return killUnit(world, unit);
  passTime(world, unit, ms);
  if (unit.pulledBy) {
    follow(world, unit);
    if (!unit.type->armedWagon) return;
  }
  if (unit.type->antiAir) choosePlane(world, unit);
  const bool isShelling = unit.type->firesAtCells() && stepBarrage(world, unit, ms);
  if (unit.timers.untilSearch <= 0) {
    unit.timers.untilSearch = SEARCH_MS;
    unit.lookAround = true;
  }
  if ((unit.timers.untilCollisionCheck -= ms) <= 0 && world.rules.unitsCollide)
    unit.timers.untilCollisionCheck = avoidCollisions(world, unit);
  if (unit.duty) continueDuty(world, unit, ms);
  if (isShelling) return;
  if (!world.rules.unitsWaitForTargets) chooseTarget(world, unit);
  fight(world, unit, ms);

  if ((unit.timers.sinceContact += ms) >= CONTACT_MS) {
    unit.timers.sinceContact = 0;
    collide(world, unit);
  }
  if ((unit.timers.sinceInfluence += ms) >= INFLUENCE_MS) {
    unit.timers.sinceInfluence = 0;
    helpUnitsNearby(world, unit);
  }

  // While a unit can fire at its target, it doesn't turn to `turnTo`.
  const bool aims = unit.target && unit.hasLineOfFire;
  if (unit.turnTo) {
    if (!aims && turnHull(world, unit, *unit.turnTo, ms)) unit.turnTo.reset();
  } else if (unit.path) {
    if (unit.mayGo()) followPath(world, unit, ms);
  } else {
    turnWhileIdle(world, unit, ms);
  }
}

}
