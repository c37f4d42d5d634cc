// Debug drawings of path searches and of the units' ways and targets.
#pragma once
#include <utility>
#include <vector>

#include "battle/path_queue.h"
#include "battlefield/field.h"

namespace battlefield {

// Shows each path search: its start (green), its goal (blue) and the visited cells (red). The drawing stays
// until it is cleared, or until the same unit searches again.
class Routes : public engine::Group {
 public:
  // `isThorough`: the drawings of all searches stay. At zoom 1 or more, the last drawing shows the cost of
  // each visited cell.
  Routes(engine::Parent, Field&, bool isThorough = false);
  void showAll();  // replaces the drawings by the ways and targets of all units
  void hear(const battle::Event&);

 private:
  void addSearch(const battle::event::PathSearched&);
  void addWay(engine::Group&, const battle::Unit&);
  Field& field;
  const bool isThorough;
  std::vector<std::pair<battle::UnitId, engine::Ref<engine::Group>>> searches;
  engine::Ref<engine::Group> figures;
};

}
