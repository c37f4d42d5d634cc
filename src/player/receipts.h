// Keeps the receipts of purchases with real money, so that each purchase is credited only once, even after a
// backup was loaded.
#pragma once
#include <nlohmann/json.hpp>
#include <string_view>
#include <vector>

#include "core/app_store_products.h"

// The setting "orders" contains two lists of purchases: the credited ones, and the owed ones, which are paid but
// missing in a loaded backup. The setting also contains the orders that aren't settled yet (orders.h).
namespace player::receipts {

using core::Purchase, nlohmann::json;
using Purchases = std::vector<Purchase>;

bool isCredited(const json& orders, std::string_view receipt);
void addCredited(json& orders, const Purchase&);
Purchases credited(const json& orders);
Purchases owed(const json& orders);

json ordersIn(const json& backup);
// Returns the new value of the setting "orders" after a backup has replaced the saved game. `own`: the setting
// before. `bought`: all known purchases of the player; those that the backup lacks become owed.
json merge(json own, const json& backup, const Purchases& bought);

}
