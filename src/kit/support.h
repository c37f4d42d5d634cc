#pragma once
#include <string>

namespace kit::open {

// Opens whatever the player writes letters with. Only where there is an address for them.
struct Support {
  std::string subject, text;
};

struct StorePage {};  // of the game, in the store of this device; only where there is one

}
