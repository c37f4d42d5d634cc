// The rules in which kinds of battles differ, such as fog, win condition and who can give orders.
#pragma once
#include <functional>

#include "battle/constants.h"
#include "battle/ids.h"
#include "core/kinds.h"

namespace battle {

// The state of the connection to the other device of an online battle.
enum class Peer : std::uint8_t {
  none,    // no other device, or it is given up: this device decides everything
  heard,   // connected: the other device decides about its own player's units, and counts their hits on ours
  silent,  // no message for some seconds: this device counts all damage until the other one returns
};

// The values in which battle scenes differ. Simulation code reads them and never asks which scene it is in: a
// new kind of battle is a new set of values. The defaults are the campaign's.
struct BattleRules {
  // Paths
  int pathExpansions = 4000;       // cells that a path search may expand during the battle
  int eventPathExpansions = 5000;  // the same for paths of the mission script prepared while loading
  double pathPeriodMs = 20;        // ms between two queued searches; 0: one search in each step
  // A unit without a path to its goal stops; an attacker looks for another place to fire from.
  bool failedPathStops = true;
  // An order removes the searches that the unit still waits for (exceptions: path_queue.cpp).
  bool newOrderReplacesWaiting = true;
  bool servePathsWhilePaused = false;  // the staging editor draws routes while the battle is paused
  bool unitsBlockPaths = false;        // cells of standing units are closed to others

  // Vision: a unit sees a rectangle, most of it ahead. When it looks along a diagonal of the map, the
  // rectangle's length and width are divided by these numbers.
  struct Diagonal {
    double along, across;
  };
  struct Sight {
    Diagonal toEast{1.4, 1.8}, toSouth{1.8, 1.4};  // for facings 2 and 6, and for 4 and 8, of eight
  };
  Sight ownSight, enemySight{{0.93, 1.8}, {1.8, 0.93}};
  double visionPeriodMs = 2000;
  bool fog = true;       // false: the player sees everything, only the enemy's field is kept up to date
  bool enemyFog = true;  // false: the enemy sees everything, too
  double visionPeriodWithoutFogMs = 2000;
  // How far a held house sees, as a share of the best vision in its garrison.
  float houseSight = VISION_RATIO_FOR_HOUSES;
  int houseSightCells = 0;  // if above 0: how far a held house sees instead, in cells
  int towerSightCells = VISIBLE_CELLS_AROUND_THE_TOWER;
  bool firingGunsSeenByPlayer = true;  // an enemy long-range gun that has fired reveals 7 x 7 cells
  bool firingGunsSeenByEnemy = true;   // the same for the player's guns

  // Orders
  // A group that moves draws together: its units aim at places at most this far from the tapped point, in
  // screen units along each axis.
  int orderScatter = 100;
  bool bothSidesObey = false;        // the staging editor's player commands both sides
  bool unitsWaitForTargets = false;  // units don't fire until they are given ammunition and a target
  bool hasReserve = true;            // a player with few groups left may call reinforcements
  bool unitsSeekTargets = true;      // false: units shoot only at ordered targets
  float unitSpeed = 0;               // above 0: the speed of all mobile units

  // Units
  bool flatFire = false;    // direct fire is measured as seen on the screen instead of on the ground
  float shareInHouses = 0;  // share of a direct shot at a house that reaches the soldier inside
  // Vehicles crush soldiers and wrecks, and all units set off mines and keep apart.
  bool vehiclesCrush = true;
  bool standingUnitsAvoidCollisions = true;  // standing units that overlap move apart (collision_avoidance.h)
  // No launchers, commanders, repair vehicles, tows or carriers: all units only move and shoot, and wrecks
  // don't burn.
  bool plainUnits = false;

  // Blasts
  bool flatBlasts = false;  // distances as seen on the screen instead of on the ground
  float barrageRadius = LONG_RANGE_ARTILLERY_DAMAGE_RADIUS;
  bool olderBlasts = false;  // armour is tested on the centre cell, garrisons take one per cent
  // Computer-controlled long-range guns fire back at a long-range gun whose shell has landed.
  bool batteriesAnswer = false;

  // Planes
  int dropCells = 6;         // cells that paratroopers need to land
  double pursuitFactor = 6;  // speed of a fighter in pursuit, as a multiple of its usual one

  // Level
  const char* unitsLayer = "enemy_layer";
  bool garrisons = true, towers = true, trains = true, mines = true;
  core::EventKind lastEvent = core::LAST_EVENT;  // mission events of later kinds are not carried out

  // Referee
  enum class WinCondition { none, campaign, zones, hunt };
  WinCondition winCondition = WinCondition::campaign;
  bool wipedArmyEnds = true;  // online: a side that has lost all its starting units is beaten

  // The present state of the connection. It is asked again each time, because connections come and go. Empty:
  // there is no other device.
  std::function<Peer()> peer;
};

BattleRules campaignRules();
BattleRules onlineRules();
BattleRules arenaRules();
BattleRules skirmishRules();
BattleRules stagingRules();
BattleRules olderRules();      // the test scenes kept from earlier states of the battle
BattleRules olderUnitRules();  // the same, with earlier rules for units, too: they only move and shoot

}
