// The numbers of the tutorial's lessons, and values of two settings of the tutorial.
#pragma once
#include "core/edition.h"

// Values of the setting `last_tutorial_step2`: how far a new player has got in the tutorial.
namespace core {
constexpr int FIRST_BATTLE_FOUGHT = 9;  // the first battle has ended
constexpr int FIRST_MISSION_WON = 10;
}

// Rows of the dictionary table `help`. The player's data records which lessons were passed.
namespace core::lesson {

constexpr int WELCOME = 1, RESOURCES = 3, LABORATORY = 4, FIRST_RESEARCH = 5, GOOD_BUILDINGS = 6,
              PLACE_UNITS = 8;
constexpr int TANK_FACTORY = 9, GUNS_READY = 10, MORE_LAND = 11, SECOND_RIG = 12, UPGRADE_HEADQUARTERS = 13;
constexpr int FIRST_SQUAD = 17, DEFEAT = 18, ARROWS = 20, UPGRADE_LABORATORY = 22, FIRST_TANK = 24;
constexpr int NEXT_MISSION = 25, BACK_TO_BASE = 26, NEXT_RESEARCH = 27, FIRST_GUN = 28, ONLINE_BATTLES = 29,
              LOBBY = 30, BEGINNERS_ARMY = 31, SECOND_SQUAD = 32;
constexpr int ENEMY_GUN = 33, AIR_STRIKE = 34, NAME = 35, PLACEMENT = 36, BATTLE_BUTTON = 37,
              UPGRADE_STATION = 38, BIG_TASKS = 42, AMERICAN_FIRST_SQUAD = 46, AMERICAN_SECOND_SQUAD = 47;
// Lessons that each edition has under a number of its own.
struct OfEdition {
  int soviet, german, american;
  constexpr int in(const Edition& edition) const {
    return edition.party == SOVIETS ? soviet : edition.party == GERMANS ? german : american;
  }
};
constexpr OfEdition FIRST_MISSION{15, 39, 43}, START_BUTTON{16, 40, 44}, NEXT_BATTLE{21, 41, 45};
// Hints during battles. They have no rows in the table `help`. Until the player has followed a hint, it
// appears at most once in each run of the game.
constexpr int ATTACK_IN_DARK = 101, WHOLE_SQUAD = 102, ZONE_UNITS = 103;
// Hints during battles that each player sees at most once. They have no rows in the table `help`, either.
constexpr int FREE_CALLS = 104, CALLS_NEED_ROOM = 105;
// Hints without rows that appear once in each run of the game.
constexpr int EACH_SQUAD = 106, PLANES = 107, REINFORCEMENTS = 108, TANK_HUNT = 109, SHIPS = 110, ZONES = 111,
              FREE_SQUADS = 112;

// Values of the setting `first_tank`: the factory has shown how to order a tank; the player has ordered one.
constexpr int TANK_SHOWN = 1, TANK_ORDERED = 2;

}
