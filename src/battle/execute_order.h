// Carries out an order of a player or a bot: decides which units go, to which cell, and for which purpose.
// Refusals are announced by event::OrderRefused.
#pragma once
#include "battle/orders.h"

namespace battle {
struct World;

void executeOrder(World&, const Order&);
}
