#pragma once
#include "engine/random.h"

namespace battle {

// Seeded by the setup, so that the same orders give the same battle; salvos that two devices must see alike
// take a Random of their own, made from the seed that travels with the shot.
using engine::Random;

}
