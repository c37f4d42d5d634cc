// Requests for Windows::open() that open addresses outside the game. data/addresses.json lists the addresses.
// Without its address, a request does nothing.
#pragma once
#include <string>

namespace kit::open {

// Opens the support's web page, or a mail to the support with this subject and text.
struct Support {
  std::string subject, text;
};

struct StorePage {};  // opens the address "review", the game's page in the app store

}
