// Receipts of purchases with real money, so that each is credited once, even after a backup was loaded.
#pragma once
#include <nlohmann/json.hpp>
#include <string_view>

// The setting "orders" contains lists of purchases: {"receipt", "key", "goods"}, the newest last. Some
// entries are only the receipt. Beside these lists, the setting contains the orders that aren't paid yet.
namespace player::receipts {

using nlohmann::json;

// True if the purchase was credited in this saved game, or in another one on this device.
bool isCredited(const json& orders, std::string_view receipt);
void credited(json& orders, const json& purchase);
json owed(const json& orders);  // paid purchases that are missing in the loaded backup

json creditedIn(const json& backup);
// The device's orders after a backup has replaced its saved game. `bought`: the player's purchases in all
// saved games.
json merge(json own, const json& backup, const json& bought);

}
