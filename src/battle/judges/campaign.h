#pragma once
#include "battle/judges/judge.h"
#include "battle/setup.h"

namespace battle {

// A mission: its goal, its time, and the army that must not be lost.
class CampaignJudge : public Judge {
 public:
  explicit CampaignJudge(World& world);
  void second() override;
  void died(const Unit&) override;
  void moved(const Unit&) override;
  std::optional<double> timeLeft() const override;
  EndReason givenUp(Side) const override { return EndReason::retreat; }
  void settle(Outcome&) const override;

 private:
  void timeIsUp();
  bool met(const Goal&) const;  // now
  std::optional<Fallen> fallen() const;
  int lossesBy(const Goal&) const;
  int living(int kind) const;  // of the enemy
  World& world;
  const Mission& mission;
  const Goal& primary;
  bool secondaryDone = false;
};

}
