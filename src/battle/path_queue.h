// The queue of path searches. It spreads them over the frames, so that no frame has to wait for many.
#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>

#include "battle/path_finder.h"
#include "battle/unit.h"

namespace battle {

struct World;

// Tells by which marks of the map a cell is closed to a unit of this kind.
inline Mover moverOf(const UnitType& type) {
  return type.vehicle() ? VEHICLE : type.infantry() ? INFANTRY : ANYONE;
}

// A waiting path search. `path` already says what the unit does on arrival; the search adds the cells.
struct PathOrder {
  UnitId unit;
  core::Cell to;  // the path starts where the unit stands when the search runs
  std::uint8_t mover = ANYONE;
  std::vector<core::Cell> closed;  // cells that are closed for this search only
  // The cells around a house that the unit wants to enter. This search treats them as passable.
  std::shared_ptr<const std::vector<core::Cell>> open;
  UnitPath path;
  core::Cell tapped;  // a move goes here if no path leads to `to`; {0, 0}: nowhere
};

// First come, first served: searches run one by one, at least BattleRules::pathPeriodMs apart. The result
// goes to startPath() or pathNotFound() (movement.h).
class PathQueue {
 public:
  explicit PathQueue(World&);
  void add(PathOrder);  // most orders replace those that the unit still waits for
  void forget(UnitId);  // drops all waiting searches of the unit
  void step(double frameMs);
  std::size_t waiting() const { return queue.size(); }
  bool isAwaitedBy(UnitId) const;
  const std::deque<PathOrder>& orders() const { return queue; }
  // Called at the beginning and end of each search, for the profiler.
  std::function<void(std::string_view name, bool begins)> watch;
  // The queue searches with this finder. Call it directly only for searches that can't wait, such as those of
  // the mission script.
  PathFinder finder;

 private:
  void serve();
  std::optional<Path> find(const Search&);
  World& world;
  std::deque<PathOrder> queue;
  double timer = 0;
};

}
