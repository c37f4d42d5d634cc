// Carries out an order, or refuses it with event::OrderRefused.
#pragma once
#include "battle/orders.h"

namespace battle {
struct World;

void executeOrder(World&, const Order&);
}
