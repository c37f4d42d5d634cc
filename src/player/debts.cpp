#include "player/debts.h"

#include <nlohmann/json.hpp>

#include "player/device_data.h"
#include "player/wallet.h"

namespace player {

using nlohmann::json;

json findDebt(const Player& player, std::string_view name) {
  const json orders = player.settings.getJson("orders");
  const auto debt = orders.find(name);  // end() if `orders` isn't an object
  const std::string& server = player.deviceData.server;
  const bool isHere = debt != orders.end() && debt->is_object() && debt->value("server", server) == server;
  return isHere ? *debt : json::object();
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

bool payDebt(Player& player, std::string_view name, const Price& price,
             const std::function<bool()>& extraSteps) {
  return player.wallet.charge(player.wallet.payablePart(price), [&] {
    return clearDebt(player, name) && player.requestBackup() && (!extraSteps || extraSteps());
  });
}

}
