// Properties of each kind of building, in addition to its dictionary row.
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
  factory,  // produces units; also barracks and airfields
  oilRig,
  station,
  warehouse,
  gifts,
  monument
};

// What a building produces without an order. It makes the next product only after the player has collected the
// last one.
struct Yield {
  store::Goods::Kind kind = store::Goods::gadget;  // for gadgets, a random one each time
  int number = 0;
  int every = 0;  // seconds from collecting one until the next is ready; 0: it produces nothing
};

// To add a building, create its dictionary row, a picture, an id in core/constants.h, a row in
// building_kind.cpp, and its place in home::constructionMenu.
struct BuildingKind {
  int id = 0;
  BuildingRole role = BuildingRole::land;
  int task = 0;                                         // id of the TaskKind that counts its level; 0: none
  store::Currency currency = store::Currency::balance;  // for a new building
  store::Currency upgrade = store::Currency::balance;   // for its next level
  std::string_view picture = {};                        // for the construction menu; empty: the row's `pic`
  std::string_view sign = {};     // the sign's picture, without "-en" or another language
  std::string_view columns = {};  // text key of the factory window's headings
  Yield yield = {};
};

const BuildingKind& buildingKind(int dictBuildingId);
inline BuildingRole roleOf(int dictBuildingId) { return buildingKind(dictBuildingId).role; }
std::span<const BuildingKind> buildingKinds();  // all except land and monuments

}
