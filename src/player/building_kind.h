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

// What the game knows of a row of the dictionary's `buildings` beyond its numbers.
struct BuildingKind {
  int id = 0;
  BuildingRole role = BuildingRole::land;
  store::Currency currency = store::Currency::balance;  // that a new one costs
  std::string_view picture = {};                        // in the construction menu; empty: the row's `pic`
  std::string_view sign = {};                           // over its gate
  int task = 0;                                         // of big quests that ask for its level
  Yield yield = {};
};

const BuildingKind& buildingKind(int dictBuildingId);
std::span<const BuildingKind> buildingKinds();  // all but land and monuments

}
