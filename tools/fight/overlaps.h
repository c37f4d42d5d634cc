#pragma once
#include <string>

#include "battle/battle.h"

// Every five seconds, counts the units of the player that overlap. Adds up all counts of the battle.
class Overlaps {
 public:
  void step(const battle::Battle&);  // call it after each step of the battle
  std::string line() const;

 private:
  // All vehicles; those that overlap others by more than a quarter, and by more than half.
  int vehicles = 0, overlapQuarter = 0, overlapHalf = 0;
  int soldiers = 0, sharedPlaces = 0;  // all soldiers; those who share a place
  double next = 0;
};
