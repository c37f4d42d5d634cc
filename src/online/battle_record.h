#pragma once
#include <optional>

#include "api/battles.h"
#include "online/open_duel.h"
#include "online/versus.h"

namespace online {

// The server's record of a battle, which both devices fetch, as one of them needs it.

// What the battle is entered with, as far as the record knows it. Nothing: it isn't sound, or not this
// player's.
std::optional<OpenDuel> readRecord(const api::GetBattleData::Answer&, const player::Player&);
Combatant combatant(const api::GetBattleData::Side&);  // for the versus screen

}
