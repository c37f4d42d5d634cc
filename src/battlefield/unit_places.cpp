#include "battlefield/unit_places.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "battle/map.h"
#include "battle/referee.h"
#include "battle/vision.h"
#include "battlefield/ground.h"

namespace battlefield {

using battle::Side, battle::Unit, battle::UnitId;

namespace {
constexpr float FADE_MS = 250;
// Enemies stay in the picture for this long after they are out of sight. A shot from the dark shows who fired
// only for a second, and players need longer to tap that enemy.
constexpr float STAYS_MS = 1500;
// An enemy that fires again and again from the same place in the dark stays in the picture between its shots. Most
// tanks and guns reload in less than 5.5 s, and the first second after a shot is added to this.
constexpr float FIRES_MS = 4500;
constexpr float END_MS = 1200;  // at the end of a battle, unseen enemies fade in slowly
// No unit or plane moves this far in one step. If its position on the map changes by more, it is drawn at the
// new position at once, without interpolation.
constexpr float JUMP = 60;
}

UnitPlaces::UnitPlaces(const battle::Battle& battle, UnitSprites& unitSprites)
    : battle(battle), unitSprites(unitSprites) {
  for (const battle::Building& house : battle.map().buildings())
    if (house.level->isBridge) bridges.push_back(house.id);
  water = {battle.map().width(), battle.map().height()};
  for (const battle::MapObject& object : battle.map().level().objects)
    if (object.tile->image.find("ground-water") != std::string::npos)
      for (int x = 0; x < BLOCK; ++x)
        for (int y = 0; y < BLOCK; ++y)
          if (const core::Cell cell = object.cell - core::Cell{x, y}; water.holds(cell)) water[cell] = true;
  savePositions();
}

UnitPlaces::Seen& UnitPlaces::seen(UnitId id) {
  if (id.index >= memory.size()) memory.resize(id.index + 64);
  Seen& seen = memory[id.index];
  if (seen.id != id) {
    seen = {.id = id};
    if (const Unit* unit = battle.units().find(id)) {
      seen.from = seen.at = unit->at;
      // The player's new units are visible at once.
      seen.opacity = unit->side == Side::own && !unit->isInside() ? 1 : 0;
      seen.onBridge = battle.map().buildingAt(unit->cell) ? 1 : 0;
    }
  }
  return seen;
}
const UnitPlaces::Seen* UnitPlaces::find(UnitId id) const {
  return id.index < memory.size() && memory[id.index].id == id ? &memory[id.index] : nullptr;
}

// The other device sends the positions of its units every one to three seconds. The picture of a unit glides to
// the new position instead of jumping there.
void UnitPlaces::applyPeerReports() {
  // A unit that is at least this far from its new position jumps there.
  constexpr float FAR = 200;
  for (const Unit& unit : battle.units()) {
    if (unit.controller != battle::Controller::peer) continue;
    Seen& place = seen(unit.id);
    const core::MapPoint off = unit.at - place.at;
    if (std::abs(off.x) + std::abs(off.y) >= FAR) continue;
    place.from = place.from + off;
    place.drawn = place.drawn - toVec(off);
  }
}

void UnitPlaces::savePositions() {
  for (const Unit& unit : battle.units()) seen(unit.id).from = unit.at;
  flying = battle.air().planes();
}

void UnitPlaces::step(double ms) {
  const float passed = float(ms);
  const float change = ms > 0 ? passed / (battle.over() ? END_MS : FADE_MS) : 1;  // in a pause: at once
  for (Seen& seen : memory) {
    if (!seen.id) continue;
    const Unit* unit = battle.units().find(seen.id);
    if (!unit) {
      seen = {};
      continue;
    }
    seen.went = std::abs(unit->at.x - seen.at.x) + std::abs(unit->at.y - seen.at.y);
    seen.at = unit->at;
    if (!unit->alive()) continue;
    const float longest = unit->seenMs > 0 ? FIRES_MS : STAYS_MS;
    seen.staysMs = battle.vision().shows(Side::own, *unit) ? longest : seen.staysMs - passed;
    if (seen.went > 0) seen.staysMs = std::min(seen.staysMs, STAYS_MS);
    // Who has driven on in the dark isn't where the player saw it.
    if (seen.went > 0 && seen.staysMs < -LATE_TAP) seen.staysMs = Seen::NEVER;
    const bool isVisible = !unit->isInside() && shows(*unit);
    // Who comes out of a house stands at its exit at once, not on the way there.
    if (isVisible && seen.opacity <= 0) seen.from = unit->at;
    seen.opacity = std::clamp(seen.opacity + (isVisible ? change : -change), 0.f, 1.f);
  }
  spreadOverlapping(passed);
  if (battle.referee().isStopped()) endedMs += passed;
}

// --- visibility

bool UnitPlaces::shows(const Unit& unit) const {
  // At the end all units are shown: one that the player didn't see may have decided the battle.
  const Seen* seen = find(unit.id);
  return battle.over() || battle.vision().shows(Side::own, unit) || (seen && seen->staysMs > 0) ||
         std::ranges::find(revealed, unit.id) != revealed.end() || isPartlyLit(unit);
}

bool UnitPlaces::hasShown(const Unit& unit, float ms) const {
  const Seen* seen = find(unit.id);
  return shows(unit) || (seen && seen->staysMs > -ms);
}

float UnitPlaces::opacity(UnitId id) const {
  const Seen* seen = find(id);
  return seen ? seen->opacity : 0;
}

// Trains and ships are many cells long. They stay visible while a part of them is outside the dark fog.
bool UnitPlaces::isPartlyLit(const Unit& unit) const {
  if (!isDark || (unit.type->family != battle::Family::train && !unit.type->ship)) return false;
  const float half = unitSprites.of(*unit.type).sheet->frameSize(1).x * 0.4f;
  const float heading = unit.hull.heading() * std::numbers::pi_v<float> / 180;
  for (float ahead = -half; ahead <= half; ahead += core::TILE / 2.f)
    if (!isDark(core::cellAt({unit.at.x + ahead * std::cos(heading), unit.at.y + ahead * std::sin(heading)})))
      return true;
  return false;
}

// --- places

Vec UnitPlaces::of(const Unit& unit) const {
  const Seen* seen = find(unit.id);
  if (!seen) return toVec(unit.at);
  core::MapPoint at = unit.at;
  const core::MapPoint way = at - seen->from;
  if (unit.alive() && std::abs(way.x) + std::abs(way.y) < JUMP) at = seen->from + way * interpolation;
  return toVec(at) + seen->drawn;
}

Vec UnitPlaces::at(core::MapPoint at) const {
  for (const Seen& one : memory)
    if (one.drawn.x != 0 || one.drawn.y != 0)
      if (const Unit* unit = battle.units().find(one.id); unit && unit->at == at) return of(*unit);
  return toVec(at);
}

// Planes that attack targets on the ground are drawn in formation. Scouts, fighters and planes that drop units
// are drawn at their true position.
static bool inFormation(const battle::Plane& plane) {
  return !plane.scout && !plane.fighter && plane.type->carries.empty();
}

Vec UnitPlaces::flightOf(const battle::Plane& plane, float ms) {
  if (plane.chasing) return toVec(plane.lastStep) * (ms / float(battle::STEP_MS));
  return (toVec(plane.to) - toVec(plane.from)) * (ms / std::max(1.f, plane.legMs));
}

Vec UnitPlaces::shadowOf(const battle::Plane& plane) const {
  const Vec on = flightOf(plane, endedMs);  // planes fly on after the end, when the simulation has stopped
  if (!inFormation(plane)) return toVec(plane.at) + on;
  const core::MapPoint at =
      plane.at + core::MapPoint{float(plane.offsetToFirst.x), float(plane.offsetToFirst.y)} * core::TILE;
  constexpr float BEHIND = 60;
  const float beside = float(plane.place) * battle::Plane::BESIDE,
              behind = float(std::abs(plane.place)) * BEHIND;
  const bool left = plane.heading == 2 || plane.heading == 3, up = plane.heading > 2;
  return toVec(at) + on + Vec{left == up ? -beside : beside, beside / 2} +
         Vec{left ? behind : -behind, (up ? behind : -behind) / 2};
}

Vec UnitPlaces::of(const battle::Plane& plane) const {
  const auto drawn = [this](const battle::Plane& one) { return shadowOf(one) - Vec{0, one.height}; };
  const Vec now = drawn(plane);
  for (const battle::Plane& before : flying)
    if (before.id == plane.id && endedMs <= 0) {
      const Vec then = drawn(before), way = now - then;
      // A plane on patrol has left the map and enters it elsewhere. It isn't drawn on the way.
      if (std::abs(way.x) + std::abs(way.y) >= JUMP) return now;
      return then + way * interpolation;
    }
  return now;
}

std::optional<Vec> UnitPlaces::lastOf(battle::PlaneId id) const {
  for (const battle::Plane& before : flying)
    if (before.id == id) return shadowOf(before) - Vec{0, before.height};
  return {};
}

UnitPlaces::Muzzle UnitPlaces::muzzle(const Unit& unit, int barrel, bool upward) const {
  const UnitSprite& sprite = unitSprites.of(*unit.type);
  const Vec at = of(unit);
  if (unit.type->mount == battle::UnitType::Mount::turret && barrel >= 0) {
    const int facing = barrel ? unit.secondTurret.facing() : unit.turret.facing();
    if (upward && std::size_t(facing) <= sprite.upperMuzzles.size()) {
      const float angle =
          std::size_t(facing) <= sprite.angles.size() ? sprite.angles[std::size_t(facing - 1)] : -60;
      // `upperMuzzles` are for a hull with the same facing as the turret.
      const Vec aside = sprite.pivotOf(unit.hull.facing()) - sprite.pivotOf(facing);
      return {at + (sprite.upperMuzzles[std::size_t(facing - 1)] + aside) * sprite.scale, angle};
    }
    const Vec size = sprite.sheet->frameSize(unit.type->family == battle::Family::train ? 5 : 17);
    // The pictures of anti-aircraft guns are higher, because they have room for raised barrels.
    const Vec barrelEnd = onEllipse(facing, size.x / 2, std::min(size.y / 2, size.x / 4));
    return {at + (sprite.pivotOf(unit.hull.facing(), barrel) + barrelEnd) * sprite.scale, flashAngle(facing)};
  }
  const int facing = unit.type->infantry() ? unit.pictureFacing() : unit.hull.facing();
  std::size_t index = std::size_t(facing - 1) + (unit.type->infantry() && unit.lying ? 8 : 0);
  Muzzle muzzle{at, flashAngle(unit.hull.facing())};
  if (index < sprite.muzzles.size()) muzzle.at = at + sprite.muzzles[index];
  const bool hasTube = unit.type->longRange || (unit.type->infantry() && barrel >= 0);
  if (hasTube && std::size_t(facing) <= sprite.angles.size())
    muzzle.angle = sprite.angles[std::size_t(facing - 1)];
  return muzzle;
}

}
