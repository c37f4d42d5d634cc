#pragma once
#include <vector>

#include "battle/battle.h"
#include "battle/peer/report.h"
#include "battle/units.h"

namespace battle {

// The speaking half of peer.h: what the other device of an online battle has to know of this one's units.
// Both devices run the whole battle, so only what may come out differently is told: harm and deaths, shots
// with their seeds, and the places that units have reached.
class Reporter {
 public:
  explicit Reporter(const Battle& battle) : battle(battle) { changes(); }
  std::vector<Report> step();  // call after each step of the battle

 private:
  struct Known {  // as the other device was told last
    UnitId id;
    int number = 0;  // kept, since the dead may be gone by the time they are told
    bool dug = false, raised = false, docked = false, inTrench = false;
    BuildingId building;
    UnitId ship, load;
    bool lands = false;  // a transport ship
  };
  std::vector<Report> changes();
  Known& known(const Unit&);
  int number(UnitId) const;

  const Battle& battle;
  std::vector<Known> memory;  // by the handle's index
};

}
