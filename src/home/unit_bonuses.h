// How the current general changes the figures of a unit, such as its hit points.
#pragma once
#include <string>

#include "player/player.h"
#include "store/dict_units.h"

namespace home {

// The unit with the figures that it has in battles. The general's own skills strengthen planes only in online
// battles, his gadgets always.
store::dict::Unit underCurrentGeneral(const player::Player&, store::dict::Unit);

std::string readable(double figure);  // rounded, as text: 652, 1.8, 0.25

}
