#pragma once
#include <string_view>

#include "battle/munitions.h"

namespace battlefield {

// What a shot sounds like; empty: silent. `dice` picks among the rifles that fire out of a house.
std::string_view shotSound(battle::Munition, int unitKind, bool outOfHouse, unsigned dice);

}
