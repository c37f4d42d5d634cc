#include "player/debts.h"

#include <nlohmann/json.hpp>

namespace player {

using nlohmann::json;

json findDebt(const Player& player, std::string_view name) {
  const json orders = player.settings.getJson("orders");
  const auto debt = orders.find(name);  // end() if `orders` isn't an object
  return debt == orders.end() ? json::object() : *debt;
}

bool saveDebt(Player& player, std::string_view name, const json& debt) {
  json orders = player.settings.getJson("orders");
  if (!orders.is_object()) orders = json::object();
  orders[name] = debt;
  return player.settings.setJson("orders", orders);
}

bool clearDebt(Player& player, std::string_view name) {
  json orders = player.settings.getJson("orders");
  return !orders.is_object() || !orders.erase(name) || player.settings.setJson("orders", orders);
}

}
