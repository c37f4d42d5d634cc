#include "battle/towing.h"

#include "battle/barrage.h"
#include "battle/movement.h"
#include "battle/occupancy.h"
#include "battle/path_queue.h"
#include "battle/posture.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {
namespace {

// A tractor of the mission script brings the gun home that it came for.
void takeHome(World& world, Unit& tractor) {
  Duty& duty = *tractor.duty;
  const bool came = duty.kind == core::EventKind::comeForGun;
  if ((!came && duty.kind != core::EventKind::moveForGun) || !duty.home) return;
  const Search search{tractor.cell, *duty.home, VEHICLE};
  // The gun may stand so near that the tractor has hooked it without leaving home.
  auto path = search.from == search.to ? std::optional(Path()) : world.pathQueue.finder.find(search);
  if (!path) return;  // no path home: the tractor stays here with its gun
  if (came)
    duty.kind = core::EventKind::comeAndLeave;
  else
    duty.bringsGun = true;
  startPath(world, tractor, {.cells = std::move(*path)});
}

}

void hook(World& world, Unit& tractor, Unit& gun) {
  halt(tractor);
  leavePlace(world, gun);
  halt(gun);
  stopBarrage(gun);
  setDeployed(gun, false);
  setDug(gun, false);
  couple(tractor, gun, std::max(groundDistance(tractor.at, gun.at), 1.f));
  if (tractor.duty) takeHome(world, tractor);
}

void unhook(World& world, Unit& tractor) {
  if (Unit* gun = world.units.alive(tractor.pulls)) {
    gun->pulledBy = {};
    gun->lookAround = true;
    world.vision.refresh(*gun);
  }
  tractor.pulls = {};
}

void couple(Unit& ahead, Unit& behind, float towBar) {
  ahead.pulls = behind.id;
  behind.pulledBy = ahead.id;
  behind.towBar = towBar;
}

void uncouple(World& world, Unit& unit) {
  if (Unit* ahead = world.units.find(unit.pulledBy)) ahead->pulls = {};
  if (Unit* behind = world.units.find(unit.pulls)) behind->pulledBy = {};
  unit.pulledBy = unit.pulls = {};
}

void follow(World& world, Unit& unit) {
  Unit* ahead = world.units.alive(unit.pulledBy);
  if (!ahead) {
    unit.pulledBy = {};
    return;
  }
  const float away = groundDistance(unit.at, ahead->at);
  // A gun's barrel points away from its tractor.
  if (unit.type->family != Family::train) setFacing(world, unit, facingTo(ahead->at, unit.at));
  if (away <= unit.towBar || away <= 0) return;
  const float part = unit.towBar / away;
  moveTo(world, unit, ahead->at + (unit.at - ahead->at) * part);
}

}
