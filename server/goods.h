// Goods for players: gifts and deliveries of the operator, daily rewards, and premium time.
#pragma once
#include "server/actions.h"

namespace server {

// For the operator: stores goods for a player until the client fetches them. Returns an error message, or an
// empty text.
std::string addGift(ServerDatabase&, std::int64_t player, std::int64_t building, std::int64_t parts,
                    std::string_view text);
// Keys of `parcel`: badges, balance, steel, soldiers, horns, units, units_multiplier, gadgets, mission_packs,
// railway, general_id, general_hours.
std::string addDelivery(ServerDatabase&, std::int64_t player, const json& parcel);
// The oldest delivery that the client hasn't stored yet, signed with `key`; an empty list: there is none.
json nextDelivery(ServerDatabase&, const Request&, std::string_view key);

}
