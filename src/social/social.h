// Windows about the player himself rather than his war: settings, the copy of his game on the server,
// gifts from and to others.
#pragma once
#include <filesystem>
#include <string>

#include "kit/payments.h"
#include "net/client.h"
#include "social/addresses.h"
#include "social/game_services.h"
#include "social/social_net.h"

namespace social {

// Asked for by windows.open; neither shows a window of its own.
struct SignIn {};     // at the game services of this platform
struct TakePhoto {};  // and name, from the social network

// All windows of this room find their place in the registry.
void addWindows(kit::Context&, net::Client&, kit::Payments&, Addresses, SocialNet&, User&);

}
