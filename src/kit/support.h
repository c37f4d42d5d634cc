// Requests that lead out of the game: a message to the support, and the game's page in the store.
#pragma once
#include <string>

namespace kit::open {

// Opens a mail to the support with this text, or the support's web page. Does nothing if there is neither.
struct Support {
  std::string subject, text;
};

struct StorePage {};  // opens the game's page in the device's store, if there is one

}
