// A level, ready for use: its cells, zones, trenches, buildings and units. It never changes. BattleMap is
// the map of a running battle.
#pragma once
#include <array>
#include <optional>

#include "battle/catalogue.h"
#include "battle/ids.h"
#include "battle/level.h"
#include "battle/rules.h"
#include "core/constants.h"
#include "core/geometry.h"

namespace battle {

enum CellMark : std::uint8_t {
  CLOSED = 1,    // closed to all units except planes
  NO_TANKS = 2,  // closed to vehicles and ships
  FENCE = 4,     // something breakable stands here: soldiers go round it, vehicles crush it
  BLOCKS_FIRE = 8,
  NO_ARTILLERY = 16,  // computer-controlled long-range guns don't search this cell for targets
  SPAWN = 32,
  TRENCH = 64,
};

struct MapObject {
  enum class Layer : std::uint8_t { ground, baked, bridge, terrain, sorted, upper };
  Layer layer = Layer::ground;
  const Tile* tile = nullptr;  // picture and size; lives as long as the LevelMap
  core::Cell cell;
  core::ScenePoint at;  // the middle of the picture's bottom edge lies 16 screen units below this point
  float rotation = 0;
  bool flippedX = false, flippedY = false;
  int building = -1;  // index in LevelMap::buildings
  int fence = -1;     // number for BattleMap::fenceBroken(); -1: not a fence
};

struct LevelBuilding {
  int fileOrder = 0;  // number in the order of the file's objects
  BuildingType type;
  int object = -1;  // index in LevelMap::objects
  core::Cell cell;  // in front of the building, at its lowest corner on the screen; units come out here
  core::ScenePoint at;
  core::Cell corner;             // `base` extends from here toward smaller x and y
  std::vector<core::Cell> base;  // the cells under the building
  bool isBridge = false, isTower = false;
  int garrisonUnit = 0, garrisonCount = 0;
  Side garrisonSide = Side::none;
  bool isPillbox() const { return type.id >= core::FIRST_PILLBOX && type.id <= core::LAST_PILLBOX; }
};

struct LevelUnit {
  int fileOrder = 0;  // the objects are numbered in the order of the level's file
  int kind = 0;
  Side side = Side::enemy;
  core::Cell cell;
  core::MapPoint at;
  float rotation = 0;    // degrees, 0 to 360
  int trainHeading = 0;  // of a train: 1 growing x, 2 growing y, 3 falling x, 4 falling y
  std::vector<int> cars;
};

struct CellRectangle {
  core::Cell low, high;  // the corners with the smallest and the greatest x and y; both belong to it
  core::Cell centre() const { return {(low.x + high.x) / 2, (low.y + high.y) / 2}; }
};

struct LevelMap {
  std::shared_ptr<const LevelFile> file;  // kept alive, because the objects point to its tiles
  std::shared_ptr<const Catalogue> catalogue;
  int width = 0, height = 0;
  core::Grid<std::uint8_t> marks;  // CellMark
  core::Grid<std::uint8_t> zone;   // 0: none
  // A unit sees high ground, and what lies behind it, only from this distance or nearer, in cells. 255: the
  // cell hides nothing.
  core::Grid<std::uint8_t> sightLimit;
  std::vector<std::vector<core::Cell>> zones;  // cells by zone number, row by row
  std::vector<core::Cell> spawn, docks, landings;
  std::vector<std::vector<core::Cell>> trenches;
  // Online maps: the start cells of the host's army (index 1) and the guest's (2).
  std::array<std::optional<core::Cell>, 3> start;
  std::vector<MapObject> objects;
  std::vector<LevelBuilding> buildings;
  std::vector<LevelUnit> units;
  std::vector<std::string> warnings;  // errors in the level's file, for example an object off the map

  const std::vector<core::Cell>& cellsOf(int zone) const;
  std::optional<CellRectangle> boundsOf(int zone) const;  // nothing if the zone has no cells
  std::vector<core::Cell> middlesOf(int zone) const;      // the middle of each connected part
};

inline core::Cell middleOf(const std::vector<core::Cell>& cells) {
  core::Cell sum;
  for (const core::Cell cell : cells) sum = sum + cell;
  const int count = std::max(1, int(cells.size()));
  return {sum.x / count, sum.y / count};
}

// The first cell that fits, searched in growing squares around a point.
template <class Fits>
std::optional<core::Cell> nearestCell(core::Cell near, int farthest, Fits fits) {
  for (int ring = 0; ring <= farthest; ++ring)
    for (int x = -ring; x <= ring; ++x)
      for (int y = -ring; y <= ring; ++y)
        if (const core::Cell cell = near + core::Cell{x, y};
            std::max(std::abs(x), std::abs(y)) == ring && fits(cell))
          return cell;
  return {};
}

// Like nearestCell() above, but if `isTurned`, the order of the search is turned by 180°. Online battles need
// both orders, so that neither army has an advantage.
template <class Fits>
std::optional<core::Cell> nearestCell(core::Cell near, int farthest, bool isTurned, Fits fits) {
  const auto seen = [&](core::Cell cell) { return isTurned ? near + near - cell : cell; };
  const auto found = nearestCell(near, farthest, [&](core::Cell cell) { return fits(seen(cell)); });
  return found ? std::optional(seen(*found)) : found;
}

// Refuses a level without layers of cells, or with layers of different sizes. Errors in single objects are
// only noted in `warnings`.
Read<std::shared_ptr<const LevelMap>> buildLevelMap(std::shared_ptr<const LevelFile>,
                                                    std::shared_ptr<const Catalogue>,
                                                    const BattleRules& = {});

}
