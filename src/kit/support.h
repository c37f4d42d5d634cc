// Requests for what lies outside the game: writing to the support, and the game's page in the store.
#pragma once
#include <string>

namespace kit::open {

// Asks to open the program with which the player writes. Only sent where there is an address.
struct Support {
  std::string subject, text;
};

struct StorePage {};  // asks to open the game's page in the device's store, where there is one

}
