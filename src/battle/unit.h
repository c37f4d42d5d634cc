// A unit of a battle, with everything that changes during the battle.
#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "battle/facing.h"
#include "battle/ids.h"
#include "battle/unit_type.h"
#include "core/geometry.h"
#include "core/kinds.h"

namespace battle {

// The visible action of a unit. `actionMs` tells for how long it has lasted.
//   idle      stands or lies still
//   moving    follows its path; soldiers crawl when `lying`
//   shooting  a soldier fires, standing or lying; a gun has fired, for the first half of its reloading time
//   throwing  a soldier throws a charge, which leaves the hand after a second
//   raised    a launcher holds its rails up before, during and after a salvo
//   working   a crew lays a mine beside the vehicle
//   dead      a soldier falls and stays lying; everything else is a wreck
enum class Action : std::uint8_t { idle, moving, shooting, throwing, raised, working, dead };

// The purpose of a path: what the unit does on arrival.
enum class PathPurpose : std::uint8_t { move, enterBuilding, enterTrench, board, dock, hook };

// The path of a unit. `cells` contains each step to the goal. Where the ground allows it, the unit takes
// shortcuts between these cells.
struct UnitPath {
  PathPurpose purpose = PathPurpose::move;
  std::vector<core::Cell> cells;
  std::size_t next = 0;  // cells[next] is the next one to reach
  std::size_t aim = 0;   // cells[aim] is the cell that the unit heads for in a straight line
  core::MapPoint lane;   // offset from the cells' centres, so that soldiers don't walk in a single file
  float startMs = 0;     // time until the unit sets off; the soldiers of a group start at different times
  UnitId unit;           // board: the ship; hook: the gun to fetch
  BuildingId building;
  core::Cell shipCell;  // board: where the ship lay when the order was given
  bool done() const { return next >= cells.size(); }
  std::optional<core::Cell> goal() const {
    return cells.empty() ? std::nullopt : std::optional(cells.back());
  }
};

// An order to attack a unit. While its path search waits, the order waits there, too (PathRequest).
struct AttackOrder {
  UnitId target;
  int tries = 0;       // earlier attempts to reach a place from which the unit can fire
  bool shells = true;  // whether a long-range gun or launcher shells the target when in range
};

// A barrage: a long-range gun or launcher fires at a cell again and again.
struct Barrage {
  bool on = false;
  core::Cell cell;
  UnitId target;                 // the unit under fire, if any: while it is in sight, `cell` follows it
  std::optional<int> shotsLeft;  // shells or salvos; none: it fires until the next order
  std::vector<core::Cell> targetCells;  // mission script: each salvo goes to a random one of these cells
  enum class Phase : std::uint8_t { aiming, raising, firing, lowering } phase = Phase::aiming;
  float phaseMs = 0;
};

// What a unit has to do for the mission script or in a tank hunt.
struct Duty {
  int eventId = 0;
  core::EventKind kind = core::EventKind::none;
  bool bringsGun = false;                 // a tractor brings its gun to `home` and releases it there
  std::optional<core::Cell> exit, start;  // a unit that still stands on `start` is sent to `exit` again
  std::optional<core::Cell> home;         // where a tractor brings the gun that it has fetched
  std::vector<core::Cell> mineCells;
  int mines = 0;
  // The super-heavy tank drives from one of these cells to another, without end.
  std::vector<core::Cell> tour;
  float restMs = 0;  // waiting time at each cell of `tour`
  float checkMs = 0;
  bool leavesAtEnd() const {
    return kind == core::EventKind::comeAndLeave || kind == core::EventKind::moveAndLeave;
  }
};

struct General;

// A unit, alive or as remains on the ground. Only the simulation changes it.
struct Unit {
  UnitId id;
  const UnitType* type = nullptr;
  const General* general = nullptr;  // of its army; `type` already includes the general's skills
  Side side = Side::own;
  int number = 0;  // unique in the battle and the same on both devices of an online battle
  int group = 0;   // of the army or of reinforcements (core/constants.h), or PARATROOPER_GROUP; 0: none
  Controller controller = Controller::local;
  bool tappable = true;  // false: taps ignore it (trains)
  bool pillbox = false;  // part of a pillbox: lost with the building

  core::MapPoint at;
  core::Cell cell;
  Action action = Action::idle;
  float actionMs = 0;
  Rotor hull, turret, secondTurret;  // when the hull turns, the turrets turn with it

  // Houses, ships and trenches: changed only by occupancy.cpp.
  BuildingId building;         // its house; a unit in a house isn't drawn, and fires from the windows
  UnitId carriedBy;            // a ship; passengers don't fight
  std::vector<UnitId> aboard;  // units on this ship, at most SEATS
  bool docked = false;
  // The trench, and the cell in it, that are reserved for this unit. The unit may still be on its way there.
  TrenchId trench;
  core::Cell trenchCell;
  bool inTrench = false;

  // Towing: changed only by towing.cpp.
  UnitId pulledBy, pulls;  // a tractor and its gun, or neighbouring cars of a train
  float towBar = 0;        // greatest groundDistance() to `pulledBy`

  // Posture: changed only by posture.cpp.
  bool lying = false;     // a soldier lies down, under fire or by order
  float lyingMs = 0;      // until it gets up; 0: it gets up only by order
  bool dug = false;       // sits in a hole: takes half the damage, can't drive
  float diggingMs = 0;    // time left to get into or out of the hole; it takes 10 s
  bool deployed = false;  // a gun is set up: it looks for targets, but can't drive

  std::optional<UnitPath> path;
  // With a path, the unit drives towards the target. Without one, it fires from where it stands. If the target
  // then gets out of sight or range, the unit drives to it. A barrage replaces the order.
  std::optional<AttackOrder> attack;
  std::optional<int> turnTo;  // the unit stands until it has turned to this facing
  float pauseMs = 0;          // milliseconds for which it stands still after a shot
  // Share of its speed: less than 1 while it drives close behind another vehicle. Changed only by
  // collision_avoidance.cpp.
  float pace = 1;
  std::unique_ptr<Duty> duty;
  float layingMs = 0;  // until the crew has laid its mine; 0: it isn't laying one

  // Targets: changed only by targets.cpp. A unit aims at `plane`, if there is one, or else at `target`.
  UnitId target;
  PlaneId plane;
  bool hasLineOfFire = false;
  bool isOrderedToFire = false;  // at `target`; false: it has chosen the target itself

  Barrage barrage;  // changed only by barrage.cpp
  // In its next step, checks its target or, without one, searches for one. Set it when something has changed.
  bool lookAround = true;
  struct Reload {
    float gun = 0, second = 0, lightGun = 0;
  } reload;  // milliseconds until each may fire
  // For 1 s after a shot: the unit is visible in the fog, and enemies can aim at it even if it is a ranger.
  float seenMs = 0;
  float gunSeenMs = 0;  // for 3 s after long-range fire: the enemy sees the unit and the cells around it

  float hp = 100;         // changed by hits, healers, and reports of the other device
  float healedMs = 0;     // for 3 s after a healer has raised `hp`
  float paralysedMs = 0;  // stopped by an explosive charge: burns, can't drive, still shoots
  // Changed only by damage.cpp.
  UnitId lastHitBy;
  UnitId lastHitInHoleBy;  // an enemy
  bool leaves = false;     // leaves the battle alive, which isn't a loss

  // Commanders: changed only by behaviour.cpp.
  float damageFactor = 1;  // for the damage that it deals: 1.5 or 2 while a commander is near
  UnitId commander;

  bool isReportedDead = false;  // by the other device
  bool isStarter = false;       // was there when the battle began
  bool isLent = false;          // lent to the player for this battle

  // `view` holds the cells that the unit sees. Vision computes them again only when `viewChanged` is set: call
  // Vision::refresh(unit).
  bool viewChanged = true;
  std::vector<core::Cell> view;

  core::Cell square;  // its square in the grid of Units
  struct Timers {
    float sinceContact = 0, sinceInfluence = 0, sinceTurn = 0;  // ms since this was last done
    float untilSearch = 0, untilCollisionCheck = 0;             // ms until this is due
  } timers;

  void act(Action next) { action = next, actionMs = 0; }
  bool alive() const { return action != Action::dead; }
  bool isInside() const { return bool(building) || bool(carriedBy); }  // not on the map: nothing to draw
  bool isUnderWay() const { return mayGo() && !path->done(); }
  bool mayGo() const { return path && path->startMs <= 0 && pauseMs <= 0 && !dug; }
  bool busy() const { return diggingMs > 0 || layingMs > 0; }
  bool isDiggingOut() const { return dug && diggingMs > 0; }
  bool isDiggingIn() const { return !dug && diggingMs > 0; }
  bool canLieDown() const { return type->infantry() && !type->hasHeavyWeapon && !inTrench && !building; }
  bool liesByOrder() const { return lying && lyingMs <= 0; }
  // Time left on the clock above the unit. The clock shows digging and paralysis. For long-range guns and
  // launchers, it also shows reloading.
  float clockMs() const {
    return diggingMs > 0 ? diggingMs : paralysedMs > 0 ? paralysedMs : type->firesAtCells() ? reload.gun : 0;
  }
  bool isLedByComputer() const { return controller == Controller::bot || controller == Controller::script; }
  bool obeysPlayer() const { return controller == Controller::local; }
  bool selectable() const { return alive() && side == Side::own && obeysPlayer() && !busy(); }

  // The facing towards a point. Soldiers have only eight facings.
  int facingTo(core::MapPoint point) const {
    return type->infantry() ? soldierFacingTo(at, point) : battle::facingTo(at, point);
  }
  bool near(const Unit& other, float ground) const { return groundDistance(at, other.at) <= ground; }
  static constexpr int SEATS = 5;  // on a ship
  bool isFull() const { return std::ssize(aboard) >= SEATS; }
  float armour() const { return type->armour * (inTrench ? 10.f : 1.f); }

  bool canDrive() const { return type->speed > 0 && diggingMs <= 0 && !dug && paralysedMs <= 0 && !pulledBy; }
  // The unit can aim at this enemy without seeing it.
  bool wasHitInHoleBy(UnitId id) const { return dug && lastHitInHoleBy == id; }
  bool canShoot() const { return diggingMs <= 0; }
  float speed() const { return canDrive() ? type->speed * (lying ? 0.3f : 1.f) : 0; }
  float turnRate() const { return diggingMs > 0 || dug || paralysedMs > 0 ? 0 : type->turnRate; }
  float turretRate() const { return diggingMs > 0 ? 0 : type->turretRate; }

  // The picture's facing: 1-8 for soldiers, 1-4 for trains, 1-16 for the rest.
  int pictureFacing() const {
    int facing = hull.facing();
    return type->infantry() ? (facing + 1) / 2 : type->family == Family::train ? (facing + 3) / 4 : facing;
  }
};

}
