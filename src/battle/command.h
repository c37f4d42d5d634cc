#pragma once
#include "battle/orders.h"

namespace battle {
struct World;

// Turns an order into what each unit does: who may go, to which cell, with which purpose. Refusals are told
// as event::OrderRefused. Everyone commands through this: finger, bot, peer and mission script.
void carryOut(World&, const Order&);
}
