#include "battle/collision_avoidance.h"

#include "battle/constants.h"
#include "battle/map.h"
#include "battle/movement.h"
#include "battle/path_finder.h"
#include "battle/targets.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {
namespace {

constexpr float MAN = 7, CREW = 18;  // half the size of a soldier, and of the smallest vehicle or gun
constexpr float BETWEEN = 8;         // room that a standing vehicle or gun keeps free on each side
constexpr float BESIDE = 140;        // ground distance within which vehicles and guns check for each other
// A vehicle slows down if the one ahead is nearer than GAP, but never below the share SLOW of its speed.
constexpr float GAP = 30, SLOW = 0.5f;
constexpr float STEP = 14;  // map units a second, for a standing unit that moves aside
// Milliseconds until the next check, depending on what the unit does. CROWDED_MS: it has just moved aside.
constexpr float CROWDED_MS = 50, DRIVING_MS = 100, WALKING_MS = 200, STANDING_MS = 1000;

float dot(core::MapPoint axis, core::MapPoint way) { return axis.x * way.x + axis.y * way.y; }

// The oriented box of ground that a unit covers.
struct Box {
  core::MapPoint at, ahead, aside;  // `ahead` and `aside` have the length 1
  float length, width;              // from the centre to the edge
  float on(core::MapPoint axis) const {
    return length * std::abs(dot(ahead, axis)) + width * std::abs(dot(aside, axis));
  }
};

Box boxOf(const Unit& unit) {
  constexpr float A = 0.92387953f, B = 0.70710678f, C = 0.38268343f;
  constexpr core::MapPoint HEADINGS[FACINGS] = {{1, 0},  {A, C},  {B, B},  {C, A},   {0, 1},   {-C, A},
                                                {-B, B}, {-A, C}, {-1, 0}, {-A, -C}, {-B, -B}, {-C, -A},
                                                {0, -1}, {C, -A}, {B, -B}, {A, -C}};
  const core::MapPoint ahead = HEADINGS[unit.hull.facing() - 1], aside{-ahead.y, ahead.x};
  if (unit.type->infantry()) return {unit.at, ahead, aside, MAN, MAN};
  const auto& outline = unit.type->outline[0];
  const core::MapPoint corner = outline.empty() ? core::MapPoint{} : outline.front();
  return {unit.at, ahead, aside, std::max(std::abs(corner.x), CREW), std::max(std::abs(corner.y), CREW)};
}

bool takesRoom(const Unit& unit) {
  const UnitType& type = *unit.type;
  if (unit.isInside() || unit.pulledBy || unit.inTrench || type.ship) return false;
  return type.infantry() || type.vehicle() || type.artillery();
}

struct Push {
  core::MapPoint way;  // direction of the shortest way out of the other box, as a unit vector
  float depth = 0;     // length of this way; 0: the boxes don't overlap
};

Push pushOutOf(const Box& box, const Box& other, bool isFirst) {
  const core::MapPoint off = box.at - other.at;
  Push least{{}, 1000};
  for (const core::MapPoint axis : {box.ahead, box.aside, other.ahead, other.aside}) {
    const float away = dot(axis, off), depth = box.on(axis) + other.on(axis) - std::abs(away);
    if (depth <= 0) return {};
    if (depth >= least.depth) continue;
    const float side = away > 0 || (away == 0 && isFirst) ? 1.f : -1.f;
    least = {axis * side, depth};
  }
  return least;
}

// A vehicle slows down behind another one that drives in the same direction, so that the vehicles of a column
// keep their distance.
float paceBehind(const Unit& unit, const Box& box, const Unit& next, const Box& there) {
  if (!next.isUnderWay() || std::abs(unit.hull.gapTo(next.hull.facing())) > 3) return 1;
  const core::MapPoint off = there.at - box.at;
  const float lead = dot(box.ahead, off);
  if (lead < 0 || (lead == 0 && next.number > unit.number)) return 1;
  if (std::abs(dot(box.aside, off)) >= box.width + there.on(box.aside)) return 1;
  return std::clamp((lead - box.length - there.on(box.ahead)) / GAP, SLOW, 1.f);
}

bool isFoughtFor(const World& world, int zone) {
  const Mission& mission = world.setup.mission;
  return zone && (world.rules.winCondition == BattleRules::WinCondition::zones ||
                  zone == mission.primary.zone || zone == mission.secondary.zone);
}

// A unit in a fight moves aside only if it can still hit its target from there. A unit whose target has driven away
// has nothing to lose.
bool staysInFight(const World& world, const Unit& unit, core::MapPoint to) {
  const Unit* enemy = world.units.target(unit.attack && !unit.target ? unit.attack->target : unit.target);
  if (!enemy) return true;
  const float reach = unit.type->reach(), now = fireDistance(world, unit.at, enemy->at);
  const bool reaches = fireDistance(world, to, enemy->at) <= std::max(now, reach * FULL_DAMAGE_RANGE_SHARE);
  return now > reach || (reaches && hasLineOfFire(world, to, {}, *enemy));
}

bool mayStep(const World& world, const Unit& unit, core::MapPoint to) {
  if (unit.path ? !canReachAim(world, unit, to) : !staysInFight(world, unit, to)) return false;
  const core::Cell cell = core::cellAt(to);
  if (cell == unit.cell) return true;
  // Between two closed corners, a unit could slip into a gap between trees that no path leaves. So could a soldier
  // who stands in the doorway of a full house, on a closed cell.
  const Mover mover = moverOf(*unit.type);
  const bool isOnOpenCell = world.map.passable(unit.cell, mover);
  if (isOnOpenCell ? !world.map.joined(unit.cell, cell, mover) : !world.map.isRoomy(cell, mover))
    return false;
  const int here = world.map.zoneOf(unit.cell), there = world.map.zoneOf(cell);
  if (here != there && (isFoughtFor(world, here) || isFoughtFor(world, there))) return false;
  // A unit of the mission script that waits on its first cell stays there, because behaviour.cpp sends it to
  // its goal only from this cell.
  return unit.path || !unit.duty || unit.duty->start != unit.cell;
}

}

float avoidCollisions(World& world, Unit& unit) {
  unit.pace = 1;
  const bool fires = unit.barrage.on && unit.barrage.phase != Barrage::Phase::aiming;
  const bool stays = unit.busy() || unit.speed() <= 0 || fires || (unit.type->deployable() && unit.deployed);
  if (stays || !takesRoom(unit)) return STANDING_MS;
  const bool isMan = unit.type->infantry(), goes = unit.isUnderWay();
  Box box = boxOf(unit);
  if (!goes && !isMan) {
    box.length += BETWEEN;
    box.width += BETWEEN;
  }
  core::MapPoint push;   // the sum over all overlapping units, so that a unit between two others stays
  core::MapPoint apart;  // the same, but straight away from their centres, and only if they really touch
  world.units.near(unit.side, unit.at, BESIDE, [&](const Unit& other) {
    // Vehicles drive through soldiers. If one stops there, the soldiers step aside. The other player's soldiers do so
    // on their own device. Older versions of the game leave them there, and they would come back again and again.
    const bool yields = other.type->infantry() == isMan ||
                        (isMan && !unit.path && !other.isUnderWay() && unit.controller != Controller::peer);
    if (!yields || &other == &unit || !takesRoom(other)) return;
    const Box there = boxOf(other);
    if (goes && !isMan) unit.pace = std::min(unit.pace, paceBehind(unit, box, other, there));
    const bool isFirst = unit.number < other.number;
    const Push next = pushOutOf(box, there, isFirst);
    push = push + next.way * next.depth;
    const float aside = isFirst ? 4.f : -4.f;  // parts units that stand exactly side by side
    const core::MapPoint off = box.at - there.at + core::MapPoint{aside, aside};
    apart = apart + off * (std::max(0.f, next.depth - BETWEEN) / (1 + std::hypot(off.x, off.y)));
  });
  const float later = !goes ? STANDING_MS : isMan ? WALKING_MS : DRIVING_MS;
  if (std::hypot(push.x, push.y) < 1 || !world.rules.standingUnitsAvoidCollisions ||
      world.rules.unitsWaitForTargets || goes)
    return later;
  const auto step = [&](core::MapPoint way) {
    const float far = std::hypot(way.x, way.y);
    if (far < 1) return false;
    const core::MapPoint to = unit.at + way * (std::min(STEP * CROWDED_MS / 1000, far / 2) / far);
    if (!mayStep(world, unit, to)) return false;
    moveTo(world, unit, to);
    return true;
  };
  if (step(push)) return CROWDED_MS;
  // A wall, a river or its fight keeps the unit from that. So tanks that have stopped side by side on a bridge move
  // apart along the bridge.
  constexpr float B = 0.70710678f;
  core::MapPoint open;
  for (const core::MapPoint way :
       {core::MapPoint{1, 0}, {B, B}, {0, 1}, {-B, B}, {-1, 0}, {-B, -B}, {0, -1}, {B, -B}})
    if (dot(way, apart) > dot(open, apart) && mayStep(world, unit, unit.at + way)) open = way;
  return step(open * dot(open, apart)) ? CROWDED_MS : later;
}

}
