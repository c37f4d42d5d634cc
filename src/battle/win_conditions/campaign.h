// The win condition of a mission: its goal, its time limit, and the army that must not be lost.
#pragma once
#include "battle/setup.h"
#include "battle/win_conditions/win_condition.h"

namespace battle {

class CampaignWinCondition : public WinCondition {
 public:
  explicit CampaignWinCondition(World& world);
  EndReason secondPassed() override;
  EndReason died(const Unit&) override;
  EndReason moved(const Unit&) override;
  std::optional<double> timeLeft() const override;
  EndReason givenUp(Side) const override { return EndReason::retreat; }
  void settle(Outcome&) const override;

 private:
  EndReason judge() const;
  EndReason judgeAfterTime() const;
  bool met(const Goal&) const;
  std::optional<LostPlace> lostPlace() const;
  int lossesBy(const Goal&) const;
  int living(int kind) const;  // number of living enemy units of this kind
  World& world;
  const Mission& mission;
  const Goal& primary;
  bool secondaryDone = false;
};

}
