// The interface of a program that leads a side, or a part of it. It reads the battle as a view does, and acts
// only through orders.
#pragma once

namespace battle {
class Battle;

class BotPlayer {
 public:
  virtual ~BotPlayer() = default;
  virtual void step(Battle&) = 0;  // call it after each step of the battle
};

}
