// What the win conditions of online battles have in common: a side that has lost all units that it started with
// is beaten.
#pragma once
#include "battle/win_conditions/win_condition.h"

namespace battle {

class ArmiesWinCondition : public WinCondition {
 public:
  explicit ArmiesWinCondition(World& world) : world(world) {}
  EndReason secondPassed() override { return wiped; }
  EndReason died(const Unit&) override;
  void settle(Outcome&) const override;

 protected:
  World& world;

 private:
  EndReason wiped = EndReason::none;  // winArmy or loseArmy after a side has lost its army
};

}
