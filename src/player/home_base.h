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
  float x = 0, y = 0;  // middle of the footprint
  std::string cell;    // "column-row" of its top cell
};

struct Building {
  int id = 0;
  int dict_building_id = 0;
  int level = 1;
  enum { idle = 0, upgraded = 1, upgrading = 2 };  // `upgraded`: idle after an upgrade
  int status = idle;
  // Gift building: the waiting gadget. Allied factory: count 1 if built without premium.
  int dict_resource_id = 0, resource_count = 0;
  BuildingPlace position;
  Time time_start = 0, time_end = 0;  // of the upgrade; idle gift building: when the next gift is due
  COLUMNS("buildings", dict_building_id, level, status, dict_resource_id, resource_count, position,
          time_start, time_end)
};

struct RoadCell {
  int column = 0, row = 0;
  bool operator==(const RoadCell&) const = default;
};
struct Road {
  int id = 0;           // 1 to 6 the fixed roads, 7 to 10 those of the first buildings
  int building_id = 0;  // the row it leads to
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

struct Prebuilded {  // buildings that may be placed for nothing
  int id = 0;
  int dict_building_id = 0;
  int count = 0, parts = 0;  // whole ones, and pieces towards the next
  COLUMNS("prebuilded", dict_building_id, count, parts)
};

// Buildings, their roads and oil barrels, and how many of everything the player may own.
class HomeBase : PlayerModule {
 public:
  HomeBase(Player&, store::Store&);

  store::Table<Building> buildings;
  store::Table<Road> roads;
  store::Table<Barrel> barrels;
  store::Table<Prebuilded> prebuilded;

  struct HQLimits {
    int building_copy_number = 0, buiding_at_the_same_time = 0;  // summed over all headquarters
    int building_max_upgrade = 0;                                // of the best one
    int base_expansion = -1;  // of the best one, and one more for each further headquarters
  };
  HQLimits calcHQLimits() const;
  HQLimits limitsAt(int level, const Building& headquarters) const;  // when these have reached it
  int hqLevelWith(int HQLimits::* limit, int wanted) const;  // of the best headquarters, from now on; 0: none
  struct HQLevel {                                           // the highest headquarters and its row
    int level = 0, building = 0;
  };
  HQLevel getHQLevel() const;
  int highestLevel(int dictBuildingId) const;  // 0: there is none
  int count(int dictBuildingId) const;
  int upgradesRunning() const;
  int getMoneyLimit() const;  // caps `balance` and `steel`
  int getSteelLimit() const { return getMoneyLimit(); }
  struct WarehouseLimit {
    int total = 0, used = 0, free = 0, maxLevel = 1, maxNumber = 1;
  };
  WarehouseLimit getWarehouseLimit() const;
  store::Price getBuildingPrice(int dictBuildingId) const;
  store::Price priceOfNext(int dictBuildingId) const;  // nothing, if one waits to be placed
  std::string getBuildingPic(int buildingId) const;
  int getAvailableBaseExtensions() const;
  struct LevelBonus {  // per cent by which a factory of this level works faster; what the next level adds
    double percent = 0, percentNext = 0;
  };
  static LevelBonus calcBuildingLevel(int level);
  static int productionTime(int seconds, int buildingLevel);

  int addBuilding(int dictBuildingId, bool isPremium = false);
  Prebuilded getPrebuilded(int dictBuildingId) const;  // zeros when the player never got one
  bool addPrebuilded(int dictBuildingId, int count, int parts);
  bool removePrebuilded(int dictBuildingId);  // spends a whole one
  const Road* getBuildingRoad(int buildingId) const;
  const Road* getRoadByCell(RoadCell) const;
  struct BarrelList : std::vector<const Barrel*> {
    int total_value = 0;  // coins in all of them
  };
  BarrelList getBuildingBarrels(int buildingId) const;
  bool emptyBarrels(int buildingId);
  std::vector<const Building*> getAllWarehouses() const;
};

}
