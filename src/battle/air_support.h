// Air support: raids, patrols, dogfights and paratroopers.
#pragma once
#include <optional>
#include <utility>
#include <vector>

#include "battle/ids.h"
#include "battle/plane_kind.h"
#include "battle/random.h"
#include "battle/unit_type.h"
#include "core/geometry.h"

namespace battle {
struct World;

struct Leg {
  core::Cell to;
  float height = 300;  // above the ground, screen units: 300 cruise, 100 attack, 150 and 200 on the way out
  PlaneAct act = PlaneAct::none;
  int man = 0;  // parachute: which of the soldiers jumps, from 0
};

// A plane over the battlefield. Its shadow is at `at` on the ground,
// the plane itself `height` above it on the screen.
struct Plane {
  PlaneId id;
  const UnitType* type = nullptr;
  Side side = Side::own;
  core::MapPoint at;
  float height = 300;
  int heading = 1;  // 1: along growing x, 2: growing y, 3: falling x, 4: falling y
  float hp = 0, damage = 0;
  float waitMs = 0;  // until it can be seen; guns can already target it
  bool scout = false, fighter = false;
  bool gone = false;  // left or shot down in this step
  bool attacking() const { return height <= 100; }

  // The leg it flies, from `from` to `to`.
  core::MapPoint from, to;
  float fromHeight = 300, toHeight = 300, legMs = 0, flownMs = 0;
  core::Cell entry;
  // The offset, in cells, from its target to that of the raid's first plane, across the direction of flight.
  core::Cell abreast;

  // Raiders fly these legs once and leave the map. Scouts and fighters have no legs: they cross the map again
  // and again until their time is up.
  std::vector<Leg> legs;
  std::size_t next = 0;
  float slower = 1;
  std::vector<core::Cell> formation;  // where its soldiers land
  int group = 0;
  Origin origin = Origin::script;  // who commands the plane, and later its soldiers
  // Its soldiers get the numbers after this one, so that both devices of an online battle use the same. 0:
  // the next free ones.
  int numbersAfter = 0;
  float timeLeft = 0;  // seconds
  Random dice{1};

  // A fighter pursues one enemy plane (`prey`), shoots it down, and goes home.
  PlaneId prey;
  bool chasing = false;
  int bursts = 0;
  float firingMs = -1;  // since its first burst; -1: it hasn't fired yet
  core::MapPoint lastStep;
};

// A soldier or a tank on a parachute. It becomes a unit when it lands. It begins at the plane's height and
// falls for FALL_MS.
struct Parachute {
  int kind = 0;
  Side side = Side::own;
  core::MapPoint from, to;
  core::Cell cell;
  int group = 0;
  Origin origin = Origin::script;
  int number = 0;
  float fallenMs = 0;
  static constexpr float FALL_MS = 3500;
};

// One call for planes that fly once over their target.
struct Raid {
  const UnitType* type = nullptr;
  Side side = Side::enemy;
  std::vector<core::Cell> targets;
  int count = 1;
  std::vector<core::Cell> formation;  // transports: a landing cell for each soldier
  int group = 0;                      // of the soldiers
  Origin origin = Origin::script;     // who commands the planes and their soldiers
  int numbersAfter = 0;               // see Plane
  std::uint64_t seed = 0;             // 0: a random one of the battle
};

// Planes that a player has brought and may call once. They are shown among the player's groups.
struct Wing {
  int group = 0, kind = 0, count = 0;
  Side side = Side::own;
  // False for attack planes, which choose their targets themselves, and for scouts and fighters.
  bool needsTarget() const;
};

class AirSupport {
 public:
  explicit AirSupport(World& world) : world(world) {}
  void call(Raid);
  // Calls one scout or fighter, which stays for 210 s. Seed 0: a random one.
  void patrol(const UnitType&, Side, std::uint64_t seed = 0, Origin = Origin::script);
  void step(float ms);

  void offer(Wing wing) { offered[std::size_t(wing.side)].push_back(wing); }
  const std::vector<Wing>& wings(Side side = Side::own) const { return offered[std::size_t(side)]; }
  // False: there is no such wing, no target or no place to land. The wing can still be called later.
  bool launch(Side, int group, core::Cell target, Origin = Origin::local);

  // Cells for soldiers who jump over a target: a row, a column, or free cells around it. If there are fewer
  // than BattleRules::dropCells, they can't land.
  std::vector<core::Cell> landingCells(core::Cell target) const;

  const Plane* find(PlaneId) const;
  Plane* find(PlaneId id) { return const_cast<Plane*>(std::as_const(*this).find(id)); }
  const std::vector<Plane>& planes() const { return flying; }
  const std::vector<Parachute>& parachutes() const { return falling; }
  void shotDown(Plane&);
  void callOff();  // removes everything in the air

 private:
  std::optional<core::Cell> dropPlace(core::Cell target, Origin) const;
  Plane& add(const UnitType&, Side, float waitMs);
  void step(Plane&, float ms);
  void fly(Plane&, core::MapPoint to, float height, float msPerUnit);
  void nextLeg(Plane&);
  void act(Plane&, const Leg&);
  void bomb(Plane&, core::Cell, bool pairOnly);
  void pass(Plane&);
  void choosePrey(Plane& fighter);
  void chase(Plane&, float ms);
  void leave(Plane&, bool shot);
  void land(const Parachute&);

  World& world;
  std::vector<Wing> offered[3];  // by side
  std::vector<Plane> flying;
  std::vector<Parachute> falling;
  std::uint32_t count = 0;
};

}
