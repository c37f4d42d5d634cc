// The player's long way: his generals, his big quests, and what they bring him.
#pragma once
#include "kit/context.h"

namespace shop {
class Checkout;
}

namespace progress {

// All windows of this room find their place in the registry.
void addWindows(kit::Context&, shop::Checkout&);

}
