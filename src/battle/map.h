// The map of a running battle: which cells can be entered, buildings with their garrisons, trenches and
// fences.
#pragma once
#include <span>

#include "battle/level_map.h"
#include "battle/path_finder.h"
#include "battle/regions.h"

namespace battle {

struct World;

struct Building {
  BuildingId id;
  const LevelBuilding* level = nullptr;
  const BuildingType* type = nullptr;
  float hp = 0;
  int stage = 1;                                     // 1: intact; type->stages: ruin
  bool isDestroyed = false, isReportedLost = false;  // isReportedLost: the other device reported the loss
  std::vector<UnitId> garrison;                      // in order of entry
  int eventUnits = 0;                                // soldiers that the mission script has sent to it so far
  bool hasRoom() const { return !isDestroyed && int(garrison.size()) < type->room; }
};

struct TrenchCell {
  core::Cell cell;
  UnitId holder;  // the soldier who is there or on the way
};
struct Trench {
  TrenchId id;
  std::vector<TrenchCell> cells;
};

// A soldier in a house at `from` fires at `to` through the windows on this side of the house. 0: the side
// toward larger x, 1: larger y, 2: smaller x, 3: smaller y.
inline int sideToward(core::Cell from, core::Cell to) {
  const int x = to.x - from.x, y = to.y - from.y;
  return std::abs(x) > std::abs(y) ? (x > 0 ? 0 : 2) : (y > 0 ? 1 : 3);
}

class BattleMap {
 public:
  explicit BattleMap(std::shared_ptr<const LevelMap>);

  int width() const { return marks.width(); }
  int height() const { return marks.height(); }
  bool holds(core::Cell cell) const { return marks.holds(cell); }
  const LevelMap& level() const { return *source; }
  const core::Grid<std::uint8_t>& cells() const { return marks; }  // each cell's CellMark flags
  // Whether this kind of mover (path_finder.h) can enter the cell.
  bool passable(core::Cell cell, std::uint8_t mover = ANYONE) const {
    return holds(cell) && !(marks[cell] & mover);
  }
  // True if a path exists between the cells.
  bool joined(core::Cell from, core::Cell to, std::uint8_t mover) const {
    return regions.joined(from, to, mover);
  }
  // True if this mover can reach more than 60 cells from here. A smaller place is a gap between trees or a yard.
  bool isRoomy(core::Cell cell, std::uint8_t mover) const { return regions.size(cell, mover) > 60; }
  bool is(core::Cell cell, CellMark mark) const { return holds(cell) && marks[cell] & mark; }
  int zoneOf(core::Cell cell) const { return source->zone.at(cell); }
  int sightLimit(core::Cell cell) const { return source->sightLimit.at(cell, 255); }

  // Searches in growing squares around `near`, up to 5 cells to each side, for a roomy cell. If there is
  // none, takes any cell that the mover can enter. Units don't count as obstacles. `minDepth`: the first square
  // extends this many cells to each side.
  std::optional<core::Cell> freeCell(core::Cell near, int minDepth = 0,
                                     std::span<const core::Cell> except = {}, Mover = INFANTRY) const;

  // 1 for each cell that the mover reaches from the first cell in at most `steps` steps, 0 for the others.
  // No step leads onto a bridge, unless the first cell lies on a bridge.
  core::Grid<std::uint8_t> groundAround(core::Cell, int steps, Mover) const;

  std::span<const Building> buildings() const { return houses; }
  bool exists(BuildingId id) const { return id && id.index < houses.size(); }
  const Building& building(BuildingId id) const { return houses[id.index]; }
  Building& building(BuildingId id) { return houses[id.index]; }
  BuildingId buildingAt(core::Cell) const;                      // the one that covers this cell; empty: none
  std::vector<core::Cell> landingsNear(core::Cell ship) const;  // where soldiers leave and board a ship
  // The cells along the outside of the building's walls, except cells with a FENCE.
  std::vector<core::Cell> entrances(const Building&) const;
  // The entrances that a soldier can reach from this cell, or all entrances if soldiers can't enter the cell
  // itself.
  std::vector<core::Cell> doors(const Building&, core::Cell from) const;
  // Returns whether the building's `stage` has changed. If a bridge is destroyed, its cells become CLOSED.
  bool damage(Building&, float damage);

  std::span<const Trench> trenches() const { return ditches; }
  TrenchCell* trenchCell(core::Cell);
  TrenchCell* freeTrenchCell(TrenchId);

  void breakFence(core::Cell);
  bool fenceBroken(int fence) const { return brokenFences[fence]; }

 private:
  std::shared_ptr<const LevelMap> source;
  core::Grid<std::uint8_t> marks;
  Regions regions;
  std::vector<Building> houses;
  core::Grid<std::uint16_t> houseAt;  // index in `houses` + 1; 0: no building
  std::vector<Trench> ditches;
  std::vector<bool> brokenFences;
};

}
