// The sending side of report.h: reports this player's units, the damage counted on this device, and the end
// of the battle.
#pragma once
#include <array>
#include <vector>

#include "battle/battle.h"
#include "battle/units.h"

namespace battle {
struct Mine;

// Paths and salvos are sent once, positions every second (every three seconds while a unit stands still).
// Lasting states (damaged, in a house, dug in, dead) are sent when they change and every few seconds after
// that. So a lost message or a short disconnection has no lasting effect.
class Reporter {
 public:
  explicit Reporter(const Battle& battle) : battle(battle) {}
  std::vector<Report> step();  // call after each step of the battle

 private:
  struct State {  // the lasting states of a unit
    BuildingId building;
    core::Cell trenchCell;
    UnitId carriedBy, pulls;
    bool inTrench = false, docked = false, dug = false, lying = false, deployed = false, raised = false;
  };
  struct Known {
    UnitId id;
    int number = 0;  // a copy, because the unit may be gone before its death is reported
    State state;     // as last reported
    double placeReported = 0, hpReported = 0, nextState = 0;
    core::MapPoint at;
    float hp = 0;   // `at` and `hp` as last reported
    UnitId target;  // at which it is ordered to fire, as last reported
    bool isHurt = false, everDug = false, everLay = false;
  };
  struct Repeated {  // a death, a lost building or a call of planes: repeated at growing intervals
    Report report;
    double next, pause;
    int times;
  };
  void hear(const Event&);
  void tellPath(const Unit&);
  void tellUnit(const Unit&, Known&);
  void tellState(const Unit&, Known&, bool all);
  void tellMine(const Mine&);
  void tellEnd();
  void repeat(Report, int times = 1'000'000);
  bool reportsUnitsOf(Controller) const;
  Side asSeenThere(Side) const;
  Known& known(const Unit&);
  int number(UnitId) const;

  const Battle& battle;
  std::vector<Known> memory;  // by UnitId::index
  std::vector<Repeated> repeated;
  std::vector<Report> reports;
  double nextScore = 0, nextMines = 0;
  std::array<Side, 5> reportedOwners{};  // owners of the zones, as last reported
  int endReports = 0;
};

}
