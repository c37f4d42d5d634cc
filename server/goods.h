// Goods for players: gifts and deliveries of the operator, daily rewards, and premium time.
#pragma once
#include "server/actions.h"

namespace server {

// For the operator: stores parts of a building as a gift, until the player's client fetches them. Returns an
// error message, or an empty text.
std::string addGift(ServerDatabase&, std::int64_t player, std::int64_t building, std::int64_t parts,
                    std::string_view text);
// For the operator: stores a delivery of other goods. Returns an error message, or an empty text. Keys of
// `goods`: badges, balance, steel, soldiers, horns, units, units_multiplier, gadgets, mission_packs, railway,
// general_id, general_hours.
std::string addDelivery(ServerDatabase&, std::int64_t player, const json& goods);
// Returns the oldest delivery that the client hasn't confirmed yet, signed with `key`. Returns an empty list
// if there is none, or if a new delivery has to wait (see hasNewerBackup() in backups.h).
json nextDelivery(ServerDatabase&, const Request&, std::string_view key);

// Some players change the date of their device, on which the game runs this server. Bonuses that they got while
// the date was ahead count as received now. Otherwise the next ones would come after that date.
void correctBonusTimes(ServerDatabase&, std::int64_t player);

}
