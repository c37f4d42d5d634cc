// Registers the windows about generals and big quests.
#pragma once
#include "kit/context.h"

namespace shop {
class Checkout;
}

namespace progress {

void addWindows(kit::Context&, shop::Checkout&);

}
