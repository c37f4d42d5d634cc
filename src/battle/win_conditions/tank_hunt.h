// Both players against a super-heavy tank, which drives from zone to zone until its time is up.
#pragma once
#include "battle/win_conditions/zones.h"

namespace battle {

class TankHuntWinCondition : public ZonesWinCondition {
 public:
  explicit TankHuntWinCondition(World& world) : ZonesWinCondition(world), world(world) {}
  void start() override;
  void second() override;
  std::optional<double> timeLeft() const override;

 private:
  World& world;
};

}
