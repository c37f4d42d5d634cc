#pragma once
#include "battle/win_conditions/win_condition.h"

namespace battle {

// Two armies fight for five zones. Whoever holds all, or four for a minute, or is the only one left, has won.
class ZonesWinCondition : public WinCondition {
 public:
  explicit ZonesWinCondition(World& world) : world(world) {}
  void second() override;
  void died(const Unit&) override;
  void settle(Outcome&) const override;

 protected:
  EndReason wiped = EndReason::none;  // an army has fallen, whatever becomes of it

 private:
  World& world;
};

}
