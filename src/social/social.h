// Windows about the player himself rather than his war: settings, the copy of his game on the server,
// gifts from and to others.
#pragma once
#include <filesystem>
#include <string>

#include "kit/payments.h"
#include "net/client.h"
#include "social/addresses.h"

namespace social {

// All windows of this room find their place in the registry.
void addWindows(kit::Context&, net::Client&, kit::Payments&, Addresses);

}
