/*
 * Sets a unit's posture flags and counts down the timers that change them later; a timer at 0
 * means that no change is pending.
 */
#include "battle/posture.h"

#include "battle/unit.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {
namespace {
constexpr float DIG_MS = 10'000, DUCKED_MS = 5000;
}

void lieDown(Unit& soldier) {
  soldier.lying = true;
  soldier.lyingMs = 0;
}

void getUp(Unit& soldier) {
  soldier.lying = false;
  soldier.lyingMs = 0;
}

void takeCover(Unit& soldier) {
  if (!soldier.canLieDown() || soldier.liesByOrder() || soldier.action == Action::throwing) return;
  soldier.lying = true;
  soldier.lyingMs = DUCKED_MS;
}

void startDigging(Unit& unit) { unit.diggingMs = DIG_MS; }

void setDug(Unit& unit, bool isInHole) {
  unit.diggingMs = 0;
  unit.dug = isInHole;
}

void setDeployed(Unit& gun, bool isDeployed) { gun.deployed = isDeployed; }

void setDeployedWithoutOrder(Unit& unit, bool isDeployed) {
  if (unit.isLedByComputer() && unit.type->deployable()) setDeployed(unit, isDeployed);
}

void stepPosture(World& world, Unit& unit, float ms) {
  // After lieDown, lyingMs is 0, so the soldier isn't got up here.
  if (unit.lyingMs > 0 && (unit.lyingMs -= ms) <= 0) {
    getUp(unit);
    world.vision.refresh(unit);
  }
  // `dug` flips only when the time is up, so one timer serves both digging in and leaving the
  // hole.
  if (unit.diggingMs > 0 && (unit.diggingMs -= ms) <= 0) setDug(unit, !unit.dug);
}

}
