#pragma once
#include <cstdint>
#include <span>
#include <string_view>

#include "store/goods.h"

namespace player {

enum class BuildingRole : std::uint8_t {
  land,  // gates and posts, which belong to the map
  headquarters,
  laboratory,
  factory,  // trains and builds units
  oilRig,
  station,
  warehouse,
  gifts,
  monument
};

// What comes by itself and waits in the building until the player collects it.
struct Yield {
  store::Goods::Kind kind = store::Goods::gadget;  // of gadgets another one each time
  int number = 0;
  int every = 0;  // s after the last one was collected; 0: nothing comes
};

// What the game knows of a row of the dictionary's `buildings` beyond its numbers. A new kind needs that
// row, a picture, its id in core/constants.h, one row here and its place in home::constructionMenu.
struct BuildingKind {
  int id = 0;
  BuildingRole role = BuildingRole::land;
  int task = 0;                                         // of big quests that ask for its level
  store::Currency currency = store::Currency::balance;  // that a new one costs
  store::Currency upgrade = store::Currency::balance;   // that its next level costs
  std::string_view picture = {};                        // in the construction menu; empty: the row's `pic`
  std::string_view sign = {};                           // over its gate
  std::string_view columns = {};                        // headings in a factory's window
  Yield yield = {};
};

const BuildingKind& buildingKind(int dictBuildingId);
inline BuildingRole roleOf(int dictBuildingId) { return buildingKind(dictBuildingId).role; }
std::span<const BuildingKind> buildingKinds();  // all but land and monuments

}
