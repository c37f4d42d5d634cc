#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "battle/ids.h"
#include "battle/outcome.h"
#include "battle/setup.h"

namespace battle {

struct World;
struct Unit;
struct UnitType;

struct CaptureZone {
  Side owner = Side::none;
  int timer = 0;  // seconds since the last reinforcement was taken
  int readyAt = 60;
  bool called = false;
};

// Keeps the clock, the mission script and the score, and decides the end.
// It hears of deaths and steps from the units.
class Referee {
 public:
  explicit Referee(World&);
  void start();  // after the armies have taken their places
  void step(double frameMs);
  void unitDied(const Unit&);
  void planeShotDown(const UnitType&, Side);
  void unitMoved(const Unit&);  // stands on a new cell

  bool over() const { return result.reason != EndReason::none; }
  const Outcome& outcome() const { return result; }
  const Tally& tally() const { return counts; }
  double clock() const { return seconds; }
  std::optional<double> timeLeft() const;  // none: no time limit
  bool fired(int eventId) const;

  void retreat();
  void addEvents(std::vector<MissionEvent>);

  // Online battles
  const std::array<CaptureZone, 5>& zones() const { return captured; }
  Side holder() const { return holding; }  // owns four zones
  int holdLeft() const;                    // seconds until that wins
  void resetZoneTimer(int zone);
  void setZoneOwners(const std::array<CaptureZone, 5>&);
  void surrender(Side);
  void declareDraw();
  void peerLost();           // the other device reports its own defeat
  void conclude(EndReason);  // as the other device has ended it

 private:
  void countKill(const UnitType&);
  void secondPassed();
  void runScript();
  void judgeDeath();
  void judgeTime();
  void judgeArmies();
  void tickZones();
  bool met(const Goal&) const;  // the secondary goal, now
  int inZone(int zone, Side, int unitId = 0) const;
  int livingOf(int unitId) const;  // of the enemy
  void end(EndReason);
  void settle();  // goals and survivors of a campaign battle

  World& world;
  double seconds = 0, toTick = 0;
  Tally counts;
  Outcome result;
  Mission mission;
  std::vector<MissionEvent> script;
  std::vector<int> firedEvents{0};
  bool secondaryDone = false;
  std::map<int, const PlacedUnit*> placed;  // by the unit's number
  int starters = 0;                         // numbers up to this one were there at the start
  UnitCounts starterLosses;
  std::array<CaptureZone, 5> captured;
  Side holding = Side::none;
  int holdTime = 0;
};

}
