#include "battle/barrage.h"

#include <limits>

#include "battle/fire.h"
#include "battle/map.h"
#include "battle/posture.h"
#include "battle/targets.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {
namespace {

constexpr float RAISE_MS = 500, FIRE_MS = 500, LOWER_MS = 1500;

// While the target is in sight and in range, the barrage follows it. When the target is dead, the barrage goes
// on against enemies in the shelled house. Without such enemies, the barrage ends.
void followTarget(World& world, Unit& unit) {
  Barrage& barrage = unit.barrage;
  const BuildingId house = world.map.buildingAt(barrage.cell);
  const Unit* target = world.units.target(barrage.target);
  if (!target && house && !world.map.building(house).garrison.empty()) {
    target = world.units.alive(world.map.building(house).garrison.front());
    if (target && target->side == unit.side) target = nullptr;
    if (target) barrage.target = target->id;
  }
  const bool isThere =
      target && (target->building ? target->building == house : target->cell == barrage.cell);
  if (isThere) return;
  const bool isFound = target && isLocated(world, unit.side, *target);
  if (target && !isFound && !world.vision.sees(unit.side, barrage.cell)) return;
  barrage.on = isFound && screenDistance(unit.at, target->at) <= barrageRange(unit).greatest;
  if (barrage.on) barrage.cell = shellTarget(world, *target);
}

// A long-range gun without orders shells the first enemy that it sees in range.
void chooseCell(World& world, Unit& unit) {
  const Unit* first = nullptr;
  world.units.near(other(unit.side), unit.at, unit.type->gun.range, [&](const Unit& enemy) {
    if (!world.vision.sees(unit.side, enemy.cell) || world.map.is(enemy.cell, NO_ARTILLERY)) return;
    if (!first || enemy.number < first->number) first = &enemy;
  });
  if (!first) return;
  unit.barrage = {.on = true, .cell = shellTarget(world, *first), .shotsLeft = 1};
}

void countShot(Barrage& barrage) {
  if (barrage.shotsLeft && --*barrage.shotsLeft <= 0) barrage.on = false;
}

// A launcher raises its rails, fires, lowers them, and starts again after reloading.
void stepLauncher(World& world, Unit& unit, float ms) {
  Barrage& barrage = unit.barrage;
  auto enter = [&](Barrage::Phase phase, float lasts) {
    barrage.phase = phase;
    barrage.phaseMs = lasts;
  };
  if (barrage.phase == Barrage::Phase::aiming) {
    if (turnLoadedGunTo(world, unit, barrage.cell, ms)) enter(Barrage::Phase::raising, RAISE_MS);
    return;
  }
  if ((barrage.phaseMs -= ms) > 0) return;
  switch (barrage.phase) {
    case Barrage::Phase::raising:
      unit.act(Action::raised);
      return enter(Barrage::Phase::firing, FIRE_MS);
    case Barrage::Phase::firing:
      fireAtCell(world, unit, barrage.cell, newSeed(world.random));
      return enter(Barrage::Phase::lowering, LOWER_MS);
    default:
      unit.act(Action::idle);
      barrage.phase = Barrage::Phase::aiming;
      countShot(barrage);
      if (barrage.on && !barrage.targetCells.empty()) barrage.cell = world.random.pick(barrage.targetCells);
  }
}

}

bool hitsOnlyFriends(const Units& units, const Vision& vision, Side side, core::Cell cell) {
  constexpr float SCATTER = 180, NEAR = 250;  // ground distances
  if (!vision.sees(side, cell)) return false;
  const auto isAnyWithin = [&](float ground, Side whose) {
    bool isAny = false;
    units.near(whose, core::centre(cell), ground,
               [&](const Unit& unit) { isAny |= vision.shows(side, unit); });
    return isAny;
  };
  return isAnyWithin(SCATTER, side) && !isAnyWithin(NEAR, other(side));
}

BarrageRange barrageRange(const Unit& unit) {
  constexpr float LEAST_SHARE = 0.1f;
  if (unit.general->hasGadget(GADGET_FAR_ARTILLERY)) return {0, std::numeric_limits<float>::max()};
  return {unit.type->gun.range * LEAST_SHARE, unit.type->gun.range};
}

void startBarrage(Unit& unit, core::Cell cell, UnitId target) {
  if (!unit.barrage.on) unit.barrage = {.on = true};
  unit.barrage.cell = cell;
  unit.barrage.target = target;
  if (unit.type->deployable()) setDeployed(unit, true);
}

void startSalvos(World& world, Unit& launcher, const std::vector<core::Cell>& cells, int salvos) {
  startBarrage(launcher, world.random.pick(cells));
  launcher.barrage.shotsLeft = salvos;
  launcher.barrage.targetCells = cells;
  setDeployed(launcher, true);  // looks for targets, too
}

void stopBarrage(Unit& unit) {
  unit.barrage.on = false;
  unit.barrage.targetCells.clear();
  if (unit.action == Action::raised) unit.action = Action::idle;
}

void fireBackAt(World& world, UnitId by) {
  const Unit* gun = world.units.alive(by);
  if (!gun) return;
  for (Unit* other : world.units.of(battle::other(gun->side))) {
    if (!other->alive() || !other->isLedByComputer() || !other->type->longRange) continue;
    if (screenDistance(other->at, gun->at) > other->type->gun.range) continue;
    other->barrage.cell = gun->cell;
    other->barrage.on = true;
  }
}

bool stepBarrage(World& world, Unit& unit, float ms) {
  const UnitType& type = *unit.type;
  Barrage& barrage = unit.barrage;
  if (barrage.on && barrage.target && barrage.phase == Barrage::Phase::aiming) followTarget(world, unit);
  // Players forget guns that go on firing, and send others to that place.
  if (barrage.on && unit.controller == Controller::local && barrage.phase == Barrage::Phase::aiming &&
      unit.canShoot() && hitsOnlyFriends(world.units, world.vision, unit.side, barrage.cell))
    stopBarrage(unit);
  if (!barrage.on && unit.reload.gun <= 0 && !unit.path && unit.isLedByComputer() && type.longRange &&
      unit.canShoot() && unit.timers.untilSearch <= 0)
    chooseCell(world, unit);
  if (!barrage.on) return type.longRange && !type.selfPropelled && unit.deployed;
  if (type.rocketLauncher) {
    stepLauncher(world, unit, ms);
    return true;
  }
  if (!unit.canShoot() || !turnLoadedGunTo(world, unit, barrage.cell, ms)) return true;
  fireAtCell(world, unit, barrage.cell, newSeed(world.random));
  countShot(barrage);
  if (unit.isLedByComputer()) barrage.on = false;  // it searches for a target again
  return true;
}

}
