// Counts the army at the start of a battle, and the losses of both sides. Mission goals, statistics and the
// return of units to the player's stock use these numbers.
#pragma once
#include "battle/ids.h"
#include "battle/outcome.h"

namespace battle {
struct World;
struct Unit;
struct UnitType;

class Scorer {
 public:
  explicit Scorer(World& world) : world(world) {}
  void start();  // counts the starting units of the player and of a partner
  void died(const Unit&);
  void planeShotDown(const UnitType&, Side);
  const Tally& tally() const { return counts; }

  // Units that return to the player's stock: only those that the player brought, not reinforcements or lent
  // units.
  UnitCounts unitsLeft() const;
  UnitCounts planes() const;

 private:
  void countKill(const UnitType&);
  World& world;
  Tally counts;
  UnitCounts brought;  // living units of the player's own stock
};

}
