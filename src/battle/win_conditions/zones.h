// The win condition of online battles for five zones. A side wins if it holds all of them, or four for a
// minute, or if the other side has lost all units that it started with.
#pragma once
#include "battle/win_conditions/win_condition.h"

namespace battle {

class ZonesWinCondition : public WinCondition {
 public:
  explicit ZonesWinCondition(World& world) : world(world) {}
  void secondPassed() override;
  void died(const Unit&) override;
  void settle(Outcome&) const override;

 protected:
  EndReason wiped = EndReason::none;  // winArmy or loseArmy after a side has lost its army

 private:
  World& world;
};

}
