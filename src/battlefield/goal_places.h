#pragma once
#include <string_view>
#include <vector>

#include "battle/battle.h"
#include "battle/unit.h"

namespace battlefield {

// One of the places that the main objective names.
struct GoalPlace {
  core::Cell middle;
  std::vector<const battle::Unit*> enemies;  // who stand in it, in houses too: it isn't taken while one does
  bool isReached = false;                    // somebody of the army stands in it
  bool isNear = false;                       // or soon will
};
std::vector<GoalPlace> placesToTake(const battle::Battle&);  // empty: nothing has to be taken

// One of the places that have to be held, where more enemies are about to arrive than those who stand there can keep
// off. It is early enough to send somebody.
struct Danger {
  core::Cell place;
  bool isNow = false;  // they come; else they gather before it
  std::string_view side = "";
};
std::vector<Danger> placesInDanger(const battle::Battle&);

// Of several places the one that lies there on the screen, as names of texts end: "_east".
std::string_view sideOf(core::Cell place, core::Cell middle);

// Where the main objective lies now: places to be held, places to be taken in which somebody still resists, or the last
// of those who have to fall; the nearest, while he sees none of many. Where the army stands in such a place already, it
// is he who resists.
std::vector<core::MapPoint> goalPlaces(const battle::Battle&);

// Where the secondary objective asks for a fight that hasn't been won yet; victory would end the chance.
std::vector<core::MapPoint> secondaryPlaces(const battle::Battle&);

// Those who are in the way of victory have to be looked for, and the player sees none of them.
bool isSearching(const battle::Battle&);

// His squads stand about, and so does every enemy in sight: a ruin may lie between them. Whoever has to hold a place sees
// by the clock how long.
bool isQuiet(const battle::Battle&);

}
