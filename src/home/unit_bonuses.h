// How the current general changes the figures of a unit, such as its hit points.
#pragma once
#include <map>
#include <string>

#include "player/player.h"
#include "store/dict_units.h"

namespace home {

using Figure = double (*)(const store::dict::Unit&);
namespace figure {
double damage(const store::dict::Unit&), gunDamage(const store::dict::Unit&), hp(const store::dict::Unit&),
    speed(const store::dict::Unit&), delay(const store::dict::Unit&), gunDelay(const store::dict::Unit&),
    distance(const store::dict::Unit&), gunDistance(const store::dict::Unit&),
    vision(const store::dict::Unit&);
}
// What the general adds to each figure: an amount, not a percentage.
std::map<Figure, double> unitBonuses(const player::Player&, const store::dict::Unit&);

std::string readable(double figure);  // rounded, as text: 652, 1.8, 0.25

}
