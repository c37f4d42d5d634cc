#pragma once
#include "kit/context.h"
#include "online/duel.h"

namespace online {

// What follows a duel: both sides' losses, the player's stars, and the way to his prize and home. Everything
// it shows is saved already.
void showDuelResult(kit::Context&, engine::App&, const OpenDuel&, const DuelResult&);

}
