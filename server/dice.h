// Dice for what the server computes anew each time instead of storing it.
#pragma once
#include "engine/random.h"

namespace server {

// The same seed always gives the same numbers. Servers have always left out the first one. With it, an update would
// give the bots other skills, and the players other quests in the middle of the day.
inline engine::Random diceFor(std::int64_t seed) {
  engine::Random dice{std::uint64_t(seed)};
  dice.next();
  return dice;
}

}
