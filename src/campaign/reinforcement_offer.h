#pragma once
#include "kit/payments.h"
#include "player/player.h"

namespace campaign {

// Reinforcement calls for real money, once the player has used up his own: 10, 30 or 50 more.
void sellReinforcements(kit::Payments&, engine::App&, player::Player&);  // names them to the store
void showReinforcementOffer(kit::Context&, engine::App&, kit::Payments&);

}
