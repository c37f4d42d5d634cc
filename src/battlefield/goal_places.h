// Where a mission's objectives lie at the moment, which of them are in danger, and whether the player seems
// to be lost. Rules only, without pictures.
#pragma once
#include <string_view>
#include <vector>

#include "battle/battle.h"
#include "battle/unit.h"

namespace battlefield {

// One of the places that the main objective names.
struct GoalPlace {
  core::Cell middle;
  // Enemies in this place, also inside houses: they have to fall before the place is taken.
  std::vector<const battle::Unit*> enemies;
  bool isReached = false;  // a unit of the player's side stands in it
  bool isNear = false;     // a unit of the player's side is close to it
};
std::vector<GoalPlace> placesToTake(const battle::Battle&);  // empty: the mission has no place to take

// A place that has to be held, and that more enemies attack, or will soon attack, than its guards can stop.
struct Danger {
  core::Cell place;
  bool isNow = false;  // true: the enemies are attacking; false: they gather near the place
  std::string_view side = "";
};
std::vector<Danger> placesInDanger(const battle::Battle&);

// The direction of `place` as seen from `middle` on the screen, as a suffix of text names: "_east".
std::string_view sideOf(core::Cell place, core::Cell middle);

// The places to show for the main objective: those to hold, those to take that still have defenders, or the
// last enemies that have to fall. Of many enemies only the nearest is shown, and none while the player sees
// any of them. If the player's units already stand in a place, its defenders are shown instead.
std::vector<core::MapPoint> goalPlaces(const battle::Battle&);

// Where the secondary objective's enemies are. They have to be beaten before the main objective ends the
// battle.
std::vector<core::MapPoint> secondaryPlaces(const battle::Battle&);

// Does the player have to look for the enemies that must still fall? None of them is visible.
bool isSearching(const battle::Battle&);

// Neither the player's units nor any visible enemy does anything. Always false in missions that ask to hold a
// place: there the clock says how long.
bool isQuiet(const battle::Battle&);

}
