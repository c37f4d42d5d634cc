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

// Which marks of the map close a cell to a unit of this kind.
inline Mover moverOf(const UnitType& type) {
  return type.vehicle() ? VEHICLE : type.infantry() ? INFANTRY : ANYONE;
}

// An order that waits for its way.
// `way` says already what the unit does on arrival; the search fills in the cells.
struct PathOrder {
  UnitId unit;
  core::Cell to;  // the way starts where the unit stands when its turn comes
  std::uint8_t mover = ANYONE;
  std::vector<core::Cell> closed;  // for this search only
  // A house's entrance ring: passable, and any of it will do.
  std::shared_ptr<const std::vector<core::Cell>> open;
  Way way;
  core::Cell tapped;  // second choice of a plain move; {0, 0}: none
};

// Spreads path searches over the frames: first come, first served, one per `pathPeriodMs`. A way found goes
// to setOut(), none to noWay() (movement.h).
class Paths {
 public:
  explicit Paths(World&);
  void add(PathOrder);  // a plain move or attack replaces the unit's waiting orders
  void forget(UnitId);  // it was told something else meanwhile
  void step(double frameMs);
  std::size_t waiting() const { return queue.size(); }
  bool isAwaitedBy(UnitId) const;
  const std::deque<PathOrder>& orders() const { return queue; }
  // Hears searches begin and end, by the names under which their time is added up.
  std::function<void(std::string_view name, bool begins)> watch;
  PathFinder finder;  // for those who cannot wait: script, trains, units that lost their way

 private:
  void serve();
  std::optional<Path> find(const Search&);
  World& world;
  std::deque<PathOrder> queue;
  double timer = 0;
};

}
