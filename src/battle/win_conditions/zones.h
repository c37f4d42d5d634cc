// The win condition of online battles for five zones. A side wins if it holds all of them, or four for a
// minute, or if the other side has lost its army.
#pragma once
#include "battle/win_conditions/armies.h"

namespace battle {

class ZonesWinCondition : public ArmiesWinCondition {
 public:
  using ArmiesWinCondition::ArmiesWinCondition;
  EndReason secondPassed() override;
};

}
