// Keeps drawn units apart. In the simulation, units may overlap. So units that are too close to others are drawn
// beside their positions.
#include <algorithm>
#include <cmath>

#include "battle/map.h"
#include "battle/path_finder.h"
#include "battlefield/unit_places.h"

namespace battlefield {

using battle::Side, battle::Unit;

constexpr float FLAT = 0.6f;  // on the screen, a circle on the ground looks like a flat ellipse

// These units don't give way to others, and others don't give way to them.
static bool isBound(const Unit& unit) {
  return unit.isInside() || unit.inTrench || unit.pulledBy || unit.pulls || unit.docked ||
         unit.type->family == battle::Family::train;
}

void UnitPlaces::spreadOverlapping(float ms) {
  constexpr float TRENCH_DEPTH = 12;  // soldiers in a trench are drawn this many pixels lower
  constexpr float LAG = 150;       // ms; smooths the offset, as `aside` may change back and forth near a wall
  constexpr float RAISES = 0.03f;  // pixels a ms; faster, soldiers at a bank would seem to jump
  for (const Unit& unit : battle.units())
    if (unit.alive()) seen(unit.id).aside = giveWay(unit, ms);
  for (const Unit& unit : battle.units()) {
    Seen& one = seen(unit.id);
    Vec to = unit.inTrench ? Vec{0, TRENCH_DEPTH} : insideRailing(unit, one);
    const float more = depthInWater(unit, toVec(unit.at) + to) - one.raised;
    one.raised += std::clamp(more, -RAISES * ms, RAISES * ms);
    to.y -= one.raised;
    one.drawn = one.drawn + (to - one.drawn) * (1 - std::exp(-ms / LAG));
  }
}

// Returns the unit's new offset. A moving unit gives way quickly, a standing unit slowly.
Vec UnitPlaces::giveWay(const Unit& unit, float ms) {
  // The share of its way that a drawn unit moves in one ms: away from other units (GIVES), slowly back to its
  // position (RETURNS), or quickly back (BACK).
  constexpr float GIVES = 0.005f, RETURNS = 0.0006f, BACK = 0.006f;
  constexpr float FAST = 0.03f, SLOW = 0.01f;  // speed limits for moving and standing units, in pixels a ms
  const Vec aside = seen(unit.id).aside, home = aside * std::max(0.f, 1 - BACK * ms);
  if (isBound(unit)) return home;
  if (unit.speed() <= 0) return aside;

  const Vec push = pushFromOthers(unit, toVec(unit.at) + aside);
  Vec step = Vec{push.x, push.y * FLAT} * (GIVES * ms);
  if (unit.isUnderWay()) step = step - aside * (RETURNS * ms);
  // Soldiers give way more slowly. Otherwise their feet would seem to slide.
  const float most = (unit.isUnderWay() ? FAST : SLOW) * (unit.type->infantry() ? 0.3f : 1.f) * ms;
  if (const float far = std::hypot(step.x, step.y); far > most) step = step * (most / far);

  const Vec next = aside + step;
  const bool isNear = std::hypot(next.x, next.y / FLAT) <= (unit.type->infantry() ? 24 : 60);
  if (isNear && isPassable(unit, next) && isInZone(unit, next)) return next;
  // The unit has moved, and its old offset may now lead into water, a wall or another zone. Then the offset
  // shrinks: slowly if it leads into another zone, otherwise quickly.
  if (!isPassable(unit, aside)) return home;
  if (!isInZone(unit, aside)) return aside * std::max(0.f, 1 - most / std::hypot(aside.x, aside.y));
  return aside;
}

// The sum of the pushes from units that are too close. `at`: this unit's position with its offset.
Vec UnitPlaces::pushFromOthers(const Unit& unit, Vec at) {
  constexpr float BESIDE_ENEMIES = 0.75f;  // beside an enemy, this part of the usual distance is enough
  const auto room = [this](const Unit& one) { return unitSprites.of(*one.type).roomRadius; };
  const float own = room(unit);
  Vec push;
  const auto add = [&](const Unit& other) {
    if (&other == &unit || isBound(other) || other.type->ship != unit.type->ship) return;
    // Units ignore enemy soldiers here, because vehicles run over them. Units also ignore enemies that the
    // player doesn't see.
    if (other.side != unit.side && (other.type->infantry() || seen(other.id).opacity <= 0)) return;
    const Vec there = toVec(other.at) + seen(other.id).aside;
    Vec away{at.x - there.x, (at.y - there.y) / FLAT};
    const float needed = (own + room(other)) * (other.side == unit.side ? 1 : BESIDE_ENEMIES);
    const float square = away.x * away.x + away.y * away.y;
    if (square >= needed * needed) return;
    float far = std::sqrt(square);
    if (far < 1) {
      away = {unit.number < other.number ? 1.f : -1.f, 0};
      far = 1;
    }
    // Small units give way more than large ones.
    push = push + away * ((needed - far) / far * room(other) / needed);
  };
  for (const Side side : {Side::own, Side::enemy})
    if (side == unit.side || !unit.type->infantry()) battle.units().near(side, unit.at, 180, add);
  return push;
}

// The unit mustn't be drawn in water or in a wall.
bool UnitPlaces::isPassable(const Unit& unit, Vec aside) const {
  const float far = std::hypot(aside.x, aside.y), wide = unit.type->infantry() ? 4 : 26;
  const Vec edge = far > 1 ? aside * (1 + wide / far) : aside;
  const core::Cell cell = core::cellAt(toMapPoint(toVec(unit.at) + edge));
  return cell == unit.cell || battle.map().joined(unit.cell, cell, battle::moverOf(*unit.type));
}

// The player must see correctly in which zone the unit stands.
bool UnitPlaces::isInZone(const Unit& unit, Vec aside) const {
  const core::Cell middle = core::cellAt(toMapPoint(toVec(unit.at) + aside));
  return !battle.map().holds(middle) || battle.map().zoneOf(middle) == battle.map().zoneOf(unit.cell);
}

// Keeps units inside the railings of a bridge. On its outer cells, half of a hull would be over the water.
// Units keep a greater distance from the front railing, because they would be drawn over it: the whole bridge
// is drawn below the units. If a unit's path crosses the bridge, the unit is moved inwards before it drives
// onto the bridge. Units that only drive past the bridge aren't moved inwards, but other units can't push
// them into a railing.
Vec UnitPlaces::insideRailing(const Unit& unit, Seen& seen) const {
  constexpr float TILE = core::TILE;
  const float behind = unit.type->infantry() ? 2 : 24, before = unit.type->infantry() ? 44 : 36;
  core::MapPoint off = toMapPoint(seen.aside);
  bool isCrossing = false;
  for (const battle::BuildingId id : bridges) {
    const battle::Building& bridge = battle.map().building(id);
    const int length = std::max(bridge.type->width, bridge.type->height);
    const int width = std::min(bridge.type->width, bridge.type->height);
    const bool isAlongX = bridge.type->width > bridge.type->height;
    const core::Cell corner = bridge.level->corner;
    const core::MapPoint from = unit.at - core::centre(corner);
    const float side = float(width) * TILE / 2;
    const float across = (isAlongX ? from.y : from.x) + side - TILE / 2;  // 0 on the bridge's middle line
    const float away =
        std::abs((isAlongX ? from.x : from.y) + float(length - 1) * TILE / 2) - float(length) * TILE / 2;
    const float beside = std::max(0.f, std::abs(across) / TILE - side / TILE);
    if (bridge.isDestroyed || away > 4 * TILE || beside > 1) continue;

    const int here = isAlongX ? unit.cell.x : unit.cell.y;
    const int middle = (isAlongX ? corner.x : corner.y) - length / 2;
    const auto isOpen = [&](int along, int cells) {
      return battle.map().passable(isAlongX ? core::Cell{along, corner.y + cells}
                                            : core::Cell{corner.x + cells, along});
    };
    const auto isOver = [&](core::Cell cell) {
      return (isAlongX ? cell.x : cell.y) == middle && battle.map().buildingAt(cell) == id;
    };
    isCrossing = isCrossing || (away <= 0 && !(isOpen(here, 1) && isOpen(here, -width))) ||
                 (unit.path && std::ranges::any_of(unit.path->cells, isOver));

    float& pushed = isAlongX ? off.y : off.x;
    const float wanted = across + pushed;
    // A side has no railing if units can leave the bridge there, for example to another bridge beside it.
    const float least = isOpen(middle, -width) ? wanted : behind - side;
    const float most = isOpen(middle, 1) ? wanted : side - before;
    const float inside = std::max(least, std::min(most, wanted));
    const float kept = std::max(std::min(least, across), std::min(std::max(most, across), wanted));
    const float part = std::clamp((4 - away / TILE) / 3, 0.f, 1.f);
    pushed += (std::lerp(kept, inside, seen.onBridge) - wanted) * part * (1 - beside);
  }
  const float driven = seen.went / TILE / 2;
  seen.onBridge = std::clamp(seen.onBridge + (isCrossing ? driven : -driven), 0.f, 1.f);
  return toVec(off);
}

// The position of a unit is the middle of its picture. So if it stands at a bank, with the water in front of it,
// its feet or tracks would be in the water. Returns by how much it has to be drawn higher.
float UnitPlaces::depthInWater(const Unit& unit, Vec at) const {
  constexpr float STEP = 2, MOST = 26;
  if (unit.type->ship || unit.type->family == battle::Family::train) return 0;
  const float foot = unit.type->infantry() ? 29 : 24, wide = unit.type->infantry() ? 4 : 20;
  const auto isWet = [&](float aside, float below) {
    const core::Cell cell = core::cellAt(toMapPoint(at + Vec{aside, below}));
    return water.at(cell) && !battle.map().passable(cell);
  };
  float depth = 0;
  while (depth < MOST && (isWet(-wide, foot - depth) || isWet(wide, foot - depth))) depth += STEP;
  return depth;
}

}
