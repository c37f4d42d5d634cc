// Reads the server's record of an online battle. Both devices get the same record, so it is converted to this
// player's point of view.
#pragma once
#include <optional>

#include "api/battles.h"
#include "online/open_duel.h"
#include "online/versus.h"

namespace online {

// Fills OpenDuel with what the record contains. Returns nullopt if the record is invalid, or the player isn't
// in it.
std::optional<OpenDuel> readRecord(const api::GetBattleData::Answer&, const player::Player&);
Combatant combatant(const api::GetBattleData::Side&);  // for the versus screen

}
