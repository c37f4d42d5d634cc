// Carries out an order.
#pragma once
#include "battle/orders.h"

namespace battle {
struct World;

bool executeOrder(World&, const Order&);  // false: none of the units obeys
}
