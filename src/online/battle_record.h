// Reads the server's record of an online battle. Both devices get the same record, so it is converted to this
// player's point of view.
#pragma once
#include <optional>

#include "api/battles.h"
#include "online/open_duel.h"
#include "online/versus.h"

namespace online {

struct Sides {
  const api::GetBattleData::Side &own, &opponent;
};
// Adds to `duel` what the record contains, and returns the record's two sides. Returns nullopt and changes
// nothing if the record is invalid, or the player isn't in it.
std::optional<Sides> readRecord(const api::GetBattleData::Answer&, const player::Player&, OpenDuel& duel);
Combatant combatant(const api::GetBattleData::Side&, const player::Player&);  // for the versus screen

}
