// Chooses the sound of a shot.
#pragma once
#include <string_view>

#include "battle/unit_type.h"

namespace battlefield {

// Returns "" for silent weapons. `by`: null if the unit is gone. `own`: the sound that the dictionary gives this
// kind of unit, if any. `dice`: a random number that picks a rifle's sound for soldiers in a house.
std::string_view shotSound(battle::Munition, const battle::UnitType* by, std::string_view own,
                           bool outOfHouse, unsigned dice);

}
