// The random numbers of a battle. With the same BattleSetup::seed and the same orders at the same steps, a
// battle always goes the same way. Each salvo has a Random of its own. In an online battle, the salvo's seed is
// sent to the other device, so that both players see the same salvo.
#pragma once
#include "engine/random.h"

namespace battle {

using engine::Random;

// For a salvo or a call of planes. Below 2^53, because reports carry it as a JSON number.
inline std::uint64_t newSeed(Random& random) { return random.next() >> 12; }

}
