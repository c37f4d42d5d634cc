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
  int stage = 1;                                     // 1 intact, type->stages the ruin
  bool isDestroyed = false, isReportedLost = false;  // isReportedLost: by the other device
  std::vector<UnitId> garrison;                      // in order of entry
  int eventUnits = 0;                                // places reserved for units of the mission script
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

// Which side of a house at `from` faces `to`: 0 toward growing x, 1 growing y, 2 falling x, 3 falling y.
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
  const core::Grid<std::uint8_t>& cells() const { return marks; }  // CellMark
  // Whether this kind of mover (path_finder.h) can enter the cell.
  bool passable(core::Cell cell, std::uint8_t mover = ANYONE) const {
    return holds(cell) && !(marks[cell] & mover);
  }
  // True if a path exists between the cells.
  bool joined(core::Cell from, core::Cell to, std::uint8_t mover) const {
    return regions.joined(from, to, mover);
  }
  bool is(core::Cell cell, CellMark mark) const { return holds(cell) && marks[cell] & mark; }
  int zoneOf(core::Cell cell) const { return source->zone.at(cell); }
  int sightLimit(core::Cell cell) const { return source->sightLimit.at(cell, 255); }

  // A passable cell near this one, at most 5 cells away, and outside small enclosed areas if possible. Units
  // don't count as obstacles. `minDepth`: half the size of the first square in which it searches.
  std::optional<core::Cell> freeCell(core::Cell near, int minDepth = 0,
                                     std::span<const core::Cell> except = {}, Mover = INFANTRY) const;

  // Cells that can be reached from a cell with at most `steps` + 1 steps. Bridges don't count, unless the first
  // cell lies on one.
  core::Grid<std::uint8_t> groundAround(core::Cell, int steps, Mover) const;

  std::span<const Building> buildings() const { return houses; }
  const Building& building(BuildingId id) const { return houses[id.index]; }
  Building& building(BuildingId id) { return houses[id.index]; }
  BuildingId buildingAt(core::Cell) const;                      // the one that covers this cell; empty: none
  std::vector<core::Cell> landingsNear(core::Cell ship) const;  // where soldiers leave and board a ship
  std::vector<core::Cell> entrances(const Building&) const;     // the cells along its walls
  // The entrances that a soldier can reach from this cell.
  std::vector<core::Cell> doors(const Building&, core::Cell from) const;
  // True if the building reaches its next stage of damage. A destroyed bridge closes its cells.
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
