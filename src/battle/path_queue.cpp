#include "battle/path_queue.h"

#include <algorithm>

#include "battle/map.h"
#include "battle/movement.h"
#include "battle/occupancy.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {

PathQueue::PathQueue(World& world) : finder(world.map.cells()), world(world) {}

void PathQueue::add(PathRequest request) {
  remove(request.unit);
  queue.push_back(std::move(request));
}

void PathQueue::remove(UnitId unit) {
  std::erase_if(queue, [&](const PathRequest& waiting) { return waiting.unit == unit; });
}

bool PathQueue::isWaiting(UnitId unit) const {
  return std::ranges::find(queue, unit, &PathRequest::unit) != queue.end();
}

std::vector<std::optional<core::Cell>> PathQueue::goals() const {
  std::vector<std::optional<core::Cell>> goals;
  for (const PathRequest& request : queue) {
    const std::size_t index = request.unit.index;
    if (!world.units.alive(request.unit)) continue;  // a new unit may have its index
    if (index >= goals.size()) goals.resize(index + 1);
    goals[index] = request.to;
  }
  return goals;
}

void PathQueue::step(double ms) {
  if (timer < world.rules.pathPeriodMs) {
    timer += ms;
    return;
  }
  timer = 0;
  runNext();
}

std::optional<Path> PathQueue::find(const Search& search) {
  if (!watch) return finder.find(search);
  constexpr std::string_view ANY = "route calc", NEW = "route calc from scratch";
  watch(ANY, true);
  watch(NEW, true);
  auto path = finder.find(search);
  watch(ANY, false);
  // A search that only reused a known path has opened no cells. Its time isn't added to NEW.
  if (!finder.openedCells().empty()) watch(NEW, false);
  return path;
}

// Two ways round an obstacle are often almost equally long. Then the unit takes the same one as the first unit of its
// squad, so that it doesn't meet the enemy alone. Its path may get a third longer by that.
void PathQueue::keepTogether(const Search& search, Path& path, Path& lead) {
  if (path.empty()) return;
  if (lead.empty()) {
    lead = path;
    lead.insert(lead.begin(), search.from);
    return;
  }
  // Without an obstacle, two paths are hardly farther apart than their ends.
  int farthest = std::max({10, core::cellDistance(search.from, lead.front()) + 3,
                           core::cellDistance(search.to, lead.back()) + 3});
  std::optional<core::Cell> between;
  for (const core::Cell cell : lead) {
    int away = core::cellDistance(cell, search.from);
    for (const core::Cell step : path) away = std::min(away, core::cellDistance(cell, step));
    if (away > farthest) farthest = away, between = cell;
  }
  if (!between) return;
  Search first = search, second = search;
  first.to = second.from = *between;
  auto detour = find(first);
  const auto rest = detour ? find(second) : std::nullopt;
  if (!rest || 3 * (detour->size() + rest->size()) > 4 * path.size()) return;
  detour->insert(detour->end(), rest->begin(), rest->end());
  path = std::move(*detour);
}

void PathQueue::runNext() {
  if (queue.empty()) return;
  PathRequest request = std::move(queue.front());
  queue.pop_front();
  Unit* unit = world.units.alive(request.unit);
  if (!unit) return;
  if (world.rules.unitsBlockPaths)
    for (const Unit& other : world.units)
      if (&other != unit && !other.path && !other.isInside() && other.cell != request.to)
        request.closed.push_back(other.cell);
  const core::Cell from = pathStart(world, *unit);
  Search search{from, request.to, request.mover, request.closed, {}, world.rules.pathExpansions};
  if (request.open) search.open = *request.open;
  // A unit on a destroyed bridge may cross the ruin to reach the bank.
  const BuildingId under = world.map.buildingAt(unit->cell);
  if (under && world.map.building(under).isDestroyed && world.map.building(under).level->isBridge)
    search.open = world.map.building(under).level->base;
  auto path = from == request.to ? std::optional(Path()) : find(search);
  if (!path && request.fallback && request.fallback != request.to) {
    search.to = *request.fallback;
    path = find(search);
  }
  if (search.from != search.to) world.tell(event::PathSearched{request.unit, search.from, search.to});
  if (!path) {
    if (world.rules.failedPathStops) pathNotFound(world, *unit, request.attack);
    if (!unit->path)
      world.tell(event::NoPath{request.unit, request.fallback.value_or(request.to),
                               request.attack ? request.attack->target : UnitId{}});
    return;
  }
  if (request.lead) keepTogether(search, *path, *request.lead);
  request.path.cells = std::move(*path);
  request.path.next = 0;
  startPath(world, *unit, std::move(request.path), request.attack);
  world.tell(event::SetOut{request.unit});
}

}
