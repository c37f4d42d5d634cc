// Protection against cheating: checks whether the host's score can be true, because it ends the battle. The
// guest compares it with its own battle: where its units stand, who can have died, how long four zones were
// held. The two devices never agree exactly, so doubts are added up. After an impossible score, the guest
// ignores all reports of the host.
#pragma once
#include "battle/outcome.h"
#include "battle/peer/report.h"

namespace battle {
class ReportValidator;
struct Unit;
struct World;
struct Zone;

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
    int zones = 0;           // number of zones that the enemy can really hold
    bool isStrange = false;  // the score contradicts the units on the map
    bool isEarly = false;    // the units that guard our last zone can't be dead yet
    bool hasFour = false;
  };
  Claim weigh(const report::Score&);
  bool mayEnd(EndReason, int zones) const;  // `zones`: how many the enemy may hold
  bool mayBeBeaten() const;                 // all units of our army can be dead
  World& world;
  ReportValidator& validator;
  double drawNear = -1e9;  // last battle time at which a draw was near
  double heldSince = -1;   // time since which the enemy holds four zones
  int ownHeldFor = -1;     // seconds for which we hold four zones, as last reported
  double scorelessMs = 0;
  int doubts = 0;
};

}
