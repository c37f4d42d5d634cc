#pragma once
#include <vector>

#include "battle/battle.h"
#include "core/geometry.h"

// Players who hardly look at the battle.

// Gives each group one order: the first goes to the first place, the next to the next one.
void march(battle::Battle&, const std::vector<core::Cell>& goals);

// The one place that a player in a hurry taps: the middle of the goal's zone, or of its nearest part. Without
// a zone, the nearest enemy of the goal.
core::Cell spot(const battle::Battle&);

// A player who does what the lessons say: sends every squad to the place that they show, and then lets each
// squad attack the nearest enemy that it meets.
class Pupil {
 public:
  void step(battle::Battle&);

 private:
  double next = 0;
  std::vector<core::Cell> places;  // places that are still to be visited, in their order
};
