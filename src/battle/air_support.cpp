#include "battle/air_support.h"

#include "battle/blast.h"
#include "battle/facing.h"
#include "battle/map.h"
#include "battle/projectiles.h"
#include "battle/referee.h"
#include "battle/script.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"

namespace battle {
namespace {

// Cells from the start of a plane's approach to its target, and from the target to the end of its climb.
constexpr int APPROACH = 30;
constexpr float CRUISE_HEIGHT = 300, ATTACK_HEIGHT = 100, CLIMB_HEIGHT = 150, EXIT_HEIGHT = 200;
constexpr float RAID_MS = 10;       // flight time for each screen unit
constexpr float PATROL_MS = 100;    // the same for a patrol plane whose speed is 1
constexpr float PATROL_TIME = 210;  // seconds
constexpr int BEYOND = 10;          // patrols begin and end each flight this many cells outside the map
constexpr float KILL_RANGE = 600, KILL_MS = 1000, BURST_MS = 300;
constexpr int BURSTS = 6;
constexpr int MOST_PASSENGERS = 6;  // each plane reserves unit numbers for this many soldiers

float flightDistance(core::MapPoint a, float aHeight, core::MapPoint b, float bHeight) {
  core::ScenePoint from = core::toScene(a), to = core::toScene(b);
  float x = to.x - from.x, y = to.y - bHeight - from.y + aHeight;
  return std::sqrt(x * x + y * y);
}

bool alongX(int heading) { return heading % 2 == 1; }
int forward(int heading) { return heading <= 2 ? 1 : -1; }
core::Cell ahead(core::Cell cell, int heading, int cells) {
  return alongX(heading) ? core::Cell{cell.x + cells * forward(heading), cell.y}
                         : core::Cell{cell.x, cell.y + cells * forward(heading)};
}
core::Cell aside(core::Cell cell, int heading, int cells) {
  return alongX(heading) ? core::Cell{cell.x, cell.y + cells} : core::Cell{cell.x + cells, cell.y};
}

void addAttack(Plane& plane, core::Cell target) {
  if (const int men = int(plane.type->carries.size())) {
    for (int man = 0; man < men; ++man)
      plane.legs.push_back({ahead(target, plane.heading, man - 2), CRUISE_HEIGHT, PlaneAct::parachute, man});
    return;
  }
  const RaidPlan& plan = plane.type->raid;
  for (int cells = plan.from; cells <= plan.to; ++cells)
    plane.legs.push_back({ahead(target, plane.heading, cells), ATTACK_HEIGHT,
                          cells == plan.centre ? plan.centreAct : plan.act});
}

}

const Plane* AirSupport::find(PlaneId id) const {
  for (const Plane& plane : flying) {
    if (plane.id == id && !plane.gone) return &plane;
  }
  return nullptr;
}

Plane& AirSupport::add(const UnitType& type, Side side, float waitMs) {
  Plane plane;
  plane.id = {count++, 1};
  plane.type = &type;
  plane.side = side;
  plane.damage = type.gun.damage;
  plane.hp = type.hp;
  plane.waitMs = waitMs;
  flying.push_back(std::move(plane));
  world.tell(event::PlaneComing{flying.back().id});
  return flying.back();
}

void AirSupport::callRaid(Raid raid) {
  if (!raid.type || raid.targets.empty()) return;
  if (!raid.seed) raid.seed = newSeed(world.random) + 1;
  world.tell(event::RaidCalled{raid.controller, raid.type->id, raid.side, raid.targets.front(), raid.count,
                               raid.landingCells, raid.group, raid.numbersAfter, raid.seed});
  Random random(raid.seed);
  int width = world.map.width(), height = world.map.height();

  // Planes enter over the edge of the map that is farthest from a randomly chosen target.
  const core::Cell any = random.pick(raid.targets);
  int x = any.x * 2 < width ? width - any.x : any.x, y = any.y * 2 < height ? height - any.y : any.y;
  const int heading = y < x ? (any.x * 2 < width ? 3 : 1) : (any.y * 2 < height ? 4 : 2);
  const core::Cell out = ahead(any, heading, APPROACH);
  const bool leavesMap = alongX(heading) ? out.x < 0 || out.x > width : out.y < 0 || out.y > height;

  const auto isBefore = [heading](core::Cell one, core::Cell other) {  // on a way in this direction
    return (other.x - one.x + other.y - one.y) * forward(heading) > 0;
  };

  if (raid.count > 1 && raid.targets.size() == 1) {
    for (int more = 0; more < raid.count; ++more) {
      const core::Cell near = raid.targets[0] + core::Cell{random.whole(-2, 2), random.whole(-2, 2)};
      if (world.map.holds(near)) raid.targets.push_back(near);
    }
  }
  for (int number = 0; number < raid.count; ++number) {
    const core::Cell target = random.pick(raid.targets);
    Plane& plane = add(*raid.type, raid.side, float(random.whole(100, 4000) + 500));
    plane.heading = heading;
    plane.landingCells = raid.landingCells;
    plane.group = raid.group;
    plane.controller = raid.controller;
    if (raid.numbersAfter) plane.numbersAfter = raid.numbersAfter + number * MOST_PASSENGERS;
    const bool men = !raid.type->carries.empty();
    const int end = forward(heading) > 0 ? (alongX(heading) ? width : height) : 1;
    const int start = forward(heading) > 0 ? 1 : (alongX(heading) ? width : height);
    plane.entry = alongX(heading) ? core::Cell{start, target.y} : core::Cell{target.x, start};
    // If the target is near this edge, the approach begins outside the map. The plane starts there, because it
    // can't fly backwards.
    const core::Cell approach = ahead(target, heading, -APPROACH), away = ahead(target, heading, APPROACH);
    const bool entersFirst = isBefore(plane.entry, approach);
    plane.at = core::centre(entersFirst ? plane.entry : approach);
    joinWedge(plane);
    if (entersFirst) plane.legs.push_back({approach, CRUISE_HEIGHT});
    addAttack(plane, target);
    plane.legs.push_back({away, men ? CRUISE_HEIGHT : CLIMB_HEIGHT});
    const core::Cell exit = alongX(heading) ? core::Cell{end, target.y} : core::Cell{target.x, end};
    if (!men && !leavesMap && isBefore(away, exit)) plane.legs.push_back({exit, EXIT_HEIGHT});
    plane.random = Random(random.next());
  }
}

// Planes that come together would overlap, because their targets are usually close together. So they are drawn as
// a wedge that flies to the first plane's target. Each takes the place nearest to its own course. Only a plane whose
// own target lies far to the side keeps its own course.
void AirSupport::joinWedge(Plane& plane) const {
  constexpr int FAR = 6;  // cells
  constexpr int PLACES[] = {0, -1, 1, -2, 2};
  int taken[std::size(PLACES)] = {};
  bool isFirst = true;
  for (const Plane& other : flying) {
    if (other.id == plane.id || other.waitMs <= 0 || other.type != plane.type || other.side != plane.side ||
        other.heading != plane.heading) {
      continue;
    }
    const core::Cell toFirst = other.entry + other.offsetToFirst - plane.entry;
    if (isFirst ? std::abs(toFirst.x + toFirst.y) > FAR : toFirst != plane.offsetToFirst) continue;
    plane.offsetToFirst = toFirst;
    isFirst = false;
    ++taken[other.place + 2];
  }
  const float toFirst = float(plane.offsetToFirst.x + plane.offsetToFirst.y) * core::TILE;
  plane.place = *std::ranges::min_element(PLACES, {}, [&](int place) {
    return std::pair(taken[place + 2], std::abs(toFirst + float(place) * Plane::BESIDE));
  });
}

void AirSupport::fly(Plane& plane, core::MapPoint to, float height, float msPerUnit) {
  plane.from = plane.at;
  plane.fromHeight = plane.height;
  plane.to = to;
  plane.toHeight = height;
  plane.flownMs = 0;
  plane.legMs = std::max(1.f, flightDistance(plane.at, plane.height, to, height) * msPerUnit);
}

void AirSupport::nextLeg(Plane& plane) {
  if (plane.next > 0) act(plane, plane.legs[plane.next - 1]);
  if (plane.next == plane.legs.size()) return leave(plane, false);
  const Leg& leg = plane.legs[plane.next++];
  fly(plane, core::centre(leg.to), leg.height, RAID_MS * plane.type->flightTimeFactor);
}

// Bombs fall in pairs. The second one does no damage; it is there for the look and the sound.
void AirSupport::bomb(Plane& plane, core::Cell cell, bool fromWings) {
  auto drop = [&](core::Cell at) {
    if (!world.map.holds(at)) return;
    const core::MapPoint point = core::centre(at);
    for (const bool second : {false, true}) {
      world.projectiles.launch({.munition = Munition::bomb,
                                .from = point,
                                .to = point,
                                .cell = at,
                                .waitMs = second ? float(plane.random.whole(50, 200)) : 0.f,
                                .damage = second ? 0 : plane.damage,
                                .side = plane.side});
    }
  };
  if (!fromWings) return drop(cell);
  drop(aside(cell, plane.heading, -2));
  drop(aside(cell, plane.heading, 2));
}

// All planes of a wing drop their soldiers at the same place. On the same cell, one shell could kill several of them.
core::Cell AirSupport::landingCellNear(core::Cell wanted, const UnitType& soldier) const {
  constexpr int FARTHEST = 4;
  std::vector<core::Cell> taken;
  for (const Parachute& man : falling) taken.push_back(man.cell);
  for (const Unit& unit : std::as_const(world.units))
    if (unit.alive()) taken.push_back(unit.cell);
  const auto ground = world.map.groundAround(wanted, 2 * FARTHEST, moverOf(soldier));
  const auto isFree = [&](core::Cell cell) { return ground.at(cell) && !std::ranges::count(taken, cell); };
  return nearestCell(wanted, FARTHEST, isFree).value_or(wanted);
}

void AirSupport::act(Plane& plane, const Leg& leg) {
  switch (leg.act) {
    case PlaneAct::none:
      return;
    case PlaneAct::bomb:
      return bomb(plane, leg.to, false);
    case PlaneAct::wingBombs:
      return bomb(plane, leg.to, true);
    case PlaneAct::allBombs:
      bomb(plane, leg.to, true);
      return bomb(plane, leg.to, false);
    case PlaneAct::parachute: {
      if (plane.landingCells.empty()) return;
      const std::size_t man = std::size_t(leg.passenger);
      const core::Cell wanted = plane.landingCells[std::min(man, plane.landingCells.size() - 1)];
      const core::Cell cell = landingCellNear(wanted, *world.catalogue().unit(plane.type->carries[man]));
      falling.push_back({plane.type->carries[man], plane.side, plane.at, core::centre(cell), cell,
                         plane.group, plane.controller,
                         plane.numbersAfter ? plane.numbersAfter + leg.passenger + 1 : 0});
      return;
    }
    case PlaneAct::strafe:
    case PlaneAct::strafeCentre: {
      const core::Cell hit = ahead(leg.to, plane.heading, 10);
      world.tell(event::Shot{
          .byPlane = plane.id, .munition = Munition::planeGun, .from = plane.at, .to = core::centre(hit)});
      for (const int side : {-2, 0, 2}) {
        const core::Cell cell = aside(hit, plane.heading, side);
        if ((side == 0 && leg.act != PlaneAct::strafeCentre) || !world.map.holds(cell)) continue;
        world.blasts.blast(
            {.at = cell, .damage = plane.damage, .munition = Munition::planeGun, .side = plane.side});
      }
    }
  }
}

void AirSupport::callPatrol(const UnitType& type, Side side, std::uint64_t seed, Controller controller) {
  if (!seed) seed = newSeed(world.random) + 1;
  world.tell(event::PatrolCalled{controller, type.id, side, seed});
  Plane& plane = add(type, side, 0);
  plane.controller = controller;
  plane.fighter = type.fighter;
  plane.scout = !plane.fighter;
  plane.patrolSeconds = PATROL_TIME;
  plane.random = Random(seed);
  crossMap(plane);
  world.tell(event::PlaneArrived{plane.id});
}

// A patrol's next flight straight across the map, from outside one edge to outside the opposite one.
void AirSupport::crossMap(Plane& plane) {
  int width = world.map.width(), height = world.map.height();
  int x = plane.random.whole(1, width), y = plane.random.whole(1, height);
  plane.heading = plane.random.whole(1, 4);
  core::Cell low = alongX(plane.heading) ? core::Cell{1 - BEYOND, y} : core::Cell{x, 1 - BEYOND};
  core::Cell high = alongX(plane.heading) ? core::Cell{width + BEYOND, y} : core::Cell{x, height + BEYOND};
  if (forward(plane.heading) < 0) std::swap(low, high);
  plane.entry = low;
  plane.at = core::centre(low);
  plane.chasing = false;
  fly(plane, core::centre(high), CRUISE_HEIGHT,
      PATROL_MS / std::max(1.f, plane.type->speed) * plane.type->flightTimeFactor);
  plane.patrolSeconds -= plane.legMs / 1000;
}

void AirSupport::chase(Plane& plane, float ms) {
  const Plane* prey = find(plane.prey);
  // When its prey is gone, the fighter flies straight on until it is off the map. If it has fired, it leaves
  // the battle there. Otherwise it patrols again, but doesn't choose another prey.
  if (!prey) {
    plane.at = plane.at + plane.lastStep;
    const core::Cell cell = core::cellAt(plane.at);
    if (cell.x > -BEYOND && cell.y > -BEYOND && cell.x < world.map.width() + BEYOND &&
        cell.y < world.map.height() + BEYOND && plane.lastStep != core::MapPoint{}) {
      return;
    }
    if (plane.firingMs >= 0) return leave(plane, false);
    return crossMap(plane);
  }
  // The fighter first flies to the line on which its prey flies. Then it follows this line to the prey, which may
  // be ahead or have passed already. If the prey is a fighter, too, the plane flies straight at the prey. Two
  // fighters that flew to each other's lines would miss each other.
  const core::Cell cell = core::cellAt(plane.at);
  core::MapPoint to = prey->at;
  if (!prey->fighter && alongX(prey->heading) && cell.y != prey->entry.y)
    to = core::centre({cell.x, prey->entry.y});
  if (!prey->fighter && !alongX(prey->heading) && cell.x != prey->entry.x)
    to = core::centre({prey->entry.x, cell.y});
  const float left = screenDistance(plane.at, to);
  const float step = plane.type->speed * float(world.rules.pursuitFactor) * ms / 1000;
  if (left > 0) {
    const float part = std::min(1.f, step / left);
    plane.lastStep = (to - plane.at) * part;
    plane.at = plane.at + plane.lastStep;
    plane.heading = (facingTo({}, plane.lastStep) + 1) / 4 % 4 + 1;
  }
  if (plane.firingMs < 0 && flightDistance(plane.at, plane.height, prey->at, prey->height) < KILL_RANGE)
    plane.firingMs = 0;
  if (plane.firingMs < 0) return;
  plane.firingMs += ms;
  if (plane.bursts < BURSTS && plane.firingMs >= float(plane.bursts) * BURST_MS) {
    ++plane.bursts;
    world.tell(
        event::Shot{.byPlane = plane.id, .munition = Munition::planeGun, .from = plane.at, .to = prey->at});
  }
  if (plane.firingMs >= KILL_MS) shootDown(*find(plane.prey));
}

void AirSupport::leave(Plane& plane, bool shot) {
  if (std::exchange(plane.gone, true)) return;
  world.tell(event::PlaneGone{plane.id, plane.side, plane.type->id, plane.at, shot, plane.controller});
  if (shot) world.referee.planeShotDown(*plane.type, plane.side);
}

void AirSupport::removeAll() {
  for (Plane& plane : flying) leave(plane, false);
  falling.clear();
}
void AirSupport::shootDown(Plane& plane) { leave(plane, true); }

void AirSupport::step(double ms) {
  for (std::size_t i = 0; i < flying.size(); ++i) step(flying[i], float(ms));
  std::erase_if(flying, [](const Plane& plane) { return plane.gone; });

  for (Parachute& man : falling) man.fallenMs += float(ms);
  for (std::size_t i = 0; i < falling.size();) {
    if (falling[i].fallenMs < Parachute::FALL_MS) {
      ++i;
      continue;
    }
    const Parachute landed = falling[i];
    falling.erase(falling.begin() + std::ptrdiff_t(i));
    land(landed);
  }
}

void AirSupport::step(Plane& plane, float ms) {
  if (plane.gone) return;
  if (plane.waitMs > 0) {
    if ((plane.waitMs -= ms) > 0) return;
    world.tell(event::PlaneArrived{plane.id});
    return nextLeg(plane);
  }
  if (plane.fighter && !plane.prey) choosePrey(plane);
  if (plane.chasing) return chase(plane, ms);
  plane.flownMs += ms;
  const float part = std::min(1.f, plane.flownMs / plane.legMs);
  plane.at = plane.from + (plane.to - plane.from) * part;
  plane.height = plane.fromHeight + (plane.toHeight - plane.fromHeight) * part;
  if (plane.scout && plane.side == Side::own) world.vision.refresh();
  if (part < 1) return;
  if (!plane.legs.empty())
    nextLeg(plane);
  else if (plane.patrolSeconds < 0)
    leave(plane, false);
  else
    crossMap(plane);
}

void AirSupport::choosePrey(Plane& fighter) {
  const auto isFree = [&](const Plane& enemy) {
    return enemy.side != fighter.side && !enemy.gone && enemy.waitMs <= 0 &&
           std::ranges::none_of(flying,
                                [&](const Plane& other) { return !other.gone && other.prey == enemy.id; });
  };
  const auto enemy = std::ranges::find_if(flying, isFree);
  if (enemy == flying.end()) return;
  fighter.prey = enemy->id;
  fighter.chasing = true;
}

void AirSupport::land(const Parachute& landed) {
  if (landed.controller == Controller::peer) return;  // the other device reports the landed unit
  world.units.spawn({.kind = landed.kind,
                     .side = landed.side,
                     .cell = landed.cell,
                     .group = landed.group,
                     .controller = landed.controller,
                     .number = landed.number});
  world.vision.refresh();
}

std::vector<core::Cell> AirSupport::landingCells(const UnitType& plane, core::Cell target) const {
  // Tanks that land in a wood could never leave it, and neither could soldiers in a gap between trees.
  const Mover mover = moverOf(*world.catalogue().unit(plane.carries.front()));
  std::vector<core::Cell> row, column, near;
  for (int place = 0; place < world.rules.landingCellsNeeded; ++place) {
    core::Cell right{target.x + place - 2, target.y}, down{target.x, target.y + place - 2};
    if (world.map.isRoomy(right, mover)) row.push_back(right);
    if (world.map.isRoomy(down, mover)) column.push_back(down);
    if (auto cell = world.map.freeCell(target, 0, near, mover)) near.push_back(*cell);
  }
  const std::size_t men = std::size_t(world.rules.landingCellsNeeded);
  return row.size() == men ? row : column.size() == men ? column : near;
}

// The cell around which paratroopers land. On online sea maps, this is the shore cell nearest to the target. There,
// the player has to aim at the shore or a dock, but a bot can aim at any cell.
std::optional<core::Cell> AirSupport::dropPlace(core::Cell target, Controller controller) const {
  if (!world.setup.online.isOnWater) {
    // In missions, the sea is open to ships. Soldiers would stand on it and never get ashore. The unharmed map tells
    // it apart from land behind a destroyed bridge.
    const auto& level = world.map.level();
    const Regions regions(level.marks);
    const auto isLand = [&](core::Cell cell) {
      return level.spawn.empty() || regions.joined(cell, level.spawn.front(), ANYONE);
    };
    const auto isSea = [&](core::Cell cell) { return regions.size(cell, ANYONE) > 60 && !isLand(cell); };
    // The men land up to two cells beside this place.
    const auto isAshore = [&](core::Cell cell) { return isLand(cell) && !nearestCell(cell, 2, isSea); };
    return nearestCell(target, 1, isSea) ? nearestCell(target, 50, isAshore) : target;
  }
  const auto &shores = world.map.level().landings, &docks = world.map.level().docks;
  const bool isShore = std::ranges::count(shores, target) || std::ranges::count(docks, target);
  if (shores.empty() || (controller == Controller::local && !isShore)) return {};
  return *std::ranges::min_element(
      shores, {}, [&](core::Cell shore) { return std::hypot(shore.x - target.x, shore.y - target.y); });
}

bool AirSupport::launch(Side side, int group, core::Cell target, Controller controller) {
  auto& wings = offered[std::size_t(side)];
  const auto place = std::ranges::find(wings, group, &Wing::group);
  if (place == wings.end()) return false;
  const Wing wing = *place;
  const UnitType& type = world.units.type(side, wing.kind);
  switch (type.raid.task) {
    case PlaneTask::patrol:
      for (int plane = 0; plane < wing.count; ++plane) callPatrol(type, side, 0, controller);
      break;
    case PlaneTask::hunt: {
      const auto targets = planeTargets(world, other(side), wing.count);
      if (targets.empty()) return false;  // the planes can still be called later
      for (core::Cell cell : targets)
        callRaid({.type = &type, .side = side, .targets = {cell}, .controller = controller});
      break;
    }
    default: {
      if (!world.map.holds(target)) return false;
      Raid raid{.type = &type,
                .side = side,
                .targets = {target},
                .count = wing.count,
                .group = group,
                .controller = controller};
      if (!type.carries.empty()) {
        const auto landing = dropPlace(target, controller);
        if (!landing) return false;
        raid.targets = {*landing};
        raid.landingCells = landingCells(type, *landing);
        if (int(raid.landingCells.size()) < world.rules.landingCellsNeeded) return false;
        raid.numbersAfter = world.units.reserveNumbers(wing.count * MOST_PASSENGERS);
      }
      callRaid(std::move(raid));
    }
  }
  std::erase_if(wings, [&](const Wing& offer) { return offer.group == group; });
  return true;
}

}
