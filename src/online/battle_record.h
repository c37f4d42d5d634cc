// Reads the server's record of an online battle, which both devices fetch, from this player's point of view.
#pragma once
#include <optional>

#include "api/battles.h"
#include "online/open_duel.h"
#include "online/versus.h"

namespace online {

// Fills OpenDuel with what the record contains. Nothing: the record is invalid, or isn't this player's.
std::optional<OpenDuel> readRecord(const api::GetBattleData::Answer&, const player::Player&);
Combatant combatant(const api::GetBattleData::Side&);  // for the versus screen

}
