#pragma once
#include "battle/judges/zones.h"

namespace battle {

// Both players against a super-heavy tank, which drives from zone to zone until its time is up.
class HuntJudge : public ZonesJudge {
 public:
  explicit HuntJudge(World& world) : ZonesJudge(world), world(world) {}
  void start() override;
  void second() override;
  std::optional<double> timeLeft() const override;

 private:
  World& world;
};

}
