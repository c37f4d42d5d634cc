// The win condition of a tank hunt: two partners must destroy a super-heavy tank before the time is up.
#pragma once
#include "battle/win_conditions/armies.h"

namespace battle {

class TankHuntWinCondition : public ArmiesWinCondition {
 public:
  using ArmiesWinCondition::ArmiesWinCondition;
  void start() override;
  EndReason secondPassed() override;
  std::optional<double> timeLeft() const override;
  bool replacePeer() override;
};

}
