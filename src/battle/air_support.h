// Air support: planes that attack, patrol, fight each other or drop paratroopers.
#pragma once
#include <optional>
#include <utility>
#include <vector>

#include "battle/ids.h"
#include "battle/raid_plan.h"
#include "battle/random.h"
#include "battle/unit_type.h"
#include "core/geometry.h"

namespace battle {
struct General;
struct World;

// A straight part of a plane's flight. When the plane has reached `to`, it carries out `act`.
struct Leg {
  core::Cell to;
  float height = 300;  // above the ground, in screen units
  PlaneAct act = PlaneAct::none;
  int passenger = 0;  // for PlaneAct::parachute: index in UnitType::carries of the soldier or tank that jumps
};

// A plane over the battlefield. `at` is the point on the ground below the plane, where its shadow lies. The
// plane itself is drawn `height` higher.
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
  bool gone = false;  // has left or was shot down in this step
  bool attacking() const { return height <= 100; }

  // The current leg: its ends, its duration, and the time flown so far.
  core::MapPoint from, to;
  float fromHeight = 300, toHeight = 300, legMs = 0, flownMs = 0;
  core::Cell entry;  // where its current flight across the map began
  // How many cells the target of the first plane of its wedge lies to the side of this plane's target, seen in the
  // direction of flight. Only the view needs the wedge.
  core::Cell offsetToFirst;
  int place = 0;  // in the wedge: 0 at its point, -1 and 1 beside it, -2 and 2 at the ends
  static constexpr float BESIDE = 120;  // between two places, on the map

  // The planes of a raid fly these legs once and leave. Scouts and fighters have none: they cross the map
  // again and again until their time is up. A fighter leaves earlier if it has fired at an enemy plane.
  std::vector<Leg> legs;
  std::size_t next = 0;
  std::vector<core::Cell> landingCells;  // where its soldiers or tanks land
  int group = 0;
  Controller controller = Controller::script;  // who commands the plane, and later its soldiers
  // The plane's soldiers get the unit numbers after this number. 0: the next free numbers.
  int numbersAfter = 0;
  // For scouts and fighters: seconds of the patrol that remain after the current flight across the map.
  float patrolSeconds = 0;
  Random random{1};

  // A fighter pursues only one enemy plane, its `prey`.
  PlaneId prey;
  bool chasing = false;
  int bursts = 0;
  float firingMs = -1;  // since its first burst; -1: it hasn't fired yet
  core::MapPoint lastStep;
};

// A soldier or tank on a parachute. It becomes a unit when it lands.
struct Parachute {
  int kind = 0;
  Side side = Side::own;
  core::MapPoint from, to;
  core::Cell cell;
  int group = 0;
  Controller controller = Controller::script;
  int number = 0;
  float fallenMs = 0;
  static constexpr float FALL_MS = 3500;
};

// A call for planes. They fly once over their target and leave.
struct Raid {
  const UnitType* type = nullptr;
  Side side = Side::enemy;
  std::vector<core::Cell> targets;
  int count = 1;
  std::vector<core::Cell> landingCells;        // transports: where the soldiers or tanks land
  int group = 0;                               // the group that the soldiers join
  Controller controller = Controller::script;  // who commands the planes and their soldiers
  int numbersAfter = 0;                        // see Plane::numbersAfter
  std::uint64_t seed = 0;                      // 0: a random seed
};

// Planes that a player may call once. The view shows them among the player's groups of units.
struct Wing {
  int group = 0, kind = 0, count = 0;
  Side side = Side::own;
};

class AirSupport {
 public:
  explicit AirSupport(World& world) : world(world) {}
  void callRaid(Raid);
  // Calls one scout or fighter for about 210 seconds. Seed 0: a random seed.
  void callPatrol(const UnitType&, Side, std::uint64_t seed = 0, Controller = Controller::script);
  void step(double ms);

  void offer(Wing wing) { offered[std::size_t(wing.side)].push_back(wing); }
  const std::vector<Wing>& wings(Side side = Side::own) const { return offered[std::size_t(side)]; }
  // Calls the planes of this group. False: no plane comes, because the group has none, or because there is no
  // target or no place to land.
  bool launch(Side, int group, core::Cell target, Controller = Controller::local);

  // Landing cells for the soldiers or tanks of this plane: a row, a column, or free cells near the target. If
  // there are fewer than BattleRules::landingCellsNeeded, they can't land.
  std::vector<core::Cell> landingCells(const UnitType& plane, core::Cell target) const;

  const Plane* find(PlaneId) const;
  Plane* find(PlaneId id) { return const_cast<Plane*>(std::as_const(*this).find(id)); }
  const std::vector<Plane>& planes() const { return flying; }
  const std::vector<Parachute>& parachutes() const { return falling; }
  void shootDown(Plane&);
  void removeAll();  // removes all planes and parachutes

 private:
  std::optional<core::Cell> dropPlace(core::Cell target, Controller) const;
  Plane& add(const UnitType&, Side, float waitMs);
  void joinWedge(Plane&) const;
  core::Cell landingCellNear(core::Cell, const UnitType& soldier) const;
  void step(Plane&, float ms);
  void fly(Plane&, core::MapPoint to, float height, float msPerUnit);
  void nextLeg(Plane&);
  void act(Plane&, const Leg&);
  void bomb(Plane&, core::Cell, bool fromWings);
  void crossMap(Plane&);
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
