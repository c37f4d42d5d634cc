// The rules that differ between kinds of battles, such as fog, win condition and who can give orders.
#pragma once
#include "battle/ids.h"
#include "core/kinds.h"

namespace battle {

// A new kind of battle is a new set of values. The defaults are those of the campaign.
struct BattleRules {
  // Paths
  int pathExpansions = 4000;       // a path search gives up after expanding this number of cells
  int eventPathExpansions = 5000;  // the same for the mission script's paths, searched while loading
  double pathPeriodMs = 20;        // least time between two queued searches; 0: one search in each step
  // If no path is found, the unit stops. An attacker looks for another place to fire from instead.
  bool failedPathStops = true;
  bool searchesPathsWhilePaused = false;  // for the staging editor, which draws routes during a pause
  bool unitsBlockPaths = false;           // cells of standing units are closed to others

  // Vision: a unit sees a rectangle, most of it ahead. When the unit looks along a diagonal of the map, the
  // rectangle's length is divided by `along`, and its width by `across`.
  struct Diagonal {
    double along, across;
  };
  struct Sight {
    Diagonal upOrDown{1.4, 1.8}, sideways{1.8, 1.4};
  };
  Sight ownSight, enemySight{{0.93, 1.8}, {1.8, 0.93}};
  double visionPeriodMs = 2000;
  bool fog = true;       // false: the player sees everything
  bool enemyFog = true;  // false: the enemy sees everything
  double visionPeriodWithoutFogMs = 2000;
  // How far the player's soldiers in a house see, as a share of the best vision among them.
  float houseSight = 0.7f;
  int houseSightCells = 0;  // above 0: used instead of houseSight
  int towerSightCells = 20;
  bool firingGunsSeenByPlayer = true;  // an enemy long-range gun that fires reveals the 7 x 7 cells around it
  bool firingGunsSeenByEnemy = true;   // the same for the player's guns

  // Orders
  // A wider group moves closer together on its way to the tapped point. In screen units along each axis.
  int groupRadius = 100;
  bool bothSidesObey = false;        // the player commands both sides
  bool unitsWaitForTargets = false;  // units fire only when Staging::fireRounds() tells them to
  bool hasReinforcements = true;     // a player with few groups left may call reinforcements
  bool unitsSeekTargets = true;      // false: units shoot only at what they are ordered to attack
  float unitSpeed = 0;               // above 0: replaces the speed of all mobile units

  // Units
  bool fireByScreenDistance = false;  // direct fire; otherwise it uses groundDistance()
  float damageShareInHouses = 0;      // a soldier in a house takes this share of a direct shot's damage
  // Vehicles crush soldiers and wrecks. All units set off mines and keep apart.
  bool unitsCollide = true;
  bool standingUnitsAvoidCollisions = true;  // standing units that overlap move apart (collision_avoidance.h)
  // Units have no special abilities, such as towing, healing and carrying soldiers. Wrecks don't burn.
  bool plainUnits = false;

  // Blasts
  bool blastsByScreenDistance = false;  // otherwise, they use groundDistance()
  float barrageRadius = 100;
  bool olderBlasts = false;  // armour can stop a direct hit; garrisons take 1 % of the damage instead of none
  // Computer-controlled long-range guns fire back at a long-range gun whose shell has landed.
  bool hasCounterBatteryFire = false;

  // Planes
  int landingCellsNeeded = 6;  // free cells that paratroopers need to land
  double pursuitFactor = 6;    // speed of a fighter in pursuit, as a multiple of UnitType::speed

  // Level
  const char* unitsLayer = "enemy_layer";
  bool garrisons = true, towers = true, trains = true, mines = true;
  core::EventKind lastEvent = core::LAST_EVENT;  // mission events with a higher EventKind don't happen

  // Referee
  enum class WinCondition { none, campaign, zones, hunt };
  WinCondition winCondition = WinCondition::campaign;
  bool endsWhenArmyIsLost = true;  // online: a side that has lost all its starting units is beaten
  bool sharesArmy = false;         // the player and a partner lose only when both armies have fallen
  bool limitsReports = true;       // see peer/report_limits.h
};

BattleRules campaignRules();
BattleRules onlineRules();
BattleRules arenaRules();
BattleRules skirmishRules();
BattleRules stagingRules();
BattleRules olderRules();      // an earlier version of the rules, for test battles
BattleRules olderUnitRules();  // olderRules() with earlier rules for units, too

}
