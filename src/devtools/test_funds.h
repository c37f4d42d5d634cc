// Sets the player's money and progress for tests. Players with 1000 coins or more keep their coins, soldiers
// and medals.
#pragma once
#include "player/player.h"

namespace devtools {

void giveTestFunds(player::Player&);

}
