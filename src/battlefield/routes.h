#pragma once
#include "battle/battle.h"
#include "battle/unit.h"
#include "engine/node.h"

namespace battlefield {

// Where units go and whom they will shoot at, drawn on the map. It keeps what it showed until it is told
// anew.
class Routes : public engine::Group {
 public:
  Routes(engine::Parent, const battle::Battle&);
  void showAll();             // in place of what was shown
  void show(battle::UnitId);  // its way, with the cells that the search looked at

 private:
  void addWay(const battle::Unit&);
  const battle::Battle& battle;
};

}
