// All kinds of units and buildings that a battle can contain, made from the dictionary.
#pragma once
#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/geometry.h"

namespace battle {

struct UnitType;

struct BuildingType {
  int id = 0;
  std::string pic;  // path below assets/images/, without the stage ("-1") and ".png"
  float hp = 0, armor = 0;
  int width = 1, height = 1;  // cells on the ground
  // level_map.cpp uses `anchor` to find the building's cells, and `tile` to find the cell of a fence or
  // another thing that breaks.
  core::ScenePoint anchor, tile;
  int stages = 2;                         // from intact to ruin; less than 2: it can't be damaged
  int room = 0;                           // number of units that fit inside
  std::vector<core::ScenePoint> outline;  // a tap inside selects the building
  std::array<std::vector<core::ScenePoint>, 4> firePoints;  // windows in each wall, see sideToward()
};

class Catalogue {
 public:
  void add(std::shared_ptr<const UnitType>);
  void add(BuildingType);
  const UnitType* unit(int id) const;  // nullptr: no such kind
  const BuildingType* building(std::string_view pic) const;

 private:
  std::vector<std::shared_ptr<const UnitType>> units;
  std::map<std::string, BuildingType, std::less<>> buildings;
};

}
