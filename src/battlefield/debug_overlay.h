// Debug drawings over a battle, chosen by --start SCENE show=NAME,NAME
//   cells      column and row of each cell, things that break, and entrances of houses
//   routes     each path search and the path that it found; zoomed in, also the costs of the last search
//   hulls      points on the edges of vehicles and guns; fences under these points break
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
