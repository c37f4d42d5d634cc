#include "battle/blast.h"

#include <algorithm>
#include <span>

#include "battle/damage.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/movement.h"
#include "battle/occupancy.h"
#include "battle/path_queue.h"
#include "battle/peer/counts_hit.h"
#include "battle/posture.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {

namespace {
constexpr std::size_t MOST_CRATERS = 20;
constexpr float BETWEEN_CRATERS = 50;  // least distance on the screen

// `house`: the building on the cell of the blast.
void damageUnit(World& world, const Blast& blast, BuildingId house, Unit& unit) {
  const auto hit = [&](float damage, UnitId by, Impact impact = Impact::full) {
    applyDamage(world, unit, {damage, blast.attack, by, blast.side, impact});
  };
  if (unit.carriedBy) return;
  // A blast on a building spares all garrisons, but with the rule `olderBlasts`, its own takes 1 % of the damage.
  // A blast on open ground hurts a garrison as if it stood there.
  if (unit.building && house) {
    if (world.rules.olderBlasts && unit.building == house &&
        blast.damage > world.map.building(house).type->armor)
      hit(blast.damage / 100, blast.by);
    return;
  }
  if (unit.cell == blast.at) {
    if (!world.rules.olderBlasts || blast.damage > unit.armour()) hit(blast.damage, blast.by);
    return;
  }
  if (blast.munition == Munition::flak || unit.side == blast.spares) return;
  const core::MapPoint middle = core::centre(blast.at);
  const float distance =
      world.rules.blastsByScreenDistance ? screenDistance(unit.at, middle) : groundDistance(unit.at, middle);
  if (distance > blast.radius) return;
  // Units beside a blast don't learn who fired, so they don't turn to the shooter. Soldiers beside the target of
  // a direct shot do: see splash() in fire.cpp.
  hit(blast.damage * (blast.radius - distance) / blast.radius, {}, Impact::splinters);
  // The opponent's device counts the opponent's shells. This one only shows them, so nobody lies down here.
  if (countsHit(world, nullptr, blast.side)) takeCover(unit);
}

// Units whose path leads over a bridge that has just been destroyed look for another way. Those already on it
// go on to the bank.
void turnAway(World& world, const Building& bridge) {
  const auto isOnBridge = [&](core::Cell cell) { return world.map.buildingAt(cell) == bridge.id; };
  for (Unit& unit : world.units) {
    if (!unit.path || unit.controller == Controller::peer || unit.type->family == Family::train ||
        isOnBridge(unit.cell) || world.pathQueue.isWaiting(unit.id))
      continue;
    const auto ahead = std::span(unit.path->cells).subspan(unit.path->next);
    if (std::ranges::none_of(ahead, isOnBridge)) continue;
    const core::Cell goal = ahead.back();
    // The goal may be a closed cell, such as the door of a house.
    auto open = std::make_shared<const std::vector<core::Cell>>(isOnBridge(goal) ? 0 : 1, goal);
    PathRequest request{.unit = unit.id,
                        .to = goal,
                        .mover = moverOf(*unit.type),
                        .open = std::move(open),
                        .path = std::move(*unit.path),
                        .attack = unit.attack};
    halt(unit);
    setDeployedWithoutOrder(unit, true);
    world.pathQueue.add(std::move(request));
  }
}
}

Blasts::Blasts(World& world) : world(world) {}

void Blasts::blast(const Blast& blast) {
  if (!world.map.holds(blast.at)) return;
  const core::MapPoint middle = core::centre(blast.at);
  world.tell(event::Burst{middle, blast.radius, blast.munition, world.map.buildingAt(blast.at)});
  if (blast.damage > 0) damageAround(blast);
  addCrater(middle);
}

void Blasts::damageAround(const Blast& blast) {
  const BuildingId house = world.map.buildingAt(blast.at);
  if (house) hitBuilding(world, house, blast.damage, blast.side);
  for (Unit& unit : world.units) damageUnit(world, blast, house, unit);
  const bool setsOffMines = blast.munition != Munition::mine && countsHit(world, nullptr, blast.side);
  if (blast.munition == Munition::flak) return destroyOn(blast.at, setsOffMines);
  for (int y = -1; y <= 1; ++y)
    for (int x = -1; x <= 1; ++x) destroyOn(blast.at + core::Cell{x, y}, setsOffMines);
}

void Blasts::destroyOn(core::Cell cell, bool setOffMines) {
  if (!world.map.holds(cell)) return;
  if (setOffMines) world.mines.setOffOn(cell);
  world.map.breakFence(cell);
}

void Blasts::addCrater(core::MapPoint at) {
  auto cell = core::cellAt(at);
  if (!world.map.passable(cell) || world.map.is(cell, TRENCH)) return;
  if (world.map.buildingAt(cell)) return;  // a passable building is a bridge: no craters there
  // A crater is two cells wide, so it can't lie beside a bridge, water or other closed ground. It can lie
  // beside a house.
  for (const core::Cell side : {core::Cell{1, 0}, {-1, 0}, {0, 1}, {0, -1}})
    if (const core::Cell near = cell + side;
        world.map.passable(near) == bool(world.map.buildingAt(near)) && world.map.holds(near))
      return;
  for (auto hole : holes)
    if (screenDistance(hole, at) <= BETWEEN_CRATERS) return;
  holes.push_back(at);
  if (holes.size() > MOST_CRATERS) holes.pop_front();
}

void hitBuilding(World& world, BuildingId id, float damage, Side blastOf) {
  auto& house = world.map.building(id);
  if (!countsHit(world, nullptr, blastOf)) damage = std::min(damage, house.hp - 1);
  world.tell(event::BuildingHit{id});
  if (!world.map.damage(house, damage)) return;
  world.tell(event::BuildingStageChanged{id, house.stage});
  if (!house.isDestroyed) return;
  evacuate(world, id);
  if (house.level->isBridge) turnAway(world, house);
}

}
