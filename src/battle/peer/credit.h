#pragma once
#include <map>
#include <set>

#include "battle/ids.h"
#include "battle/peer/report.h"
#include "core/geometry.h"

namespace battle {
struct Unit;
struct UnitType;
struct World;

// What the other player's army can have done by now. Two honest devices never reach these limits, not even
// over a bad line. What goes beyond them is dropped, as if the line had lost it; a host whose score can't be
// true is no longer believed at all.
class Credit {
 public:
  explicit Credit(World&);
  void hear();                                    // with every report
  bool mayJoin(const UnitType&);                  // as a reinforcement, a passenger or a crew
  bool mayStand(const Unit&, core::MapPoint at);  // it has come there by itself
  bool mayHarm(const Unit&) const;                // somebody could have hit it
  bool mayFly(const UnitType&, int count);        // so many planes are left
  void strikesAt(core::MapPoint);                 // his planes do
  bool mayMine(core::MapPoint at, float damage);  // his sappers are about
  // As far as it may be true. Nothing: it is a lie.
  bool isTrue(report::Score&);

 private:
  bool mayEnd(EndReason) const;
  double silence() const;  // the line's longest of late, in ms
  World& world;
  std::set<int> joining;       // kinds
  bool joinsInTheAir = false;  // zones give planes, too
  int joined = 0, planes = 0;  // so far; planes that he has left
  struct Danger {              // a mine, or where planes strike
    core::MapPoint at;
    double until;
  };
  std::vector<Danger> dangers;
  struct Place {  // as a unit of his was told to stand
    double told = 0;
    core::MapPoint at;
    float slack = 0;  // by which it may be ahead of its speed
  };
  std::map<int, Place> places;  // by the unit's number
  double heard = 0, pause = 0, pausedUntil = 0;
  double heldSince = -1;  // the enemy has four zones
  int doubts = 0;
};

}
