#pragma once
#include <functional>

#include "battle/ids.h"
#include "battle/numbers.h"
#include "core/kinds.h"

namespace battle {

// How the other device of a battle of two people is doing.
enum class Peer : std::uint8_t {
  none,    // there is none, or it was given up: everything is decided here
  heard,   // it answers for its player's units, and counts what they do to ours
  silent,  // nothing has come for some seconds: all harm is counted here until it speaks again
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
  bool bothSidesObey = false;        // the staging editor's player commands everybody
  bool unitsWaitForTargets = false;  // units stay silent until they are given ammunition and a target
  bool hasReserve = true;            // a player whose army has melted may call reinforcements once
  bool unitsSeekTargets = true;      // false: they shoot at whom they were told to attack, and at nobody else
  float unitSpeed = 0;               // above 0: that of everybody who can move

  // Units
  bool flatFire = false;         // direct fire is measured as seen on the screen instead of on the ground
  float shareInHouses = 0;       // of a direct shot at a house, which reaches the man in it
  bool vehiclesCrush = true;     // soldiers and wrecks under them; and whoever drives or walks sets off mines
  bool standingMakeRoom = true;  // who stands in a friend steps out of him
  // No launchers, commanders, menders, tows or carriers: everybody only moves and shoots, and wrecks don't
  // burn.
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
  enum class Judge { none, campaign, zones, hunt };
  Judge judge = Judge::campaign;
  bool wipedArmyEnds = true;  // online: no starting unit left ends the battle

  // Asked each time, since lines come and go. Empty: nobody else's device takes part.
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
