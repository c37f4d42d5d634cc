// Goods on their way to a player. An answer may be lost, and a game may die before it has stored what came.
// So each parcel has a number and is handed over again, always the same, until a request of the game names
// it. The game credits each number once.
#pragma once
#include <optional>

#include "server/actions.h"

namespace server {

constexpr std::string_view DELIVERY = "delivery", GIFT = "gift", DAILY_REWARD = "daily reward",
                           DAILY_BONUS = "daily bonus", TOP_BONUS = "top bonus", QUEST = "quest",
                           PRESENT = "present", SENT = "sent present", PREMIUM = "premium", POLL = "poll";

// `kind` and `about` tell what it was given for: "gift", "quest" and its number. The answer is the content
// with its number.
json sendParcel(ServerDatabase&, std::int64_t player, std::string_view kind, std::int64_t about,
                json content);
// What was handed over and hasn't arrived yet. One that names a device is for that one alone.
std::optional<json> pendingParcel(ServerDatabase&, std::int64_t player, std::string_view kind,
                                  std::int64_t about = 0, std::string_view device = {});
void acknowledgeParcels(ServerDatabase&, const Request&);  // those that it names

}
