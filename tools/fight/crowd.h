#pragma once
#include <string>

#include "battle/battle.h"

// How often the player's units stand in one another: looks every five seconds.
class Crowd {
 public:
  void step(const battle::Battle&);  // after each step of the battle
  std::string line() const;

 private:
  int vehicles = 0, quarter = 0, half = 0;  // so many of them lie so far in others
  int men = 0, shared = 0;                  // and so many share a spot
  double next = 0;
};
