// The interface of the win conditions: when a battle ends, and what its outcome is. BattleRules::winCondition
// chooses the class. The referee tells the win condition about moves and deaths, and the win condition calls
// Referee::end().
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
  virtual void start() {}  // called when the armies have taken their places
  virtual void secondPassed() {}
  virtual void died(const Unit&) {}
  // Called when a unit has reached another cell.
  virtual void moved(const Unit&) {}
  virtual std::optional<double> timeLeft() const { return {}; }  // seconds; none: no time limit
  virtual EndReason givenUp(Side by) const {
    return by == Side::own ? EndReason::surrendered : EndReason::winSurrender;
  }
  // Online: the other device is gone for good. True: the battle goes on, and bots lead that player's units.
  virtual bool replacePeer() { return false; }
  // Adds what Referee::finish() doesn't fill in, such as the units that return to the player.
  virtual void settle(Outcome&) const {}
};

// Null: the battle never ends, and Referee::clock() stays 0.
std::unique_ptr<WinCondition> makeWinCondition(World&);

}
