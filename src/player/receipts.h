#pragma once
#include <nlohmann/json.hpp>
#include <string_view>

// What was bought for real money. The setting "orders" holds it, beside what was ordered and isn't paid for yet: lists
// of {"receipt", "key", "goods"}, the newest last. Of purchases in former versions only the receipt is known.
namespace player::receipts {

using nlohmann::json;

bool isCredited(const json& orders,
                std::string_view receipt);  // in this game, or in another one on this device
void credited(json& orders, const json& purchase);
json owed(const json& orders);  // paid for, but the game that he has loaded is from before that

json creditedIn(const json& backup);
// The device's orders when a copy takes the place of its game. `bought`: what its player has paid for, in whichever
// copy it may be.
json merge(json own, const json& backup, const json& bought);

}
