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

// Checks whether reports about the opponent's units are possible. Honest devices shouldn't reach these limits,
// not even over a bad connection. Impossible reports are dropped like lost messages.
//
// A shot may hit on one device and miss on the other. So the question isn't what happened here, but what was
// possible from the last known positions. The opponent's units may go anywhere that they can have reached by
// now. Damage has a budget: each gun, plane and mine saves up a few seconds of fire, and each damage report
// spends it. If the budget is too small, only that much damage counts; later reports bring the rest.
// After a silence all limits grow by its length, because the opponent has fought on.
//
// If an honest report is refused, find the source of damage that isn't counted here yet, and count it. A
// wider limit would help cheaters more. `build/bin/duel --people 1000` finds such cases.
class ReportValidator {
 public:
  explicit ReportValidator(World&);
  void step(double ms);   // call it in each frame
  void reportReceived();  // call it with every report
  // The opponent may have a new unit of this type here: one that a zone gave, or a passenger who got out.
  bool mayJoin(const UnitType&, core::MapPoint);
  bool mayStand(const Unit&, core::MapPoint at);  // the unit can have reached this point
  bool mayHarm(const Unit&) const;                // the opponent commands it, or an enemy can have hit it
  float harm(const Unit&, float hp);        // the part of this damage that the enemy's weapons can have done
  bool mayFly(const UnitType&, int count);  // the opponent still has this number of planes
  // Planes are reported several times; the seed identifies them.
  bool knows(std::uint64_t seed) const { return flights.contains(seed); }
  void flies(std::uint64_t seed) { flights.insert(seed); }
  void strikesAt(core::MapPoint, const UnitType&, int count);  // notes that planes strike here
  bool mayShell(const Unit&, core::Cell);         // the gun has reloaded, and the cell is in range
  bool mayRaze(const Building&) const;            // already damaged, or an enemy can have hit it
  bool mayMine(core::MapPoint at, float damage);  // a minelayer of the opponent can have laid it
  bool mayKill(Unit&);  // false: the unit only loses the hit points that the enemy can have taken
  bool isOpponents(const Unit&) const;
  // Call it with every score: notes which zones the opponent can have reached.
  void watchZones();
  bool hasReached(const Zone&) const;  // the opponent can have been there: a zone can't be taken from afar
  double silence() const;              // the longest recent silence of the connection, in ms

 private:
  bool isInDanger(core::MapPoint, const Unit* hit) const;
  bool reaches(const Unit&, core::MapPoint) const;
  void watchGifts();
  World& world;
  // `prizes`: kinds of units that zones give. `men`: kinds that come out of carriers, ships and planes.
  std::set<int> prizes, men;
  std::map<int, int> planes;  // planes that the opponent still has, by kind
  int room = 0;               // soldiers that carriers, ships and planes may still release
  struct Gift {               // units that a zone may have given the opponent
    core::MapPoint from;
    double since;
    int units;
  };
  std::vector<Gift> gifts;
  std::set<std::uint64_t> flights;
  std::array<double, 5> nextGift{};  // battle time at which a zone can give units again; 0: it has none ready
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
    float slack = 0;  // how much farther the unit may have moved than its speed allows
  };
  std::map<int, Place> places;   // by the unit's number
  std::map<int, double> salvos;  // by the unit's number: battle time of its next possible salvo or mine
  std::map<int, double> spent;   // by the unit's number: battle time up to which its fire was counted
  double heard = 0, silentMs = 0, pause = 0, pausedUntil = 0;
  std::array<bool, 5> reached{};  // zones in which the enemy may have been
};

}
