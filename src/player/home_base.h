// The player's buildings, roads and oil barrels, and the limits on them.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "player/player_module.h"
#include "store/columns.h"
#include "store/goods.h"
#include "store/table.h"

namespace player {

struct BuildingPlace {
  float x = 0, y = 0;  // middle of the building's cells, in screen units
  std::string cell;    // "column-row" of its top cell
};

struct Building {
  int id = 0;
  int dict_building_id = 0;
  int level = 1;
  enum { idle = 0, upgraded = 1, upgrading = 2 };  // `idle` and `upgraded`: no upgrade is running
  int status = idle;
  // Gift building: which gadget waits there, and how many. Allied factory: resource_count is 1 if it was paid
  // for with steel, until the player buys its higher levels (see home::areLevelsClosed).
  int dict_resource_id = 0, resource_count = 0;
  BuildingPlace position;
  // Start and end of the upgrade. Otherwise, time_end is when a building with a Yield has its next product.
  Time time_start = 0, time_end = 0;
  COLUMNS("buildings", dict_building_id, level, status, dict_resource_id, resource_count, position,
          time_start, time_end)
  bool isUpgrading() const { return status == upgrading; }
  void setUpgrading(Time now, Time duration) {
    status = upgrading;
    time_start = now;
    time_end = now + duration;
  }
  void finishUpgrade() {
    status = upgraded;
    ++level;
    time_start = time_end = 0;
  }
};

struct RoadCell {
  int column = 0, row = 0;
  bool operator==(const RoadCell&) const = default;
};
struct Road {
  int id = 0;           // 1 to 6: the fixed roads, which are part of the ground picture
  int building_id = 0;  // the building at the start of the road; 0 for fixed roads
  RoadCell start, finish;
  std::vector<RoadCell> cells;
  COLUMNS("roads", building_id, start, finish, cells)
};

struct Barrel {
  int id = 0;
  int building_id = 0, barrel_number = 1;
  int capacity = 0, value = 0;
  COLUMNS("barrels", building_id, barrel_number, capacity, value)
};

struct BuildingStock {  // buildings that can be placed for free
  int id = 0;
  int dict_building_id = 0;
  int count = 0, parts = 0;  // whole buildings, and parts of the next one
  COLUMNS("prebuilded", dict_building_id, count, parts)
};

// `kind`: a kind of building, by its id in the dictionary. `buildingId`: one of the player's buildings.
class HomeBase : PlayerModule {
 public:
  HomeBase(Player&, store::Store&);

  store::Table<Building> buildings;
  store::Table<Road> roads;
  store::Table<Barrel> barrels;
  store::Table<BuildingStock> prebuilded;

  struct Limits {            // what the player's headquarters allow
    int copies = 0;          // buildings of each kind; the sum over all headquarters
    int upgradesAtOnce = 0;  // the sum, too
    int buildingLevel = 0;   // of the best headquarters
    int extensions = 0;      // pieces of land: the value of the best headquarters, plus 1 for each other one
    bool operator==(const Limits&) const = default;
  };
  Limits limits() const { return limitsWith({}, 0); }
  Limits limitsWith(const Building& headquarters, int level) const;  // as if it had this level
  // The level that the best headquarters must reach, so that `limit` is at least `wanted`. 0: even the
  // highest level isn't enough.
  int hqLevelFor(int Limits::* limit, int wanted) const;
  const Building* bestHeadquarters() const;
  int hqLevel() const;
  int highestLevel(int kind) const;  // 0: there is none
  int count(int kind) const;
  int upgradesRunning() const;
  int treasuryLimit() const;  // oil rigs and trains can't raise coins or steel above this
  struct WarehouseSpace {
    int total = 0, used = 0, free = 0, maxLevel = 1, maxNumber = 1;
    int factory = 0;  // the kind of building whose next level raises maxLevel
  };
  WarehouseSpace warehouseSpace() const;
  store::Price priceOf(int kind) const;
  store::Price priceOfNext(int kind) const;  // 0 if the player owns one that isn't placed yet
  std::string pictureOf(int buildingId) const;
  int extensionsLeft() const;
  store::Price landPrice() const;  // of the next piece of land
  // How much faster a factory or laboratory of this level works, in per cent, and what the next level adds.
  struct LevelBonus {
    double percent = 0, percentNext = 0;
  };
  static LevelBonus levelBonus(int level);
  static int productionTime(int seconds, int buildingLevel);

  BuildingStock stockOf(int kind) const;  // zeros if the player has none
  bool addToStock(int kind, int count, int parts);
  bool takeFromStock(int kind);  // false if the player has no complete one
  struct BarrelList : std::vector<const Barrel*> {
    int total_value = 0;  // coins in the barrels of this list
  };
  BarrelList barrelsOf(int buildingId) const;
  // Adds the missing barrels of an oil rig, up to the number for its level. Other buildings need none.
  [[nodiscard]] bool createBarrels(int buildingId);
  [[nodiscard]] bool resizeBarrels(int buildingId);  // call it after an upgrade; the barrels keep their oil
  bool emptyBarrels(int buildingId);
  std::vector<const Building*> warehouses() const;
};

}
