#pragma once
#include <set>
#include <string>
#include <string_view>

#include "battlefield/field.h"

namespace battlefield {

class Routes;

// What engineers see drawn over every battle: --start SCENE show=WHAT,WHAT
//   cells      column and row of each, those under things that break, and from where houses are entered
//   routes     every search, with its way; closer up also what the cells of the last one cost
//   hulls      the corners of vehicles, which crush fences and take room
//   mark       a fire mark that the finger takes along
//   everything no fog at all (loadBattle)
class DebugOverlay : public engine::Group {
 public:
  using Names = std::set<std::string, std::less<>>;
  DebugOverlay(engine::Parent, Field&, const Names& wanted);
  static Names read(std::string_view words);  // parted by commas

  void hear(const battle::Event&);

 private:
  void showHulls();
  const battle::Battle& battle;
  Routes* routes = nullptr;
  engine::Mesh* hulls = nullptr;
};

}
