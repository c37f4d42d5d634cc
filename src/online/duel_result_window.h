// The window after an online battle: losses of both sides, the player's stars, and the way to the prize or
// home.
#pragma once
#include "kit/context.h"
#include "online/duel.h"

namespace online {

// Everything that it shows has been saved before.
void showDuelResult(kit::Context&, engine::App&, const OpenDuel&, const DuelResult&);

}
