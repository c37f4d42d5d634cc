// Presents from player to player, and promo codes.
#pragma once
#include <string>

#include "server/database.h"

namespace server {

// A promo code. `target`: the condition for the prize. `prize`: the kind of prize. Both are ids in the
// dictionary (promo_targets, promo_prize_type). `number`: the amount of the prize. `time`: seconds from the
// code's creation until it expires; 0: the client decides when it expires.
struct PromoCode {
  std::int64_t target = 0, prize = 0, number = 0, time = 0;
};
std::string addPromo(ServerDatabase&, std::string_view prefix, const PromoCode&);

}
