#pragma once
#include "battle/outcome.h"
#include "battle/peer/report.h"

namespace battle {
class Credit;
struct Unit;
struct World;
struct Zone;

// Can it be true what the host says of the score? His word ends the battle, so the guest holds it against what he sees
// himself: where his own units stand, who can have fallen, how long a zone was held. Doubts add up, for devices are
// never quite of one mind; a host who can't be right is no longer believed at all.
class Verdict {
 public:
  Verdict(World&, Credit&);
  void step(double ms);
  // As far as it may be true. False: it is a lie.
  bool isTrue(report::Score&);

 private:
  void forgetStrange(std::vector<int>& dead) const;
  bool stands(const report::Score&);  // somebody whose death would end the battle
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
  Credit& credit;
  double drawNear = -1e9;  // when a draw was last to be expected
  double heldSince = -1;   // the enemy has four zones
  int ownHeldFor = -1;     // we have them, as told last
  double scorelessMs = 0;
  int doubts = 0;
};

}
