// Gives the player money and progress for tests. It replaces what the player had.
#pragma once
#include "player/player.h"

namespace devtools {

void giveTestFunds(player::Player&);

}
