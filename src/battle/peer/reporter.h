#pragma once
#include <array>
#include <vector>

#include "battle/battle.h"
#include "battle/units.h"

namespace battle {

// The speaking half of report.h: what the other device has to know of this one's units, of the harm that was
// counted here, and of the end.
//
// Ways and salvos are told once, where units stand each second. What lasts (who joined, sits in a house, is
// dug in, is dead) is told when it changes and every few seconds after, so a lost message or a line that was
// cut for a while leaves no difference behind.
class Reporter {
 public:
  explicit Reporter(const Battle& battle) : battle(battle) {}
  std::vector<Report> step();  // call after each step of the battle

 private:
  struct State {  // of a unit, as far as it lasts
    BuildingId building;
    core::Cell trenchCell;
    UnitId ship, load;
    bool inTrench = false, docked = false, dug = false, deployed = false, raised = false;
  };
  struct Known {
    UnitId id;
    int number = 0;  // kept, since the dead may be gone by the time they are told
    State state;     // as it was told last
    double placeTold = 0, nextState = 0, nextHp = 0;
    core::MapPoint at;
    float hp = 0;  // both as they were told last
    bool isHurt = false, everDug = false;
  };
  struct Loss {  // told more and more seldom
    Report report;
    double next, pause;
    int times;
  };
  void hear(const Event&);
  void tellWay(const Unit&);
  void tellUnit(const Unit&, Known&);
  void tellState(const Unit&, Known&, bool all);
  void tellEnd();
  void lose(Report, int times = 1'000'000);
  bool isMine(Origin) const;
  Side asSeenThere(Side) const;
  Known& known(const Unit&);
  int number(UnitId) const;

  const Battle& battle;
  std::vector<Known> memory;  // by the handle's index
  std::vector<Loss> losses;
  std::vector<Report> reports;
  double nextScore = 0, nextMines = 0;
  std::array<Side, 5> ownersTold{};  // of the zones
  int finalWords = 0;
};

}
