#pragma once
#include <map>
#include <string>

#include "battle/battle.h"
#include "battle/referee.h"
#include "store/dictionary.h"

// What a mission asks for and how lively it is: counts while a battle runs, and says it in one line.
class Record {
 public:
  Record(const battle::Battle&, const store::Dictionary&);
  double step(const battle::Battle&);  // after each step of the battle; how long a silence ended in it
  std::string line(const battle::Battle&) const;

 private:
  struct Price {
    int steel = 0, soldiers = 0;
  };
  // What a line of the mission's script brought against the player.
  struct Visit {
    struct Unit {
      int kind = 0;
      bool fought = false;  // before the player's eyes
    };
    std::map<battle::UnitId, Unit> units;
    std::map<battle::PlaneId, int> planes;
    bool isBombed = false;  // planes that came with it hit the ground beside his men
  };
  Price worth(const battle::UnitCounts&) const;
  double endSilence(double now);
  void follow(const battle::Battle&);
  int met(const Visit&) const;

  const store::Dictionary& dictionary;
  int own, enemy, mostEnemies;
  int weight = 0;         // of the player's army, as the limits of a mission count it
  int dearest = 0;        // of its tanks and guns, in steel
  double firstShot = -1;  // all in seconds
  double lastNoise = 0, longest = 0, longestSince = 0, silent = 0;
  double lastSound = 0;  // a shot, or an engine in the air
  int lulls = 0;
  std::map<int, Visit> visits;  // by event
};
