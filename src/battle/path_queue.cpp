#include "battle/path_queue.h"

#include <algorithm>

#include "battle/map.h"
#include "battle/movement.h"
#include "battle/occupancy.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {

PathQueue::PathQueue(World& world) : finder(world.map.cells()), world(world) {}

void PathQueue::add(PathOrder order) {
  forget(order.unit);
  queue.push_back(std::move(order));
}

void PathQueue::forget(UnitId unit) {
  std::erase_if(queue, [&](const PathOrder& waiting) { return waiting.unit == unit; });
}

bool PathQueue::isWaiting(UnitId unit) const {
  return std::ranges::find(queue, unit, &PathOrder::unit) != queue.end();
}

void PathQueue::step(double frameMs) {
  if (timer < world.rules.pathPeriodMs) {
    timer += frameMs;
    return;
  }
  timer = 0;
  serve();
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

void PathQueue::serve() {
  if (queue.empty()) return;
  PathOrder order = std::move(queue.front());
  queue.pop_front();
  Unit* unit = world.units.alive(order.unit);
  if (!unit) return;
  if (world.rules.unitsBlockPaths)
    for (const Unit& other : world.units)
      if (&other != unit && !other.path && !other.isInside() && other.cell != order.to)
        order.closed.push_back(other.cell);
  const core::Cell from = startOf(world, *unit);
  Search search{from, order.to, order.mover, order.closed, {}, world.rules.pathExpansions};
  if (order.open) search.open = *order.open;
  // A unit on a destroyed bridge may cross the ruin to reach the bank.
  const BuildingId under = world.map.buildingAt(unit->cell);
  if (under && world.map.building(under).isDestroyed && world.map.building(under).level->isBridge)
    search.open = world.map.building(under).level->base;
  auto path = from == order.to ? std::optional(Path()) : find(search);
  if (!path && order.otherwise && order.otherwise != order.to) {
    search.to = *order.otherwise;
    path = find(search);
  }
  if (search.from != search.to) world.tell(event::PathSearched{order.unit, search.from, search.to});
  if (!path) {
    if (world.rules.failedPathStops) pathNotFound(world, *unit, order.attack);
    if (!unit->path)
      world.tell(event::NoPath{order.unit, order.otherwise.value_or(order.to),
                               order.attack ? order.attack->target : UnitId{}});
    return;
  }
  order.path.cells = std::move(*path);
  order.path.next = 0;
  startPath(world, *unit, std::move(order.path), order.attack);
  world.tell(event::SetOut{order.unit});
}

}
