#pragma once
#include <map>
#include <string>

#include "battle/battle.h"
#include "battle/referee.h"
#include "store/dictionary.h"

// Statistics of a battle: what it cost, and when nothing happened. One line of text shows them all.
class Record {
 public:
  Record(const battle::Battle&, const store::Dictionary&);
  // Call it after each step of the battle. If a silence ended in this step, returns its length in seconds,
  // otherwise 0.
  double step(const battle::Battle&);
  std::string line(const battle::Battle&) const;

 private:
  struct Price {
    int steel = 0, soldiers = 0;
  };
  // The units and planes that one event of the mission's script sent.
  struct Wave {
    struct Unit {
      int kind = 0;
      bool fought = false;  // it fired or was hit while the player's units saw it
    };
    std::map<battle::UnitId, Unit> units;
    std::map<battle::PlaneId, int> planes;
    // While planes of this event flew, bombs or shots from planes fell near the player's units.
    bool isBombed = false;
  };
  Price priceOf(const battle::UnitCounts&) const;
  double endSilence(double now);
  void noteEvents(const battle::Battle&);
  int metWeight(const Wave&) const;

  const store::Dictionary& dictionary;
  int ownAtStart, enemiesAtStart, mostEnemies;
  int weight = 0;         // weight of the player's army, as the limits of a mission count it
  int dearest = 0;        // the highest price of a unit in this army, in steel
  double firstShot = -1;  // all times are in seconds
  double lastNoise = 0, longest = 0, longestSince = 0, silent = 0;
  double lastSound = 0;  // time of the last shot or flying plane
  int lulls = 0;
  std::map<int, Wave> waves;  // by event
};
