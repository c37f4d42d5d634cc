// Constants that several source folders need.
#pragma once
#include <string_view>

namespace core {

constexpr std::string_view APP_NAME = "Kestrovan", APP_VERSION = "2.97";
constexpr std::string_view GAME_VERSION = "3.3";  // of battles and requests: see content/README.md

constexpr int PARTS_PER_BUILDING = 6;  // parts that the player has to collect for one building

// Rows of the dictionary table `buildings`.
constexpr int SOVIET_HEADQUARTERS = 1, GERMAN_HEADQUARTERS = 29, AMERICAN_HEADQUARTERS = 35;
constexpr int SOVIET_LABORATORY = 4, LABORATORY = 30;
constexpr int SOVIET_TANK_FACTORY = 5, GERMAN_TANK_FACTORY = 31, AMERICAN_TANK_FACTORY = 38;
constexpr int ARTILLERY_FACTORY = 2, BARRACKS = 3, OIL_RIG = 6, RAILWAY_STATION = 7, AIRFIELD = 14,
              ALLIED_FACTORY = 28, GIFT_BUILDING = 32, WAREHOUSE = 33, VEHICLE_FACTORY = 34;
// The factories in which American players build Soviet and German tanks.
constexpr int LENT_SOVIET_FACTORY = 36, LENT_GERMAN_FACTORY = 37;
// All ids from FIRST_MONUMENT to GOLDEN_FIR are monuments. The two firs have lights.
constexpr int FIRST_MONUMENT = 15, FIR = 26, GOLDEN_FIR = 27;
// Buildings that belong to the base's map: the player can't tap them. The training ground and
// the drill square appear when the base is extended for the first time.
constexpr int PAD = 8, EAST_GATE = 9, WEST_GATE = 10, SOUTH_GATE = 11, TRAINING_GROUND = 12,
              DRILL_SQUARE = 13;

// Rows of the dictionary table `buildings_ingame`: all from the first to the last are pillboxes.
constexpr int FIRST_PILLBOX = 107, LAST_PILLBOX = 110;

// Rows of the dictionary table `research`.
constexpr int LIGHT_TANKS_RESEARCH = 1, FIELD_GUNS_RESEARCH = 2;

constexpr int GROUP_SIZE = 5;  // units in a full group
// Numbers of the player's groups: from 1 to ARMY_GROUPS in the army, and three more for reinforcements.
constexpr int ARMY_GROUPS = 7, FIRST_REINFORCEMENT = 10, LAST_REINFORCEMENT = 12;
constexpr int REINFORCEMENT_GROUPS = LAST_REINFORCEMENT - FIRST_REINFORCEMENT + 1;
constexpr bool isArmyGroup(int group) { return group >= 1 && group <= ARMY_GROUPS; }
constexpr bool isReinforcement(int group) {
  return group >= FIRST_REINFORCEMENT && group <= LAST_REINFORCEMENT;
}
// A player with more groups can't call reinforcements, because the buttons of the groups leave no room for
// the call button.
constexpr int MOST_GROUPS_FOR_CALL = 5;
constexpr int WINS_PER_GENERAL_UPGRADE = 3;

}
