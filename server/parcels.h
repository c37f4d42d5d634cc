// Reliable delivery of goods to a player, by resending them until they are acknowledged.
//
// An answer may get lost, or the client may crash before it has stored the goods. So each parcel has a
// number, and the server resends the parcel, unchanged, until a later request of the client acknowledges that
// number. The client credits the goods of each number only once. So each parcel counts exactly once.
#pragma once
#include <optional>

#include "server/actions.h"

namespace server {

constexpr std::string_view DELIVERY = "delivery", GIFT = "gift", DAILY_REWARD = "daily reward",
                           DAILY_BONUS = "daily bonus", TOP_BONUS = "top bonus", QUEST = "quest",
                           PRESENT = "present", SENT = "sent present", PREMIUM = "premium", POLL = "poll";

// `kind` and `about` say what the parcel was given for, such as "quest" and the quest's id. Returns `content`
// with the parcel's number.
json sendParcel(ServerDatabase&, std::int64_t player, std::string_view kind, std::int64_t about,
                json content);
// The oldest parcel that hasn't been acknowledged. A parcel for one device is sent to that device only.
std::optional<json> pendingParcel(ServerDatabase&, std::int64_t player, std::string_view kind,
                                  std::int64_t about = 0, std::string_view device = {});
void acknowledgeParcels(ServerDatabase&, const Request&);  // deletes the parcels that the request lists

}
