// Keeps the receipts of purchases with real money, so that each purchase is credited only once, even after a
// backup was loaded.
#pragma once
#include <nlohmann/json.hpp>
#include <string_view>

// The setting "orders" contains three lists of purchases. A purchase is {"receipt", "key", "goods"}, or only
// the receipt. The setting also contains the orders that aren't paid yet.
namespace player::receipts {

using nlohmann::json;

// True if the purchase was credited in this saved game, or in one that a backup has replaced on this device.
bool isCredited(const json& orders, std::string_view receipt);
void credited(json& orders, const json& purchase);
json owed(const json& orders);  // paid purchases that are missing in the loaded backup

json creditedIn(const json& backup);
// Returns the new value of the setting "orders" after a backup has replaced the saved game. `own`: the setting
// before. `bought`: all known purchases of the player; those that the backup lacks become owed.
json merge(json own, const json& backup, const json& bought);

}
