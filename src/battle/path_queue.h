// The queue of path searches. It runs at most one search in each step of the battle.
#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "battle/path_finder.h"
#include "battle/unit.h"

namespace battle {

struct World;

// A waiting path search. `path` already says what the unit does on arrival; the search adds the cells.
struct PathRequest {
  UnitId unit;
  core::Cell to;  // there is no `from`: the path starts where the unit is when the search runs
  Mover mover = ANYONE;
  std::vector<core::Cell> closed;  // cells that are closed for this search only
  // The cells around a house that the unit wants to enter. This search treats them as passable.
  std::shared_ptr<const std::vector<core::Cell>> open;
  UnitPath path;
  std::optional<AttackOrder> attack;
  std::optional<core::Cell> fallback;  // if no path leads to `to`, the unit goes to this cell instead
  // Shared by all units of an order that can cross the same cells: the path of the first one, with its start. Empty
  // until it is found.
  std::shared_ptr<Path> lead;
};

// Runs the searches in the order in which they were added, at least BattleRules::pathPeriodMs apart. When a
// path is found, the unit sets out (startPath(), movement.h).
class PathQueue {
 public:
  explicit PathQueue(World&);
  void add(PathRequest);  // replaces the unit's waiting search
  void remove(UnitId);    // drops the unit's waiting search
  void step(double ms);
  void runNext();  // runs the next search at once
  std::size_t waiting() const { return queue.size(); }
  bool isWaiting(UnitId) const;                          // for its search
  std::vector<std::optional<core::Cell>> goals() const;  // of all waiting searches, by UnitId::index
  // For the profiler: called when a queued search begins and when it ends.
  std::function<void(std::string_view name, bool begins)> watch;
  // The queue searches with this finder. Call it directly only for searches that can't wait, such as those of
  // the mission script.
  PathFinder finder;

 private:
  std::optional<Path> find(const Search&);
  void keepTogether(const Search&, Path&, Path& lead);  // see PathRequest::lead
  World& world;
  std::deque<PathRequest> queue;
  double timer = 0;
};

}
