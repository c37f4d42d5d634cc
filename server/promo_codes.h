// Promo codes. A player who types one in gets its prize.
#pragma once
#include "api/goods.h"
#include "server/database.h"

namespace server {

// For the operator: makes a promo code that has no condition. `prize`: a type in store::dict::PromoPrizeType.
// Returns the code, or an error message.
api::Result<api::GenPromo> addPromo(ServerDatabase&, std::int64_t prize, std::int64_t amount,
                                    std::int64_t days);

}
