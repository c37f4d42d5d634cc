#include "player/orders.h"

#include <nlohmann/json.hpp>

#include "player/device_data.h"
#include "player/wallet.h"

namespace player {

using nlohmann::json;

constexpr const char* OLDER = "older";  // name of an order's field: the order before it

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

// The newest order has the place where earlier versions of the game keep the only one.
bool addPurchaseOrder(Player& player, std::string_view key, const PurchaseOrder& order) {
  json newest{{"placement", order.placement}, {"goods", order.goods}};
  if (const json older = findOrder(player, key); !older.empty()) newest[OLDER] = older;
  return saveOrder(player, key, newest);
}

PurchaseOrder takeNewestOrder(Player& player, std::string_view key) {
  const json newest = findOrder(player, key);
  if (newest.contains(OLDER))
    std::ignore = saveOrder(player, key, newest[OLDER]);
  else
    clearOrder(player, key);
  return {newest.value("placement", std::string()), newest.value("goods", std::string())};
}

bool payOrder(Player& player, std::string_view name, const Price& price,
              const std::function<bool()>& extraSteps) {
  return player.wallet.charge(player.wallet.payablePart(price), [&] {
    return clearOrder(player, name) && player.requestBackup() && (!extraSteps || extraSteps());
  });
}

}
