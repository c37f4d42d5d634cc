// The win condition of a tank hunt: two partners must destroy a super-heavy tank before the time is up.
#pragma once
#include "battle/win_conditions/zones.h"

namespace battle {

class TankHuntWinCondition : public ZonesWinCondition {
 public:
  explicit TankHuntWinCondition(World& world) : ZonesWinCondition(world), world(world) {}
  void start() override;
  void secondPassed() override;
  std::optional<double> timeLeft() const override;
  bool replacePeer() override;

 private:
  World& world;
};

}
