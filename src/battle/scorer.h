#pragma once
#include "battle/ids.h"
#include "battle/outcome.h"

namespace battle {
struct World;
struct Unit;
struct UnitType;

// Counts who stood at the start and who falls: for goals, for the player's statistics, and to know who comes
// home.
class Scorer {
 public:
  explicit Scorer(World& world) : world(world) {}
  void start();  // after the armies have taken their places
  void died(const Unit&);
  void planeShotDown(const UnitType&, Side);
  const Tally& tally() const { return counts; }

  // Go back to the player's stock: whom he brought himself. What joined later, or was lent, isn't his.
  UnitCounts unitsLeft() const;
  UnitCounts planes() const;

 private:
  void countKill(const UnitType&);
  World& world;
  Tally counts;
};

}
