// The offer of 10, 30 or 50 more reinforcement calls for real money.
#pragma once
#include "kit/payments.h"
#include "player/player.h"

namespace campaign {

void sellReinforcements(kit::Payments&, engine::App&, player::Player&);  // adds the three packs to Payments
void showReinforcementOffer(kit::Context&, engine::App&, kit::Payments&);

}
