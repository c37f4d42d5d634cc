#pragma once
#include <vector>

#include "battle/battle.h"
#include "core/geometry.h"

// How somebody plays who doesn't look.

// One order for each group, to one place after the other.
void march(battle::Battle&, const std::vector<core::Cell>& goals);

// The one place that a player in a hurry taps: the middle of the goal's zone, or of its nearest part; else
// the nearest enemy that counts.
core::Cell spot(const battle::Battle&);

// Does what the lessons say: sends every squad to the place that they show, and then lets each squad attack
// the nearest enemy that it meets.
class Pupil {
 public:
  void step(battle::Battle&);

 private:
  double next = 0;
  std::vector<core::Cell> places;  // still to be visited, the next one first
};
