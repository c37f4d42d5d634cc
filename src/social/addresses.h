#pragma once
#include <filesystem>
#include <string>

namespace social {

// Pages outside the game. Whoever publishes it names them in data/addresses.json; what isn't named isn't
// offered.
struct Addresses {
  std::string support;  // where players write to
  std::string games;    // the maker's other games in the store of this device
  std::string review;   // where the game is rated
  std::string vk, fb;   // the players' communities: of Russian speakers, of all others
};
Addresses readAddresses(const std::filesystem::path&, std::string_view platform);

}
