// Carries out an order: decides which units go, to which cell, and for which purpose. Refusals are announced
// by event::OrderRefused. The player, bots, the other device and the mission script all command through this
// function.
#pragma once
#include "battle/orders.h"

namespace battle {
struct World;

void executeOrder(World&, const Order&);
}
