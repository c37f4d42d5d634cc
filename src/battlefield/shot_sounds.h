// Chooses the sound of a shot.
#pragma once
#include <string_view>

#include "battle/munitions.h"

namespace battlefield {

// Returns "" for silent weapons. `dice`: a random number that picks a rifle's sound for soldiers in a house.
std::string_view shotSound(battle::Munition, int unitKind, bool outOfHouse, unsigned dice);

}
