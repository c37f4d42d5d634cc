#pragma once
#include <string>

#include "battle/battle.h"

// Every five seconds, counts the units of the player that overlap. Adds up all counts of the battle.
class Crowd {
 public:
  void step(const battle::Battle&);  // call it after each step of the battle
  std::string line() const;

 private:
  // All vehicles; those that overlap others by more than a quarter, and by more than half.
  int vehicles = 0, quarter = 0, half = 0;
  int men = 0, shared = 0;  // all soldiers; those who share a place
  double next = 0;
};
