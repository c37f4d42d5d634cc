#pragma once
#include <vector>

#include "battle/battle.h"
#include "core/geometry.h"

// Simulated players with simple tactics.

// Sends the first group to the first of `goals`, the second group to the second, and so on. If there are more
// groups than goals, the list begins again.
void march(battle::Battle&, const std::vector<core::Cell>& goals);

// Returns the cell that a player in a hurry taps: the middle of the goal's zone. If the zone has separate
// parts, the part nearest to the player's start counts. If the goal has no zone, returns the cell of the enemy
// nearest to the start. If the goal is to destroy one kind of unit, only enemies of this kind count.
core::Cell hurriedTap(const battle::Battle&);

// A player who does what the lessons say. The squads go to the goal's zone, and visit its parts one after the
// other. A squad attacks the nearest enemy in sight.
class TaughtPlayer {
 public:
  void step(battle::Battle&);

 private:
  double next = 0;
  std::vector<core::Cell> places;  // the squads go to the first place; then it moves to the end
};
