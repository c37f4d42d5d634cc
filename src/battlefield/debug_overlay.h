// Debug drawings over a battle. --start SCENE show=NAME,NAME chooses them: `cells` (see CellMarks), `routes`
// (see Routes), `hulls` (points on the edges of vehicles and guns; fences under these points break) and
// `mark` (a target mark that can be dragged). `everything` only removes the fog.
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
