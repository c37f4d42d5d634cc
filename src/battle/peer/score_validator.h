#pragma once
#include "battle/outcome.h"
#include "battle/peer/report.h"

namespace battle {
class ReportValidator;
struct Unit;
struct World;
struct Zone;

// Protection against cheating: checks whether the host's score can be true, because it ends the battle. The
// guest compares it with its own battle: where its units stand, who can have died, how long a zone was held.
// The two devices never agree exactly, so doubts are added up. A host with an impossible score isn't believed
// any more.
class ScoreValidator {
 public:
  ScoreValidator(World&, ReportValidator&);
  void step(double ms);
  // Corrects small differences. False: the score can't be true.
  bool isTrue(report::Score&);

 private:
  void forgetStrange(std::vector<int>& dead) const;
  bool stands(const report::Score&);  // a unit is alive whose death would end the battle
  struct Claim {
    int zones = 0;           // of the enemy's; those that he can hold
    bool isStrange = false;  // it contradicts what stands on the map
    bool isEarly = false;    // the guards of the last one can't be dead yet
    bool hasFour = false;
  };
  Claim weigh(const report::Score&);
  bool mayEnd(EndReason, int zones) const;  // zones: that the enemy may hold
  bool mayBeBeaten() const;                 // our army
  World& world;
  ReportValidator& validator;
  double drawNear = -1e9;  // when a draw was last to be expected
  double heldSince = -1;   // the enemy has four zones
  int ownHeldFor = -1;     // we have them, as told last
  double scorelessMs = 0;
  int doubts = 0;
};

}
