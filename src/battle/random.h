// The random numbers of a battle. They are seeded by the setup, so the same orders give the same battle.
// Salvos that both devices must see alike use their own Random, with the seed that is sent with the shot.
#pragma once
#include "engine/random.h"

namespace battle {

using engine::Random;

}
