// The interface of the win conditions: when a battle ends, and what its outcome is. BattleRules::winCondition
// chooses the class.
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
  // The next three functions return how the battle ends now; none: it goes on. secondPassed() returns an end for as
  // long as its reason lasts, because the guest of an online battle doesn't believe in its own victory at once.
  virtual EndReason secondPassed() = 0;
  virtual EndReason died(const Unit&) { return EndReason::none; }
  virtual EndReason moved(const Unit&) { return EndReason::none; }  // the unit has reached another cell
  virtual std::optional<double> timeLeft() const { return {}; }     // seconds; none: no time limit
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
