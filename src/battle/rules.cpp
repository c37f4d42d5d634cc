/*
 * Builds the rule set for each kind of battle by changing fields of the defaults or of another
 * set. A change to onlineRules() therefore reaches arenaRules() too, and one to olderRules()
 * reaches olderUnitRules() and skirmishRules().
 */
#include "battle/rules.h"

namespace battle {
namespace {
constexpr int LOOSE = 400;  // with this groupRadius, most groups keep their shape when they move
}

BattleRules campaignRules() { return {}; }

BattleRules onlineRules() {
  BattleRules rules;
  rules.failedPathStops = false;
  // Both sides get the player's default sight, so neither sees farther along a diagonal than the
  // other.
  rules.enemySight = rules.ownSight;
  rules.firingGunsSeenByEnemy = false;
  rules.visionPeriodWithoutFogMs = 300;
  rules.groupRadius = 70;
  rules.pursuitFactor = 7;
  rules.towers = rules.trains = rules.hasReinforcements = false;
  rules.winCondition = BattleRules::WinCondition::zones;
  return rules;
}

BattleRules arenaRules() {
  BattleRules rules = onlineRules();
  // Divisors below 1 lengthen the view: for units that look up or down, a length of 10 becomes
  // about 10.8, while a width of 10 shrinks to about 5.6.
  rules.ownSight = rules.enemySight = {{0.93, 1.8}, {1.8, 0.93}};
  rules.groupRadius = LOOSE;
  rules.blastsByScreenDistance = true;
  rules.barrageRadius = 50;
  rules.landingCellsNeeded = 5;
  rules.endsWhenArmyIsLost = false;
  rules.limitsReports = false;  // each tap on a test pad adds 35 units at once
  // Units that move apart would change the shape of their group.
  rules.standingUnitsAvoidCollisions = false;
  return rules;
}

BattleRules stagingRules() {
  BattleRules rules;
  rules.pathPeriodMs = 0;
  rules.searchesPathsWhilePaused = true;
  rules.fog = false;
  rules.groupRadius = 70;
  rules.bothSidesObey = rules.unitsWaitForTargets = true;
  rules.unitSpeed = 50;
  rules.blastsByScreenDistance = true;
  rules.barrageRadius = 50;
  rules.unitsLayer = "enemy_layer1";
  rules.garrisons = false;
  // With the lowest limit, mission events of a higher kind don't happen, so the script stays quiet
  // while a scene is staged.
  rules.lastEvent = core::EventKind::none;
  rules.winCondition = BattleRules::WinCondition::none;
  return rules;
}

BattleRules olderRules() {
  BattleRules rules;
  rules.failedPathStops = false;
  // The reverse of onlineRules(): here the player gets the enemy's default sight.
  rules.ownSight = rules.enemySight;
  rules.houseSightCells = 4;
  rules.firingGunsSeenByPlayer = rules.firingGunsSeenByEnemy = false;
  rules.groupRadius = LOOSE;
  rules.blastsByScreenDistance = rules.olderBlasts = rules.hasCounterBatteryFire = true;
  rules.towers = rules.trains = rules.mines = rules.hasReinforcements = false;
  rules.lastEvent = core::EventKind::planes;
  return rules;
}

BattleRules olderUnitRules() {
  BattleRules rules = olderRules();
  rules.fireByScreenDistance = rules.plainUnits = true;
  rules.damageShareInHouses = 0.01f;
  rules.unitsCollide = rules.unitsSeekTargets = false;
  return rules;
}

BattleRules skirmishRules() {
  BattleRules rules = olderRules();
  // Undoes one change of olderRules(); the player's own guns still stay hidden from the enemy when
  // they fire.
  rules.firingGunsSeenByPlayer = true;
  rules.lastEvent = core::EventKind::none;
  rules.winCondition = BattleRules::WinCondition::zones;
  return rules;
}

}
