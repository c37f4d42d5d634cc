// Requests for Windows::open() that open addresses outside the game. data/addresses.json lists the addresses.
// Without its address, a request does nothing.
#pragma once
#include <string>

namespace kit::open {

// Opens the address of the support. If it is a mail address, the mail begins with this subject and text.
struct Support {
  std::string subject, text;
};

struct StorePage {};  // opens the address "review", the game's page in the app store

}
