// Windows about the player himself rather than his war: settings, the copy of his game on the server,
// gifts from and to others.
#pragma once
#include <filesystem>
#include <string>

#include "kit/payments.h"
#include "net/client.h"

namespace social {

// Pages outside the game. Whoever publishes it names them in data/addresses.json;
// what isn't named isn't offered.
struct Addresses {
  std::string support;  // where players write to
  std::string games;    // the maker's other games in the store of this device
  std::string review;   // where the game is rated
  std::string vk, fb;   // the players' communities: of Russian speakers, of all others
};
Addresses readAddresses(const std::filesystem::path&, std::string_view platform);

// All windows of this room find their place in the registry.
void addWindows(kit::Context&, net::Client&, kit::Payments&, Addresses);

}
