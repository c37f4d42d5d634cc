#include "battle/damage.h"

#include "battle/barrage.h"
#include "battle/blast.h"
#include "battle/occupancy.h"
#include "battle/peer/counts_hit.h"
#include "battle/posture.h"
#include "battle/referee.h"
#include "battle/towing.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {
namespace {

constexpr float STOPPED_MS = 5000;      // by a charge
constexpr float SAVED_BY_LYING = 0.8f;  // share of the damage

bool immune(const Unit& target, Attack attack) {
  if (!target.type->infantry() || attack == Attack::antiPersonnel) return false;
  return target.type->flamethrower || target.general->hasGadget(GADGET_TOUGH_INFANTRY);
}

bool isIdle(const World& world, const Unit& unit) {
  const UnitType& type = *unit.type;
  // An unarmed unit doesn't turn to its attacker. A unit that has just turned doesn't, either, because two
  // attackers would make it turn to and fro. A ship stays at its dock.
  const bool isReady =
      type.artillery() ? unit.deployed && !type.firesAtCells() : !unit.docked && type.longestReach() > 0;
  return isReady && !world.rules.unitsWaitForTargets && unit.canDrive() && !unit.path && !unit.turnTo &&
         !unit.viewChanged && !unit.building && !world.units.alive(unit.target);
}

// The damage that the target's cover lets through.
float behindCover(const Unit& target, const Hit& hit) {
  float damage = hit.damage;
  if (target.lying && hit.impact != Impact::full) damage *= 1 - SAVED_BY_LYING;
  // The shield helps in all directions.
  if (target.deployed && target.type->artillery() && hit.impact == Impact::shell) damage /= 2;
  if (target.dug) damage /= 2;
  if (target.inTrench) damage /= 10;  // besides, a trench makes the armour stronger: Unit::armour()
  return damage;
}

}

float armourFactor(float shotHeading, float hullHeading) {
  float apart = std::abs(shotHeading - hullHeading);
  if (apart > 180) apart = 360 - apart;
  return apart < 40 ? 0.5f : apart < 140 ? 0.7f : 1.f;
}

float damageThroughArmour(float damage, float armour, float factor) {
  return damage > armour * factor ? damage * (2 - factor) : 0;
}

float falloff(float distance, float full) {
  if (distance <= full || full <= 0) return 1;
  return std::max(0.f, 1 - 0.5f * (distance - full) / full);
}

void applyDamage(World& world, Unit& target, Hit hit) {
  if (!target.alive() || immune(target, hit.attack)) return;
  if (target.type->vehicle() && hit.attack == Attack::charge) target.paralysedMs = STOPPED_MS;
  const Unit* shooter = world.units.find(hit.by);
  // An idle unit turns to its attacker, so that it sees the attacker and can fire back. It doesn't turn to
  // long-range guns and launchers, because nearer enemies may stand in another direction.
  if (shooter && shooter->side != target.side && !shooter->type->firesAtCells() && isIdle(world, target))
    target.turnTo = target.facingTo(shooter->at);
  // A tank in its hole can't see behind itself, but its turret aims at the last unit that hit it.
  if (target.dug && shooter && shooter->side != target.side) target.lastHitInHoleBy = shooter->id;
  if (!countsHit(world, &target, hit.blastOf)) return;
  float damage = behindCover(target, hit);
  if (target.general->hasGadget(GADGET_HALF_DAMAGE)) damage /= 2;
  if (shooter) damage *= shooter->damageFactor;
  target.hp -= damage;
  target.lastHitBy = hit.by;
  if (!target.path) setDeployedWithoutOrder(target, true);
  world.tell(event::UnitHit{target.id, damage});
}

void killUnit(World& world, Unit& unit) {
  if (!unit.alive()) return;
  const bool seen = !unit.isInside();
  unit.act(Action::dead);
  unit.path.reset();
  stopBarrage(unit);
  const std::vector<UnitId> crew = unit.aboard;  // a copy: their deaths change the list
  leavePlace(world, unit);
  uncouple(world, unit);
  // Report a ship before its passengers. Otherwise the passengers would die first on the other device.
  if (unit.leaves) {
    world.tell(event::UnitLeft{unit.id});
  } else {
    world.tell(event::UnitDied{unit.id});
    if (unit.type->burnsUp()) world.blasts.addCrater(unit.at);
  }
  for (const UnitId id : crew) {
    if (Unit* man = world.units.find(id)) killUnit(world, *man);
  }
  world.units.died(unit, seen && !unit.leaves);
  world.vision.refresh();
  world.referee.unitDied(unit);
}

void removeFromBattle(World& world, Unit& unit) {
  if (!unit.alive()) return;
  unit.leaves = true;
  Unit* load = world.units.find(unit.pulls);
  for (const UnitId id : unit.aboard) {
    if (Unit* man = world.units.find(id)) man->leaves = true;
  }
  killUnit(world, unit);
  if (load) removeFromBattle(world, *load);
}

}
