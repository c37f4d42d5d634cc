#pragma once
#include <utility>
#include <vector>

#include "battle/ids.h"
#include "battle/unit_type.h"
#include "core/geometry.h"

namespace battle {
struct World;

// What a plane does at the end of a leg.
enum class PlaneAct : std::uint8_t { none, bomb, wingBombs, allBombs, parachute, strafe, strafeCentre };

struct Leg {
  core::Cell to;
  float height = 300;  // above the ground, screen units: 300 cruise, 100 attack, 150 and 200 on the way out
  PlaneAct act = PlaneAct::none;
  int man = 0;  // which of its men jumps, from 0
};

// A plane over the battlefield. Its shadow is at `at` on the ground, the plane itself `height` above it on
// the screen.
struct Plane {
  PlaneId id;
  const UnitType* type = nullptr;
  Side side = Side::own;
  core::MapPoint at;
  float height = 300;
  int heading = 1;  // 1: along growing x, 2: growing y, 3: falling x, 4: falling y
  float hp = 0, damage = 0;
  float waitMs = 0;  // not there yet; guns can take it as a target already
  bool scout = false, fighter = false;
  bool attacking() const { return height <= 100; }

  // the way
  std::vector<Leg> legs;
  std::size_t leg = 0;
  core::MapPoint from;
  float fromHeight = 300, legMs = 0, flownMs = 0;
  core::Cell entry;

  // transport planes
  std::vector<core::Cell> formation;
  int group = 0;
  bool obeys = false;  // its men join the player's group

  // scouts and fighters cross the map again and again until their time is up
  float timeLeft = 0;  // seconds
  std::uint64_t seed = 0;
  PlaneId prey, hunter;
  int bursts = 0;
  float burstMs = 0;
  bool fired = false;
};

// A man or a tank on a parachute; it becomes a unit when it lands.
struct Parachute {
  const UnitType* type;
  Side side;
  core::MapPoint from, to;
  core::Cell cell;
  float fallenMs = 0;
  int group = 0;
  bool obeys = false;
};

// One call for planes. Bombers, transports and attack planes fly once over their target; scouts and fighters
// stay.
struct Raid {
  const UnitType* type = nullptr;
  Side side = Side::enemy;
  std::vector<core::Cell> targets;
  int count = 1;
  std::vector<core::Cell> formation;  // transports: a landing cell for each man
  int group = 0;
  bool obeys = false;
  std::uint64_t seed = 0;  // 0: drawn from the battle's own dice
};

// Planes that the player brought and may call once, shown among his groups.
struct Wing {
  int group = 0, kind = 0, count = 0;
  // Attack planes choose their targets themselves, scouts have none: both start at the press of the button.
  bool needsTarget() const;
};

class AirSupport {
 public:
  explicit AirSupport(World& world) : world(world) {}
  void call(Raid);
  void patrol(const UnitType&, Side, std::uint64_t seed);  // one scout or fighter
  void step(float ms);

  void offer(Wing wing) { offered.push_back(wing); }
  const std::vector<Wing>& wings() const { return offered; }
  bool launch(int group, core::Cell target);  // false: no such wing, or no place to land; it stays on offer

  const Plane* find(PlaneId) const;
  Plane* find(PlaneId id) { return const_cast<Plane*>(std::as_const(*this).find(id)); }
  const std::vector<Plane>& planes() const { return flying; }
  const std::vector<Parachute>& parachutes() const { return falling; }
  void shotDown(Plane&);

 private:
  World& world;
  std::vector<Wing> offered;
  std::vector<Plane> flying;
  std::vector<Parachute> falling;
  std::uint32_t count = 0;
};

}
