// All kinds of units and buildings of a battle, made from the dictionary.
#pragma once
#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/geometry.h"

namespace battle {

struct UnitType;  // unit_type.h

struct BuildingType {
  int id = 0;
  std::string pic;  // below assets/images/, without the stage
  float hp = 0, armor = 0;
  int width = 1, height = 1;  // base in cells
  // Offsets from the picture's point. `anchor`: to the base; `tile`: to the cell of a breakable thing.
  core::ScenePoint anchor, tile;
  int stages = 2;                         // the last one is the ruin; 0: a breakable thing without stages
  int room = 0;                           // units it holds
  std::vector<core::ScenePoint> outline;  // where a tap finds it
  std::array<std::vector<core::ScenePoint>, 4> firePoints;  // windows to the right, down, left, up
};

// All types of units and buildings that a battle can contain. It is built once from the dictionary and shared
// by all battles.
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
