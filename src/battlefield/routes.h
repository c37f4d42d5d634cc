#pragma once
#include <utility>
#include <vector>

#include "battle/path_queue.h"
#include "battlefield/field.h"

namespace battlefield {

// Where units go and whom they will shoot at, drawn on the map: the ways of all at a wish, and each search as
// it is made, with its start (green), its goal (blue) and the cells that it looked at (red). It stays until
// it is cleared, or until its unit searches again.
class Routes : public engine::Group {
 public:
  // Thorough: all searches stay, and whoever zooms in reads what the cells of the last one cost.
  Routes(engine::Parent, Field&, bool isThorough = false);
  void showAll();  // in place of what was shown
  void hear(const battle::Event&);

 private:
  void addSearch(const battle::event::Searched&);
  void addWay(engine::Group&, const battle::Unit&);
  Field& field;
  const bool isThorough;
  std::vector<std::pair<battle::UnitId, engine::Ref<engine::Group>>> searches;
  engine::Ref<engine::Group> figures;
};

}
