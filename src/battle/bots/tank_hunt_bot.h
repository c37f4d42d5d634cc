#pragma once
#include "battle/bots/bot_player.h"

namespace battle {

// Leads the partner's units against the super-heavy tank while he himself isn't there.
class TankHuntBot : public BotPlayer {
 public:
  void step(Battle&) override;

 private:
  double next = 1000;
  double led = -1;  // when the player last hunted; before: he hasn't begun
};

}
