// Cheat detection in online battles: checks the reports of the opponent's device.
#pragma once
#include <array>
#include <map>
#include <set>

#include "battle/ids.h"
#include "battle/peer/report.h"
#include "core/geometry.h"

namespace battle {
struct Building;
struct Unit;
struct UnitType;
struct World;
struct Zone;
constexpr double A_SECOND = 1000;  // ms

// Checks whether the reports of the opponent's device are possible. The game ignores impossible ones. The
// reports of honest devices should always pass, even over a bad connection. In a tank hunt, `opponent` means
// the partner here.
//
// A shot may hit on one device and miss on the other. So the question isn't what happened here, but what was
// possible from the last known positions. The opponent's units may be anywhere that they can have reached by
// now. Reported damage needs a source: a few seconds of fire by units in range, planes, or a mine. Each report
// uses up a part of its sources. If they can't have done all the damage, only a part of it counts at first;
// later reports contain the rest again. After a silence, most limits are wider, because the opponent has
// fought on.
//
// If honest damage is refused, find its source and count it here, too. A wider limit would help cheaters more.
// `build/bin/duel --people 1000` simulates battles and finds such cases.
class ReportValidator {
 public:
  explicit ReportValidator(World&);
  void step(double ms);   // call it in each frame
  void reportReceived();  // call it for each report
  // True if this new unit can have come from one of the opponent's zones, or out of a carrier, ship or plane.
  bool mayJoin(const UnitType&, core::MapPoint);
  bool mayStand(const Unit&, core::MapPoint at);  // the unit can have reached this point
  bool mayBeHit(const Unit&) const;               // the opponent's own unit, or one that can have been hit
  float harm(const Unit&, float hp);              // the part of this damage that is possible
  bool mayFly(const UnitType&, int count);        // the opponent still has these planes; counts them as used
  // The opponent's device reports each flight several times, with the same seed.
  bool knows(std::uint64_t seed) const { return flights.contains(seed); }
  void flies(std::uint64_t seed) { flights.insert(seed); }
  // Notes the damage that planes can do around this point, and the zone that paratroopers can reach.
  void strikesAt(core::MapPoint, const UnitType&, int count);
  bool mayShell(const Unit&, core::Cell);  // the unit may have reloaded by now, and the cell is in range
  bool mayRaze(const Building&) const;     // it is already damaged here, or an enemy can have hit it
  bool mayMine(core::MapPoint at, float damage);  // a minelayer of the opponent can have laid this mine
  // Subtracts as much damage as the unit can have taken. Returns true if no hit points are left.
  bool killIfPossible(Unit&);
  bool isOpponents(const Unit&) const;
  // Notes which zones the opponent can have reached. Call it for each report::Score.
  void watchZones();
  bool hasReached(const Zone&) const;  // the opponent can have been there: a zone can't be taken from afar
  double silence() const;              // length in ms of the opponent's silence that ended in the last 10 s

 private:
  bool isInDanger(core::MapPoint, const Unit* hit) const;
  bool reaches(const Unit&, core::MapPoint) const;
  void watchGifts();
  World& world;
  // `prizes`: kinds of units that zones give. `men`: kinds that come out of carriers, ships and planes.
  std::set<int> prizes, men;
  std::map<int, int> planes;  // by kind: how many planes of the opponent's army haven't flown yet
  int room = 0;               // how many units of the kinds `men` may still come out
  struct Gift {               // units that a zone may have given the opponent
    core::MapPoint from;
    double since;
    int units;
  };
  std::vector<Gift> gifts;
  std::set<std::uint64_t> flights;
  std::array<double, 5> nextGift{};  // by zone: earliest battle time of the next Gift
  struct Danger {                    // a mine, or where planes strike
    core::MapPoint at;
    float reach;
    double until;
    float harm;  // damage that it may still do
  };
  std::vector<Danger> dangers;
  struct Place {  // the last accepted position of a unit
    double reported = 0;
    core::MapPoint at;
    float slack = 0;  // tolerance: the unit's next position may be this much too far away
  };
  std::map<int, Place> places;   // by the unit's number
  std::map<int, double> salvos;  // by the unit's number: battle time of its next possible salvo or mine
  std::map<int, double> spent;  // by the unit's number: fire before this battle time can't explain new damage
  double heard = 0, silentMs = 0, pause = 0, pausedUntil = 0;
  std::array<bool, 5> reached{};  // zones in which the enemy may have been
};

}
