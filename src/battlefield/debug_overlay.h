// Debug drawings over a battle, chosen by --start SCENE show=NAME,NAME
//   cells      column and row of each cell, things that break, and entrances of houses
//   routes     every path search and its way; zoomed in, also the cost of each cell
//   hulls      the corners of vehicles: fences break below them, and other vehicles keep away from them
//   mark       a target mark that can be dragged
//   everything no fog (see loadBattle)
#pragma once
#include <set>
#include <string>
#include <string_view>

#include "battlefield/field.h"

namespace battlefield {

class Routes;

class DebugOverlay : public engine::Group {
 public:
  using Names = std::set<std::string, std::less<>>;
  DebugOverlay(engine::Parent, Field&, const Names& wanted);
  static Names read(std::string_view words);  // separated by commas

  void hear(const battle::Event&);

 private:
  void showHulls();
  const battle::Battle& battle;
  Routes* routes = nullptr;
  engine::Mesh* hulls = nullptr;
};

}
