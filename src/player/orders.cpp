#include "player/orders.h"

#include <nlohmann/json.hpp>

#include "player/device_data.h"
#include "player/wallet.h"

namespace player {

using nlohmann::json;

json findOrder(const Player& player, std::string_view name) {
  const json orders = player.settings.getJson("orders");
  const auto order = orders.find(name);  // end() if `orders` isn't an object
  const std::string& server = player.deviceData.server;
  const bool isHere = order != orders.end() && order->is_object() && order->value("server", server) == server;
  return isHere ? *order : json::object();
}

bool saveOrder(Player& player, std::string_view name, const json& order) {
  json orders = player.settings.getJson("orders");
  if (!orders.is_object()) orders = json::object();
  orders[name] = order;
  return player.settings.setJson("orders", orders);
}

bool clearOrder(Player& player, std::string_view name) {
  json orders = player.settings.getJson("orders");
  return !orders.is_object() || !orders.erase(name) || player.settings.setJson("orders", orders);
}

bool payOrder(Player& player, std::string_view name, const Price& price,
              const std::function<bool()>& extraSteps) {
  return player.wallet.charge(player.wallet.payablePart(price), [&] {
    return clearOrder(player, name) && player.requestBackup() && (!extraSteps || extraSteps());
  });
}

}
