// Enumerations for values in the dictionary's tables and in saved games: families of units, events of mission
// scripts, goals, objectives, and the wars between players.
#pragma once
#include <array>
#include <cstdint>

namespace core {

// The first digit of a unit's `type`.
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
constexpr int LOCOMOTIVE = 71, WAGON = 72, ARMED_WAGON = 73;  // `type` of trains

// The values of the next three enumerations are written in the tables of missions.

enum class EventKind : std::uint8_t {
  none = 0,
  come = 1,          // units appear in a zone and move to another one
  comeAndLeave = 2,  // the same, then the units disappear
  move = 3,          // units that stand in a zone move to another one
  moveAndLeave = 4,
  planes = 5,
  comeForGun = 6,  // a tractor fetches a gun and leaves with it
  moveForGun = 7,
  comeIntoHouse = 8,
  moveIntoHouse = 9,
  salvos = 10,  // rocket launchers fire at the zone `zone_to`
  digIn = 11,
  layMines = 12,
  comeIntoTrench = 13,
  landTroops = 14,  // a ship docks and lands its soldiers
};
constexpr EventKind LAST_EVENT = EventKind::landTroops;

// Does the event use units that already stand in the zone `zone_from`?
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

// The conditions for a mission's main and secondary objective.
enum class GoalKind : std::uint8_t {
  none = 0,
  clearZone = 1,
  destroyKind = 2,  // destroy all units of a kind
  holdZone = 3,
  fewLosses = 4,  // of all units or of a kind: fewer than a number; as the secondary goal, at most so many
  destroyAll = 5,
  reachZone = 11,
  reachEmptyZone = 12,    // reach it when no enemy is left inside
  kills = 21,             // destroy a number of units of a kind
  fewSupportLosses = 41,  // lose fewer than a number of planes and of the level's own units
};

// What the player has to do if the mission has a time limit: hold out so long, or win earlier.
enum class MissionClock : std::uint8_t { none, holdOut, winInTime };

// What the player can reach in each mission. The first time, each objective brings a medal. The numbers are in
// saved games.
enum class Objective : std::uint8_t { victory = 1, secondary, fastVictory, fewerLosses, noLosses };
inline constexpr std::array OBJECTIVES{Objective::victory, Objective::secondary, Objective::fastVictory,
                                       Objective::fewerLosses, Objective::noLosses};

// What players compete for, besides single victories. server/schedule.h explains when. The server's database and
// answers contain these values.
enum class Contest : std::uint8_t {
  leadersWar,  // the members of a clan fight for its posts
  clanWar,
  superClanWar,
  best,  // the battle of the best players
  cup
};
constexpr int CONTESTS = 5;

}
