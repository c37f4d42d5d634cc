// Properties of each kind of building, in addition to its dictionary row.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>

#include "store/goods.h"

namespace player {

enum class BuildingRole : std::uint8_t {
  land,  // part of the base's map, such as a gate
  headquarters,
  laboratory,
  factory,  // any building that produces units, such as barracks and airfields
  oilRig,
  station,
  warehouse,
  gifts,
  monument
};

// What a building produces without an order. It makes the next product only after the player has collected the
// last one.
struct Yield {
  store::Goods::Kind kind = store::Goods::gadget;  // each gadget is chosen at random
  int number = 0;
  int interval = 0;  // seconds to make a product; 0: the building makes none
};

// To add a building, create its dictionary row, a picture, an id in core/constants.h, a row in
// building_kind.cpp, and its place in home::constructionMenu.
struct BuildingKind {
  int id = 0;
  BuildingRole role = BuildingRole::land;
  int task = 0;                                         // id of the TaskKind that counts its level; 0: none
  store::Currency currency = store::Currency::balance;  // for a new building
  store::Currency upgradeCurrency = store::Currency::balance;  // for its next level
  std::string_view picture = {};   // for the construction menu; empty: the row's `pic`
  std::string_view sign = {};      // the sign's picture; the game appends the language, such as "-en"
  std::string_view headings = {};  // key of the text list with the factory window's headings
  Yield yield = {};
};

const BuildingKind& buildingKind(int kind);
inline BuildingRole roleOf(int kind) { return buildingKind(kind).role; }
std::span<const BuildingKind> buildingKinds();  // all except land and monuments

}
