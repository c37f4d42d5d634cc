// What has happened in a battle. The view, the bots and the reports to the other device read these events after
// each step. Lasting states, such as lying or burning, are read from the unit itself.
#pragma once
#include <variant>
#include <vector>

#include "battle/ids.h"
#include "battle/munitions.h"
#include "core/geometry.h"

namespace battle {

namespace event {
struct UnitJoined {
  UnitId unit;
};
// SetOut follows if a path was found.
struct PathSearched {
  UnitId unit;
  core::Cell from, to;
};
struct NoPath {  // no path to `to` was found
  UnitId unit;
  core::Cell to;
  UnitId target;  // set if it was an order to attack; the unit may still reach the target with its gun
};
struct SetOut {  // a path was found: see Unit::path
  UnitId unit;
};
struct UnitMoved {
  UnitId unit;
  core::Cell from, to;
};
struct UnitLeft {  // left the battle alive: no wreck, no body
  UnitId unit;
};
struct UnitDied {
  UnitId unit;
};
struct UnitHit {
  UnitId unit;
  float damage;  // 0: the armour was too thick
};
struct UnitHealed {
  UnitId unit;
};

struct Shot {  // a unit or plane has fired, thrown or dropped something
  UnitId by;
  PlaneId byPlane, atPlane;
  Munition munition;
  core::MapPoint from, to;
  float flightMs = 0;   // 0: it hits at once; otherwise a Projectile flies and ends in a Burst
  int barrel = 0;       // 1: the second turret
  BuildingId building;  // the house from whose window the unit fires
};
struct FiredAtCell {  // a salvo of a launcher, or one shell of a long-range gun
  UnitId by;
  core::Cell cell;
  std::uint64_t seed;  // the other device repeats the shots with this seed
};
struct Sparks {  // bullets hit the unit or, if `house` is true, the house that it is in
  UnitId on;
  bool house;
};
struct Burst {  // an explosion
  core::MapPoint at;
  float radius;
  Munition munition;
  BuildingId building;  // the building that was hit
};

struct BuildingHit {
  BuildingId building;
};
struct BuildingStageChanged {
  BuildingId building;
  int stage;
};
struct GarrisonChanged {
  BuildingId building;
};
// Planes were called. The other device repeats the call with the same `seed`.
struct RaidCalled {
  Controller controller;
  int kind;
  Side side;
  core::Cell target;
  int count;
  std::vector<core::Cell> landingCells;
  int group, numbersAfter;
  std::uint64_t seed;
};
struct PatrolCalled {
  Controller controller;
  int kind;
  Side side;
  std::uint64_t seed;
};
struct PlaneComing {  // was called, but can't be seen yet
  PlaneId plane;
};
struct PlaneArrived {  // can be seen from now on
  PlaneId plane;
};
struct PlaneHit {  // damaged, but not shot down
  PlaneId plane;
};
struct PlaneGone {
  PlaneId plane;
  Side side;
  int kind;
  core::MapPoint at;
  bool shotDown;
  Controller controller;
};
struct MineLaid {
  MineId mine;
};
struct FogChanged {
  Side side;
};
struct ScriptFired {
  int eventId;
};
struct ZoneChanged {
  int zone;
};
struct FlagRaised {  // the zone's new flag has reached the top
  int zone;
  Side side;
};
struct ZoneUnitsReady {
  int zone;
  Side owner;
};
struct Ended {};  // see Referee::outcome()
}
using Event =
    std::variant<event::UnitJoined, event::PathSearched, event::NoPath, event::SetOut, event::UnitMoved,
                 event::UnitLeft, event::UnitDied, event::UnitHit, event::UnitHealed, event::Shot,
                 event::FiredAtCell, event::Sparks, event::Burst, event::BuildingHit,
                 event::BuildingStageChanged, event::GarrisonChanged, event::RaidCalled, event::PatrolCalled,
                 event::PlaneComing, event::PlaneArrived, event::PlaneHit, event::PlaneGone, event::MineLaid,
                 event::FogChanged, event::ScriptFired, event::ZoneChanged, event::FlagRaised,
                 event::ZoneUnitsReady, event::Ended>;

}
