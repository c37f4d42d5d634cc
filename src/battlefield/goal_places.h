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
  // True: enemies are there or on their way. False: most attackers are still gathering.
  bool isAttacked = false;
  std::string_view side = "";
};
std::vector<Danger> placesInDanger(const battle::Battle&);

// The direction from `middle` to `place` on the screen, as the end of a text's name, such as "_east".
std::string_view sideOf(core::Cell place, core::Cell middle);

// Victory may be near, and the player hasn't earned the star for the secondary objective yet.
bool isStarAtRisk(const battle::Battle&);

struct PointedPlace {  // an arrow shows it to the player
  core::MapPoint at;
  bool isForStar = false;  // it belongs to the secondary objective, and the arrow has its medal
};

// Where to show the arrows for the main objective, and for the secondary one if isStarAtRisk():
// - a place to hold: at its middle
// - a place to take: at its middle; once a unit of the player's side has reached it, at its defenders
// - enemies to destroy: at all of them if they are few; else at the nearest, but only while none is visible
std::vector<PointedPlace> goalPlaces(const battle::Battle&);

// Where the enemies of the secondary objective are. The player has to beat them first, because the battle
// ends with the main objective.
std::vector<PointedPlace> secondaryPlaces(const battle::Battle&);

// Whether the player still has to beat enemies, but sees none of them. In missions with places to take, this
// is false until one place is nearly taken.
bool isSearching(const battle::Battle&);

// Neither the player's units nor any visible enemy does anything. Always false in missions whose objective is
// to hold a place: there, the player should wait.
bool isQuiet(const battle::Battle&);

}
