#pragma once
#include <cstdint>

namespace core {

// What a unit is: the first digit of its `type` in the dictionary.
enum class Family : std::uint8_t {
  none,
  vehicle,
  infantry,
  artillery,
  aircraft,
  decoration = 6,
  train,
  transportShip,
  ship
};
constexpr Family familyOf(int type) { return Family(type / 10); }
constexpr int LOCOMOTIVE = 71, WAGON = 72, ARMED_WAGON = 73;  // types of trains

// The numbers by which tables of missions name what happens in a battle, and what wins it.

enum class EventKind : std::uint8_t {
  none,
  come,          // units appear in a zone and go to another one
  comeAndLeave,  // and are gone when they get there
  move,          // units already there go
  moveAndLeave,
  planes,
  comeForGun,  // a tractor fetches a gun and brings it to where it came in
  moveForGun,
  comeIntoHouse,
  moveIntoHouse,
  salvos,  // launchers fire at the zone
  digIn,
  layMines,
  comeIntoTrench,
  landTroops,  // a ship docks and sets its men ashore
};
constexpr EventKind LAST_EVENT = EventKind::landTroops;

// Whether it takes units that are in its first zone already.
constexpr bool takesUnits(EventKind kind) {
  switch (kind) {
    case EventKind::move:
    case EventKind::moveAndLeave:
    case EventKind::moveForGun:
    case EventKind::moveIntoHouse:
    case EventKind::salvos:
    case EventKind::digIn:
    case EventKind::layMines:
      return true;
    default:
      return false;
  }
}

enum class GoalKind : std::uint8_t {
  none,
  clearZone,
  destroyKind,  // all units of a kind
  holdZone,
  fewLosses,  // fewer than so many units of the army, or of one kind
  destroyAll,
  reachZone = 11,
  reachEmptyZone,  // with no enemy left in it
  kills = 21,      // so many of a kind
  fewSupportLosses = 41,
};

// Stars of a mission: 1 won, 2 secondary goal, 3 in time, 4 fewer losses than the enemy, 5 no losses.
constexpr int STARS = 5;

}
