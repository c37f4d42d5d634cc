// Where a mission's objectives lie at the moment, which of them are in danger, and whether the player seems
// to be lost.
#pragma once
#include <string_view>
#include <vector>

#include "battle/battle.h"
#include "battle/unit.h"

namespace battlefield {

struct GoalPlace {
  core::Cell middle;
  // Enemies in this place, also inside houses: they have to fall before the place is taken.
  std::vector<const battle::Unit*> enemies;
  bool isReached = false;  // a unit of the player's side stands in it
  bool isNear = false;     // a unit of the player's side is close to it
};
std::vector<GoalPlace> placesToTake(const battle::Battle&);  // empty: the mission has no place to take

// A place that the player has to hold, with too few guards against the enemies that attack it or soon will.
struct Danger {
  core::Cell place;
  bool isNow = false;  // true: the enemies are attacking; false: they gather near the place
  std::string_view side = "";
};
std::vector<Danger> placesInDanger(const battle::Battle&);

// The direction of `place` as seen from `middle` on the screen, as a suffix of text names: "_east".
std::string_view sideOf(core::Cell place, core::Cell middle);

// Where to show the arrows for the main objective: at the places to hold or to take, or at the enemies that
// have to fall. When the player's units have reached a place to take, the arrows show its defenders. If many
// enemies have to fall, only the nearest is shown, and only while none of them is visible.
std::vector<core::MapPoint> goalPlaces(const battle::Battle&);

// Where the enemies of the secondary objective are. The player has to beat them first, because reaching the
// main objective ends the battle.
std::vector<core::MapPoint> secondaryPlaces(const battle::Battle&);

// Does the player have to search? Some enemies must still fall, but none of them is visible.
bool isSearching(const battle::Battle&);

// Neither the player's units nor any visible enemy does anything. Always false in missions that ask to hold a
// place, because waiting is right there.
bool isQuiet(const battle::Battle&);

}
