// Web pages outside the game. The publisher lists them in data/addresses.json.
#pragma once
#include <filesystem>
#include <string>

#include "engine/ports.h"

namespace social {

struct Addresses {
  std::string support;  // where players ask for help
  std::string games;    // other games of the maker in this device's store
  std::string review;   // where players rate the game
  std::string vk, fb;   // communities for Russian speakers, and for all others
};
Addresses readAddresses(const std::filesystem::path&, engine::Platform);

}
