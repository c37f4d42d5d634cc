// The random numbers of a battle. They are seeded by the setup, so the same orders give the same battle.
// Salvos use a Random of their own. Its seed is sent with the shot, so that both devices see the same salvo.
#pragma once
#include "engine/random.h"

namespace battle {

using engine::Random;

}
