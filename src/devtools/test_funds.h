#pragma once
#include "player/player.h"

namespace devtools {

// Money and progress to try things out with. What the player has had is gone.
void giveTestFunds(player::Player&);

}
