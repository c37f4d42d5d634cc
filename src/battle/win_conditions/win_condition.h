// The interface of the win conditions: when a battle ends, and what its outcome is. The rules choose the class.
// It gets the events from the referee, and tells it the end.
#pragma once
#include <memory>
#include <optional>

#include "battle/ids.h"
#include "battle/outcome.h"

namespace battle {
struct World;
struct Unit;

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
  virtual void settle(Outcome&) const {}  // units that return to the player, and goals that were reached
};

std::unique_ptr<WinCondition> makeWinCondition(World&);  // none: the battle has neither clock nor end

}
