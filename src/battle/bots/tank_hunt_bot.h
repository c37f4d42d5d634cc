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
  double lastActive = -1;  // when the player's own units were last active, in battle time; -1: never
};

}
