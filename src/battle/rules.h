// The rules in which kinds of battles differ, such as fog, win condition and who can give orders.
#pragma once
#include <functional>

#include "battle/constants.h"
#include "battle/ids.h"
#include "core/kinds.h"

namespace battle {

// The state of the connection to the other device of an online battle.
enum class Peer : std::uint8_t {
  none,    // no other device, or given up: everything is decided here
  heard,   // it is the authority for its player's units, and counts their hits on ours
  silent,  // silent for some seconds: all damage is counted here until it returns
};

// The values in which battle scenes differ. Simulation code reads them and never asks which scene it is in: a
// new kind of battle is a new set of values. The defaults are the campaign's.
struct BattleRules {
  // Paths
  int pathExpansions = 4000;            // cells that a search may look at in play
  int eventPathExpansions = 5000;       // the same for paths of the mission script prepared while loading
  double pathPeriodMs = 20;             // one queued search each; 0: one per step
  bool failedPathStops = true;          // a unit that finds no way drops its orders
  bool newOrderReplacesWaiting = true;  // a plain order removes the unit's searches that still wait
  bool servePathsWhilePaused = false;   // the staging editor draws routes while time stands
  bool unitsBlockPaths = false;         // cells of standing units are closed to others

  // Vision: a unit sees a rectangle ahead of it; on the
  // map's diagonals its depth and width are divided by these
  struct Diagonal {
    double along, across;
  };
  struct Sight {
    Diagonal toEast{1.4, 1.8}, toSouth{1.8, 1.4};  // facings 2 and 6; 4 and 8
  };
  Sight ownSight, enemySight{{0.93, 1.8}, {1.8, 0.93}};
  double visionPeriodMs = 2000;
  bool fog = true;       // false: the player sees everything, only the enemy's field is kept up to date
  bool enemyFog = true;  // false: the enemy sees everything, too
  double visionPeriodWithoutFogMs = 2000;
  float houseSight = VISION_RATIO_FOR_HOUSES;  // share of the best vision inside a held house
  int houseSightCells = 0;                     // fixed reach of a held house instead, when above 0
  int towerSightCells = VISIBLE_CELLS_AROUND_THE_TOWER;
  bool firingGunsSeenByPlayer = true;  // an enemy long-range gun that fired shows 7 x 7 cells
  bool firingGunsSeenByEnemy = true;   // the same for the player's guns

  // Orders
  int orderScatter = 100;  // picture units to each side of the tapped point into which a group draws together
  bool bothSidesObey = false;        // the staging editor's player commands both sides
  bool unitsWaitForTargets = false;  // units stay silent until they are given ammunition and a target
  bool hasReserve = true;            // a player with few units left may call reinforcements once
  bool unitsSeekTargets = true;      // false: units shoot only at ordered targets
  float unitSpeed = 0;               // above 0: the speed of all mobile units

  // Units
  bool flatFire = false;      // direct fire is measured as seen on the screen instead of on the ground
  float shareInHouses = 0;    // of a direct shot at a house, which reaches the man in it
  bool vehiclesCrush = true;  // soldiers and wrecks; and every moving unit sets off mines
  bool standingUnitsAvoidCollisions = true;  // standing units that overlap move apart (collision_avoidance.h)
  // No launchers, commanders, repair vehicles, tows or carriers: all units only move and shoot, and wrecks
  // don't burn.
  bool plainUnits = false;

  // Blasts
  bool flatBlasts = false;  // distances as seen on the screen instead of on the ground
  float barrageRadius = LONG_RANGE_ARTILLERY_DAMAGE_RADIUS;
  bool olderBlasts = false;      // armour is tested on the centre cell, garrisons take one per cent
  bool batteriesAnswer = false;  // a long-range shell tells the enemy's guns where it came from

  // Planes
  int dropCells = 6;
  double pursuitFactor = 6;

  // Level
  const char* unitsLayer = "enemy_layer";
  bool garrisons = true, towers = true, trains = true, mines = true;
  core::EventKind lastEvent = core::LAST_EVENT;  // mission events of later kinds are not carried out

  // Referee
  enum class WinCondition { none, campaign, zones, hunt };
  WinCondition winCondition = WinCondition::campaign;
  bool wipedArmyEnds = true;  // online: no starting unit left ends the battle

  // Called each time, because connections come and go. Empty: there is no other device.
  std::function<Peer()> peer;
};

BattleRules campaignRules();
BattleRules onlineRules();
BattleRules arenaRules();
BattleRules skirmishRules();
BattleRules stagingRules();
BattleRules olderRules();      // the test scenes kept from earlier states of the battle
BattleRules olderUnitRules();  // and of its units

}
