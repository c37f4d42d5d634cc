// The window after an online battle. It shows the losses of both sides and the player's stars. Its button opens
// the prize wheel, or leads to the base.
#pragma once
#include "kit/context.h"
#include "online/duel.h"

namespace online {

// Saves nothing. Call recordDuel() before.
void showDuelResult(kit::Context&, engine::App&, const OpenDuel&, const DuelResult&);

}
