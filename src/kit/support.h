// Requests for what lies outside the game: writing to the support, and the game's page in the store.
#pragma once
#include <string>

namespace kit::open {

// Opens a new mail to the support with this text, or the support's web page. Does nothing if the game has no
// address of a support.
struct Support {
  std::string subject, text;
};

struct StorePage {};  // asks to open the game's page in the device's store, where there is one

}
