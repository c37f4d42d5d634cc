// The interface of a bot: a program that commands units instead of a player. A bot changes the battle only by
// orders.
#pragma once

namespace battle {
class Battle;

class BotPlayer {
 public:
  virtual ~BotPlayer() = default;
  virtual void step(Battle&) = 0;  // call it after each step of the battle
};

}
