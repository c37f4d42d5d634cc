// Registers the windows of this folder: settings, backup, friends and others.
#pragma once
#include <filesystem>
#include <string>

#include "net/client.h"
#include "social/addresses.h"
#include "social/game_services.h"
#include "social/social_net.h"

namespace social {

// Requests for windows.open() that open no window.
struct SignIn {};       // at the platform's game services
struct CopyProfile {};  // takes photo and name from the social network

void addWindows(kit::Context&, net::Client&, Addresses, SocialNet&, GameServices&);

}
