// Protection against cheating: the guest checks the host's scores, which decide who owns the zones and how the
// battle ends. It compares them with its own battle: where its units stand, who can have died, how long four
// zones were held. The two devices never agree exactly, so some strange scores are accepted. After too many of
// them, or after an impossible end, the guest ignores all reports of the host.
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
  // Removes deaths and the end from the score if they can't have happened yet. False: the host cheats.
  bool isTrue(report::Score&);

 private:
  void forgetStrange(std::vector<int>& dead) const;
  // Whether the score ends the battle too early: a unit that must be dead for this end can't have died yet.
  bool endsTooEarly(const report::Score&);
  struct Claim {
    int zones = 0;           // zones that the score gives the enemy and that the enemy can really hold
    bool isStrange = false;  // the score contradicts the battle on this device
    bool isEarly = false;    // units in one of our zones are in the score's `dead`, but can't have died yet
    bool hasFour = false;
  };
  Claim weigh(const report::Score&);
  // Can the battle have ended for this reason? `zones`: see Claim.
  bool mayEnd(EndReason, int zones) const;
  bool mayBeBeaten() const;  // few units of our army are left, and an enemy can have hit each of them
  World& world;
  ReportValidator& validator;
  double drawNear = -1e9;  // the latest battle time with less than a minute left until a draw
  double heldSince = -1;   // battle time since which the scores give the enemy four zones; -1: they don't
  int ownHeldFor = -1;     // holding time in the last score that gave us four zones; -1: no such score yet
  double scorelessMs = 0;
  int doubts = 0;
};

}
