// A bot that leads the partner's units in the hunt for the super-heavy tank, if the partner's device takes no
// part in the battle.
#pragma once
#include "battle/bots/bot_player.h"

namespace battle {

class TankHuntBot : public BotPlayer {
 public:
  void step(Battle&) override;

 private:
  double next = 1000;
  double led = -1;  // battle time at which the player's units were last active; -1: never
};

}
