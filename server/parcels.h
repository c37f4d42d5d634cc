// Reliable delivery of goods to a player. The server resends them until the client acknowledges them.
//
// An answer may get lost, or the client may crash before it has stored the goods. So each answer with
// goods is a parcel with a number. If the client asks for the goods again before it has acknowledged the number,
// the server resends the same parcel. The client credits the goods of each number only once.
#pragma once
#include <optional>

#include "server/actions.h"

namespace server {

constexpr std::string_view DELIVERY = "delivery", GIFT = "gift", DAILY_REWARD = "daily reward",
                           DAILY_BONUS = "daily bonus", TOP_BONUS = "top bonus", QUEST = "quest",
                           PRESENT = "present", SENT = "sent present", PREMIUM = "premium", POLL = "poll";

// Stores a new parcel. Returns `content` with the parcel's number, for the answer to the client. `kind` and
// `about` say what the parcel was given for, such as "quest" and the quest's id.
json storeParcel(ServerDatabase&, std::int64_t player, std::string_view kind, std::int64_t about,
                 json content);
// The oldest parcel that hasn't been acknowledged.
std::optional<json> pendingParcel(ServerDatabase&, std::int64_t player, std::string_view kind,
                                  std::int64_t about = 0);
void acknowledgeParcels(ServerDatabase&, const Request&);  // deletes the parcels that the request lists

}
