#pragma once
#include <memory>
#include <optional>

#include "battle/ids.h"
#include "battle/outcome.h"

namespace battle {
struct World;
struct Unit;

// Decides when a battle ends, and what it has brought. One class for each way to judge, chosen by the rules;
// the referee tells it what happens, and is told the end.
class WinCondition {
 public:
  virtual ~WinCondition() = default;
  virtual void start() {}   // the armies stand
  virtual void second() {}  // another one has passed
  virtual void died(const Unit&) {}
  virtual void moved(const Unit&) {}                             // onto another cell
  virtual std::optional<double> timeLeft() const { return {}; }  // seconds; none: no time limit
  virtual EndReason givenUp(Side by) const {
    return by == Side::own ? EndReason::surrendered : EndReason::winSurrender;
  }
  virtual void settle(Outcome&) const {}  // who goes home, and which goals were reached
};

std::unique_ptr<WinCondition> makeWinCondition(World&);  // nobody: the battle has neither clock nor end

}
