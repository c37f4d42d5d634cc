// How the current general changes the figures of a unit, such as its hit points.
#pragma once
#include <string>

#include "battle/setup.h"
#include "player/player.h"
#include "store/dict_units.h"

namespace store::dict {
struct Gadget;
}

namespace home {

battle::General currentGeneral(const player::Player&);
// Gives the general a gadget. If the gadget's bonus is for one kind of unit only, adds the bonus, too.
// Bonuses for all units are already in General::skillPoints.
void applyGadget(battle::General&, const store::dict::Gadget&);

// The unit with the figures that it has in battles. The general's own skills strengthen planes only in online
// battles, his gadgets always.
store::dict::Unit underCurrentGeneral(const player::Player&, store::dict::Unit);

std::string readable(double figure);  // rounded, as text: 652, 1.8, 0.25

}
