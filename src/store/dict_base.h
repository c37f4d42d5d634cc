// The dictionary's rows for the home base: buildings, their levels, and research.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "store/columns.h"

namespace store::dict {

// A way of `i` cells and then `j` cells. Positive numbers lead down-right, negative ones down-left.
struct Steps {
  int i = 0, j = 0;
};

struct Building {
  int id = 0;
  // The picture of an upgradable building depends on its level. Fixed buildings, such as gates, are part of
  // the map.
  enum { upgradable = 1, fixed, decoration };
  int type = 0;
  int width = 1, height = 1;  // cells: width runs down-left from the top cell, height down-right
  Steps entrance;             // the way from the top cell to the cell with the entrance
  std::string pic;
  Localised name;
  int price = 0;
  int headquarters_level = 0;  // needed to build it
  int is_hidden = 1;           // 1: the construction menu has it only if the player can place one for free

  COLUMNS("buildings", type, width, height, entrance, pic, name, price, headquarters_level, is_hidden)
};

struct BuildingLevelPic {
  int id = 0;
  int building_id = 0, building_level = 1;  // building_level: the first one with this picture
  std::string pic;
  COLUMNS("building_level_pic", building_id, building_level, pic)
};

// In the next four tables, a row's id is a level. If a level is higher than the last row's, the last row is
// used.
struct Headquarters {
  int id = 0;
  int price = 0;  // medals to reach this level
  int upgrade_time = 0;
  int building_max_upgrade = 0, building_copy_number = 0, buiding_at_the_same_time = 0, base_expansion = 0;
  COLUMNS("headquarters", price, upgrade_time, building_max_upgrade, building_copy_number,
          buiding_at_the_same_time, base_expansion)
};
struct Railway {
  int id = 0;
  // resource_total_count: a train's cargo. arrival_time: seconds from unloading a train until the next one.
  int resource_total_count = 0, arrival_time = 0;
  // The upgrade to this level. The laboratory and most factories have the same prices and times.
  int upgrade_price = 0, upgrade_time = 0;
  COLUMNS("railway", resource_total_count, arrival_time, upgrade_price, upgrade_time)
};
struct PumpPrice {
  int id = 0;
  int price = 0, time = 0;  // of the upgrade to the next level
  int barrel_number = 1;
  int oil_store_limit = 0;    // coins in all barrels together
  double oil_fill_speed = 0;  // coins a minute, for all barrels together
  int limit_up = 0;           // raises the limits for coins and for steel by this amount
  COLUMNS("pump_price", price, time, barrel_number, oil_store_limit, oil_fill_speed, limit_up)
};
struct Storage {
  int id = 0;
  int capacity = 0;         // places for units
  int price = 0, time = 0;  // of the upgrade to the next level
  COLUMNS("storage", capacity, price, time)
};

struct Research {
  int id = 0;
  Localised name;
  std::string pic;
  int level = 1;                  // the laboratory must have at least this level
  int type = 0;                   // the column in the laboratory's window, 1 to 3
  std::array<int, 2> research{};  // must be finished first; 0: none
  int price = 0, time = 0;
  COLUMNS("research", name, pic, level, type, research, price, time)
};

}
