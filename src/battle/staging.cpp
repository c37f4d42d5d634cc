/*
 * Changes the world of a running battle in place; most methods look up a living unit by its id and
 * skip it if there is none. For firing, setTarget() and setRounds() prepare the units, and
 * fireRounds() then spends roundsLeft from call to call. save() and load() exchange kind,
 * position, facing and side as JSON, but no ids, hit points or orders.
 */
#include "battle/staging.h"

#include <cmath>
#include <nlohmann/json.hpp>

#include "battle/air_support.h"
#include "battle/barrage.h"
#include "battle/damage.h"
#include "battle/fire.h"
#include "battle/map.h"
#include "battle/movement.h"
#include "battle/path_queue.h"
#include "battle/targets.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {

namespace {

constexpr std::size_t MOST = 2000;  // load() refuses a longer list of units
constexpr float READY_MS = 100;     // until a gun can fire that has got a target or more rounds

// The number of directions that a kind's pictureFacing counts: fewer for soldiers and trains than
// the hull itself has.
int facingsOf(const UnitType& type) {
  return type.infantry() ? 8 : type.family == Family::train ? 4 : FACINGS;
}

void face(World& world, Unit& unit, int pictureFacing) {
  const int facings = facingsOf(*unit.type);
  // turn() can pass values below 1 or above the highest facing. The remainder of a negative number
  // is negative in C++, hence the second one. A soldier with 0 gets (-1 % 8 + 8) % 8 = 7, the last
  // of his 8 directions.
  const int facing = ((pictureFacing - 1) % facings + facings) % facings;
  unit.hull.set(facing * (FACINGS / facings) + 1);
  unit.turret = unit.hull;
  unit.secondTurret.set(unit.hull.facing() + FACINGS / 2);
  world.vision.refresh(unit);
}

// 120.46 becomes 1205 / 10 = 120.5. The division is done in double, as a float would show up in
// the JSON with a long tail of digits.
double tenths(float value) { return std::round(double(value) * 10) / 10; }

}

Staging::Staging(Battle& battle) : world(battle.world()) {}

void Staging::watchPaths(std::function<void(std::string_view, bool)> watch) {
  world.pathQueue.watch = std::move(watch);
}

UnitId Staging::add(int kind, Side side, core::MapPoint at, int pictureFacing, int group) {
  if (!world.catalogue().unit(kind) || !world.map.holds(core::cellAt(at))) return {};
  Unit& unit = world.units.spawn({.kind = kind, .side = side, .group = group, .at = at});
  face(world, unit, pictureFacing);
  return unit.id;
}

void Staging::put(UnitId id, core::MapPoint at) {
  if (Unit* unit = world.units.alive(id); unit && world.map.holds(core::cellAt(at))) putAt(world, *unit, at);
}

void Staging::setHitPoints(UnitId id, float hp) {
  if (Unit* unit = world.units.alive(id)) unit->hp = hp;
}

void Staging::turn(UnitId id, int steps) {
  if (Unit* unit = world.units.alive(id)) face(world, *unit, unit->pictureFacing() + steps);
}

void Staging::explode(const std::vector<UnitId>& units) {
  for (const UnitId id : units)
    if (Unit* unit = world.units.alive(id)) killUnit(world, *unit);
}

void Staging::removeRemains(UnitId remains) {
  if (const Unit* unit = world.units.find(remains); unit && !unit->alive()) world.units.clear(remains);
}

void Staging::setTarget(const std::vector<UnitId>& units, UnitId target) {
  for (const UnitId id : units)
    if (Unit* unit = world.units.alive(id)) {
      aimAt(*unit, target);
      unit->reload.gun = READY_MS;
    }
}

void Staging::setRounds(const std::vector<UnitId>& units, int rounds) {
  for (const UnitId id : units) {
    // Only a higher number than before shortens the reloading. An id without an entry counts as 0
    // here.
    if (Unit* unit = world.units.alive(id); unit && rounds > roundsLeft[id]) unit->reload.gun = READY_MS;
    roundsLeft[id] = rounds;
  }
}

int Staging::rounds(UnitId id) const {
  const auto found = roundsLeft.find(id);
  return found == roundsLeft.end() ? 0 : found->second;
}

void Staging::fireRounds() {
  for (auto& [id, left] : roundsLeft) {
    Unit* unit = left > 0 ? world.units.alive(id) : nullptr;
    Unit* target = unit && unit->canShoot() ? world.units.target(unit->target) : nullptr;
    if (!target) continue;
    if (!unit->type->firesAtCells()) {
      const Weapon weapon = unit->type->gun ? Weapon::gun : Weapon::lightGun;
      // A round is spent only if fire() returns true; otherwise the next call tries again.
      if (unit->type->reach() > 0 && fire(world, *unit, *target, weapon, float(STEP_MS))) --left;
    } else if (!unit->barrage.on && unit->reload.gun <= 0 && !unit->path) {
      startSalvos(world, *unit, {shellTarget(world, *target)}, 1);
      --left;
    }
  }
}

void Staging::clearOrders() {
  for (Unit& unit : world.units) {
    world.pathQueue.remove(unit.id);
    halt(unit);
    stopBarrage(unit);
    dropTarget(unit);
  }
  roundsLeft.clear();
}

void Staging::startPlanes() {
  for (Unit& unit : world.units) {
    if (unit.type->family != Family::aircraft) continue;
    if (unit.type->raid.task == PlaneTask::patrol) {
      world.air.callPatrol(*unit.type, unit.side);
      removeFromBattle(world, unit);
      continue;
    }
    // Each plane flies a raid of its own. Its cell must be read before removeFromBattle() takes
    // the unit away.
    Raid raid{.type = unit.type, .side = unit.side, .targets = {unit.cell}};
    if (!unit.type->carries.empty()) raid.landingCells = world.air.landingCells(*unit.type, unit.cell);
    world.air.callRaid(std::move(raid));
    removeFromBattle(world, unit);
  }
}

std::string Staging::save() const {
  nlohmann::ordered_json list = nlohmann::ordered_json::array();
  for (const Unit& unit : world.units) {
    const core::ScenePoint at = core::toScene(unit.at);
    list.push_back({{"id", unit.type->id},
                    {"x", tenths(at.x)},
                    {"y", tenths(at.y)},
                    {"fr", unit.pictureFacing()},
                    {"p", int(unit.side)}});
  }
  return list.dump();
}

bool Staging::load(std::string_view text) {
  // Without exceptions, parse() returns a discarded value for invalid text, and that is no array.
  // Both checks come before the first removal, so a refused list leaves the battle as it was.
  const auto list = nlohmann::json::parse(text, nullptr, false);
  if (!list.is_array() || list.size() > MOST) return false;
  for (Unit& unit : world.units) removeFromBattle(world, unit);
  const auto remains = world.units.remains();
  // Goes through a copy, because clear() takes entries out of the list of remains.
  for (const UnitId id : std::vector(remains.begin(), remains.end())) world.units.clear(id);
  world.air.removeAll();
  std::map<std::pair<int, Side>, int> groups;
  for (const auto& entry : list) {
    if (!entry.is_object()) continue;
    const auto number = [&entry](const char* key) {
      const auto found = entry.find(key);
      return found != entry.end() && found->is_number() ? found->get<float>() : 0.f;
    };
    const float side = number("p"), x = number("x"), y = number("y");
    // A missing side reads as 0, so such an entry is skipped, while the rest of the list still
    // loads.
    if ((side != 1 && side != 2) || std::abs(x) + std::abs(y) > 1e6f) continue;
    // Clamped first, because converting a float beyond the range of int is undefined.
    const std::pair kind{int(std::clamp(number("id"), 0.f, 1e4f)), Side(int(side))};
    // Groups are numbered from 1 as new pairs of kind and side turn up: kinds 5, 7, 5 of one side
    // get the groups 1, 2, 1.
    const int group = groups.try_emplace(kind, int(groups.size()) + 1).first->second;
    add(kind.first, kind.second, core::toMap({x, y}), int(std::clamp(number("fr"), 1.f, float(FACINGS))),
        group);
  }
  return true;
}

}
