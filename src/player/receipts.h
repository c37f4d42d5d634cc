// Keeps the receipts of purchases with real money, so that each purchase is credited only once, even after a
// backup was loaded.
#pragma once
#include <nlohmann/json.hpp>
#include <string_view>

// The setting "orders" contains two lists of purchases: the credited ones, and the owed ones, which are paid but
// missing in a loaded backup. A purchase is {"receipt", "key", "goods"}, or only the receipt. The setting also
// contains the orders that aren't settled yet (orders.h).
namespace player::receipts {

using nlohmann::json;

bool isCredited(const json& orders, std::string_view receipt);
void addCredited(json& orders, const json& purchase);
json credited(const json& orders);
json owed(const json& orders);

json ordersIn(const json& backup);
// Returns the new value of the setting "orders" after a backup has replaced the saved game. `own`: the setting
// before. `bought`: all known purchases of the player; those that the backup lacks become owed.
json merge(json own, const json& backup, const json& bought);

}
