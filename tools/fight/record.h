#pragma once
#include <string>

#include "battle/battle.h"
#include "battle/referee.h"
#include "store/dictionary.h"

// What a mission asks for and how lively it is: counts while a battle runs, and says it in one line.
class Record {
 public:
  Record(const battle::Battle&, const store::Dictionary&);
  void step(const battle::Battle&);  // after each step of the battle
  std::string line(const battle::Battle&) const;

 private:
  struct Price {
    int steel = 0, soldiers = 0;
  };
  Price worth(const battle::UnitCounts&) const;
  void endSilence(double now);

  const store::Dictionary& dictionary;
  int own, enemy, mostEnemies;
  double firstShot = -1;  // all in seconds
  double lastNoise = 0, longest = 0, longestSince = 0, silent = 0;
};
