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

// What the other player's army can have done by now. Two honest devices never reach these limits, not even
// over a bad line. What goes beyond them is dropped, as if the line had lost it.
//
// The same shot may miss on this device, so we don't ask what happened here, but what was possible from where
// his units stood last. Where they go is his affair, as long as they can be there by now. For the harm that ours
// take he pays: each of his guns, planes and mines saves up a few seconds' worth, and nothing is counted twice.
// If there isn't enough, the unit loses what there is, and the next report has the rest. After a silence all
// this is wider by its length: he has fought on.
//
// When somebody honest is refused, look for what he did that isn't counted here yet, and count it. A wider limit
// would help him, too, but whoever lies most of all. `build/bin/duel --people 1000` finds such cases.
class Credit {
 public:
  explicit Credit(World&);
  void step(double ms);                           // each frame: is the line silent?
  void hear();                                    // with every report
  bool mayJoin(const UnitType&, core::MapPoint);  // as a reinforcement, a passenger or a crew
  bool mayStand(const Unit&, core::MapPoint at);  // it has come there by itself
  bool mayHarm(const Unit&) const;                // somebody could have hit it
  float harm(const Unit&, float hp);              // as much of it as their weapons can have done
  bool mayFly(const UnitType&, int count);        // so many planes are left
  // Planes are told of more than once, and known by their seed.
  bool knows(std::uint64_t seed) const { return flights.contains(seed); }
  void flies(std::uint64_t seed) { flights.insert(seed); }
  void strikesAt(core::MapPoint, const UnitType&, int count);  // his planes do
  bool mayShell(const Unit&, core::Cell);                      // it has reloaded, and shoots so far
  bool mayRaze(const Building&) const;                         // somebody has shot at it, or could have
  bool mayMine(core::MapPoint at, float damage);               // his sappers are about
  bool mayKill(Unit&);                                         // if not, it loses what they can have done
  bool isHis(const Unit&) const;                               // he may do with it what he likes
  void watchZones();                                           // with every score
  bool hasReached(const Zone&) const;                          // nobody takes one from afar
  double silence() const;                                      // the line's longest of late, in ms

 private:
  bool isInDanger(core::MapPoint, const Unit* hit) const;
  bool reaches(const Unit&, core::MapPoint) const;
  void watchGifts();
  World& world;
  std::set<int> prizes, men;  // kinds that zones give; and those that come out of carriers, ships and planes
  std::map<int, int> planes;  // that he has left, by kind
  int room = 0;               // for so many men
  struct Gift {               // of a zone that is his; it may be anywhere between there and here
    core::MapPoint from;
    double since;
    int units;
  };
  std::vector<Gift> gifts;
  std::set<std::uint64_t> flights;
  std::array<double, 5> nextGift{};  // when a zone gives again; 0: not before it is due
  struct Danger {                    // a mine, or where planes strike
    core::MapPoint at;
    float reach;
    double until;
    float harm;  // hit points that it may still take
  };
  std::vector<Danger> dangers;
  struct Place {  // as a unit of his was told to stand
    double told = 0;
    core::MapPoint at;
    float slack = 0;  // by which it may be ahead of its speed
  };
  std::map<int, Place> places;   // by the unit's number
  std::map<int, double> salvos;  // the same; when the next one, or the next mine, is due
  std::map<int, double> spent;   // the same; up to when its fire has been counted
  double heard = 0, silentMs = 0, pause = 0, pausedUntil = 0;
  std::array<bool, 5> reached{};  // zones in which the enemy may have been
};

}
