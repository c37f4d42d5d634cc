// Presents from player to player, and promo codes.
#pragma once
#include <string>

#include "server/database.h"

namespace server {

// A promo code. `target`: the condition for its use. `prize`: what it gives. Both are ids in the dictionary.
// `number`: the amount of the prize. `time`: seconds for which the code is valid.
struct PromoCode {
  std::int64_t target = 0, prize = 0, number = 0, time = 0;
};
std::string addPromo(ServerDatabase&, std::string_view prefix, const PromoCode&);

}
