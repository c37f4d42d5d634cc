// Where a mission's objectives are at the moment, which places are in danger, and whether the player may need
// help.
#pragma once
#include <string_view>
#include <vector>

#include "battle/battle.h"
#include "battle/unit.h"

namespace battlefield {

struct GoalPlace {
  core::Cell middle;
  // Enemies in this place, also inside houses. While one is left, the place isn't taken.
  std::vector<const battle::Unit*> enemies;
  bool isReached = false;  // a unit of the player's side stands in it
  bool isNear = false;     // a unit of the player's side is close to it
};
std::vector<GoalPlace> placesToTake(const battle::Battle&);  // empty: the mission has no place to take

// A place that the player has to hold, and that is in danger: an enemy has reached it, or it has too few guards
// against an attack that begins soon.
struct Danger {
  core::Cell place;
  bool isNow = false;  // true: enemies are there or on their way; false: most still gather nearby
  std::string_view side = "";
};
std::vector<Danger> placesInDanger(const battle::Battle&);

// The direction of `place` as seen from `middle` on the screen, as a suffix of text names: "_east".
std::string_view sideOf(core::Cell place, core::Cell middle);

// Where to show the arrows for the main objective:
// - a place to hold: at its middle
// - a place to take: at its middle; once a unit of the player's side has reached it, at its defenders
// - enemies to destroy anywhere: at all of them if they are few; otherwise at the one nearest to the player's
//   units, and only while none is visible
std::vector<core::MapPoint> goalPlaces(const battle::Battle&);

// Where the enemies of the secondary objective are. To get the star for them, the player has to beat them
// before the main objective, because that ends the battle.
std::vector<core::MapPoint> secondaryPlaces(const battle::Battle&);

// Enemies still have to fall, but none of them is visible. In missions to take places, this is false until one
// place is empty, or is reached and has few defenders left.
bool isSearching(const battle::Battle&);

// Neither the player's units nor any visible enemy does anything. Always false in missions that ask to hold a
// place, because waiting is right there.
bool isQuiet(const battle::Battle&);

}
