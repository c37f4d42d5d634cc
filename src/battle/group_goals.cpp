#include "battle/group_goals.h"

#include <algorithm>
#include <map>

#include "battle/path_finder.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {

core::MapPoint centreOf(const std::vector<Unit*>& units) {
  core::ScenePoint low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (const Unit* unit : units) {
    const core::ScenePoint at = core::toScene(unit->at);
    low = {std::min(low.x, at.x), std::min(low.y, at.y)};
    high = {std::max(high.x, at.x), std::max(high.y, at.y)};
  }
  return core::toMap({(low.x + high.x) / 2, (low.y + high.y) / 2});
}

GroupGoals::GroupGoals(const World& world, Side side, const std::vector<Unit*>& group)
    : world(world), group(group), middle(centreOf(group)) {
  const auto waiting = world.pathQueue.goals();  // during a pause, the searches for all paths wait
  for (const Unit* unit : world.units.of(side)) {
    if (!unit->alive() || unit->isInside() || std::ranges::find(group, unit) != group.end()) continue;
    auto goal = unit->id.index < waiting.size() ? waiting[unit->id.index] : std::nullopt;
    if (!goal && unit->path) goal = unit->path->goal();
    taken.push_back(goal.value_or(unit->cell));
  }
}

std::vector<core::Cell> GroupGoals::forMove(core::Cell to, const std::vector<Unit*>& movers) {
  const core::ScenePoint centre = core::toScene(middle), goal = core::toScene(core::centre(to));
  core::ScenePoint reach{1, 1};
  for (const Unit* unit : group) {
    const core::ScenePoint at = core::toScene(unit->at);
    reach = {std::max(reach.x, std::abs(at.x - centre.x)), std::max(reach.y, std::abs(at.y - centre.y))};
  }
  // A tap between the units of a wide group brings them together, also where groups keep their shape.
  constexpr float TOGETHER = 100;
  constexpr int AROUND = 21;
  const bool isBetween = std::abs(goal.x - centre.x) <= reach.x && std::abs(goal.y - centre.y) <= reach.y;
  const float radius = float(world.rules.groupRadius);
  const float scale =
      std::min(1.f, (isBetween ? std::min(radius, TOGETHER) : radius) / std::max(reach.x, reach.y));
  struct Bank {
    core::Cell middle;
    Area ground;
  };
  std::map<Mover, Bank> banks;
  std::vector<core::Cell> goals;
  for (const Unit* unit : movers) {
    const Mover mover = moverOf(*unit->type);
    if (!banks.contains(mover)) {
      const core::Cell middle = openBeside(to, unit->cell, mover);
      banks[mover] = {middle, world.map.groundAround(middle, AROUND, mover)};
    }
    const Bank& bank = banks[mover];
    const core::ScenePoint at = core::toScene(unit->at);
    const core::Cell place =
        core::cellAt(core::toMap({goal.x + (at.x - centre.x) * scale, goal.y + (at.y - centre.y) * scale}));
    auto room = roomNear(place, *unit, bank.ground);
    if (!room) room = roomNear(bank.middle, *unit, bank.ground);  // its place may lie deep in a wood
    goals.push_back(room.value_or(bank.middle));
    taken.push_back(goals.back());
  }

  // At least one unit should reach a tapped zone. If no unit of the group has got a cell there, the first unit
  // gets one. If the zone has no free cell, the first unit goes to a taken one, unless another unit of its side is
  // in the zone or on the way there.
  const int zone = world.map.zoneOf(to);
  const auto isInside = [&](core::Cell cell) { return world.map.zoneOf(cell) == zone; };
  if (!zone || goals.empty() || std::ranges::any_of(goals, isInside)) return goals;
  const Unit& first = *movers.front();
  const Mover mover = moverOf(*first.type);
  const auto isReached = [&](core::Cell cell) {
    return isInside(cell) && world.map.joined(first.cell, cell, mover);
  };
  std::erase(taken, goals.front());
  if (const auto room = roomNear(to, first, banks[mover].ground, zone))
    goals.front() = *room;
  else if (std::ranges::none_of(taken, isInside))
    goals.front() = nearestCell(to, AROUND, isReached).value_or(goals.front());
  return goals;
}

core::Cell GroupGoals::forAttack(const Unit& target, const Unit& attacker) {
  constexpr float FARTHEST = 150;  // from the target, in map units along each axis
  const core::MapPoint aside = (attacker.at - middle) * 0.5f;
  core::Cell cell = core::cellAt({target.at.x + std::clamp(aside.x, -FARTHEST, FARTHEST),
                                  target.at.y + std::clamp(aside.y, -FARTHEST, FARTHEST)});
  if (group.size() == 1 || target.building) cell = target.cell;
  cell = roomNear(cell, attacker).value_or(cell);
  taken.push_back(cell);
  return cell;
}

// Returns the nearest cell where the unit can stand and that isn't taken, if possible one to which a path leads.
// A vehicle or gun keeps two cells between itself and the taken ones. Vehicles prefer cells without walls or
// water beside them, because a vehicle is longer than a cell.
std::optional<core::Cell> GroupGoals::roomNear(core::Cell near, const Unit& unit, const Area& within,
                                               int zone) const {
  const int room = unit.type->infantry() ? 1 : 3;
  const Mover mover = moverOf(*unit.type);
  const auto isOpen = [&](core::Cell cell) { return world.map.passable(cell, mover); };
  const auto isFree = [&](core::Cell cell) {
    return isOpen(cell) && within.at(cell, 1) && (!zone || world.map.zoneOf(cell) == zone) &&
           std::ranges::none_of(taken, [&](core::Cell other) {
             return std::abs(other.x - cell.x) < room && std::abs(other.y - cell.y) < room;
           });
  };
  // On online maps, the search begins on the side from which the unit comes, so that neither army has an
  // advantage.
  const auto& start = world.map.level().start;
  const core::Cell ahead = near - unit.cell;
  const bool isTurned = start[1] && start[2] && std::pair(ahead.x + ahead.y, ahead.x) < std::pair(0, 0);
  if (unit.type->vehicle()) {
    const int aside = group.size() > 1 ? 4 : 2;  // a single vehicle should stop where the player has tapped
    const auto place = nearestCell(near, aside, isTurned, [&](core::Cell cell) {
      return isFree(cell) && world.map.joined(unit.cell, cell, mover) && isOpen(cell + core::Cell{1, 0}) &&
             isOpen(cell + core::Cell{-1, 0}) && isOpen(cell + core::Cell{0, 1}) &&
             isOpen(cell + core::Cell{0, -1});
    });
    if (place) return place;
  }
  constexpr int FARTHEST = 14;  // cells; a whole army needs so much room beside a wood
  const auto isReached = [&](core::Cell cell) {
    return isFree(cell) && world.map.joined(unit.cell, cell, mover);
  };
  const auto place = nearestCell(near, FARTHEST, isTurned, isReached);
  return place ? place : nearestCell(near, FARTHEST, isTurned, isFree);
}

// The cell near `to` around which the units should stop: not on the other bank of a river, which may be nearer in a
// straight line, nor in a gap between trees that has no way in. Deep in a wood or lake, it is `to` itself: then no unit
// of the group goes, and the player is told.
core::Cell GroupGoals::openBeside(core::Cell to, core::Cell from, Mover mover) const {
  constexpr int BESIDE = 8;
  const auto isReached = [&](core::Cell cell) { return world.map.joined(from, cell, mover); };
  const auto open = nearestCell(
      to, BESIDE, [&](core::Cell cell) { return isReached(cell) || world.map.isRoomy(cell, mover); });
  if (!open) return to;
  // Between two banks, the units stay on their own.
  return nearestCell(to, core::cellDistance(to, *open), isReached).value_or(*open);
}

}
