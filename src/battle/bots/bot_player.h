#pragma once

namespace battle {
class Battle;

// Somebody who leads a side, or a part of it, without a finger. He sees the battle as everybody can, and
// gives orders like everybody.
class BotPlayer {
 public:
  virtual ~BotPlayer() = default;
  virtual void step(Battle&) = 0;  // after each step of the battle
};

}
