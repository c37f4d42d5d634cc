// Registers the windows about big quests and timed events.
#pragma once
#include "kit/context.h"

namespace shop {
class Checkout;
}

namespace progress {

void addWindows(kit::Context&, shop::Checkout&);

}
