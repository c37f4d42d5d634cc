// What the player has ordered and not received yet: products of the app store, a clan, premium time. An order is
// saved before it is sent, because the game may end before the answer arrives.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

#include "player/player.h"
#include "player/player_module.h"

namespace player {

// Returns {} if there is none, or if its field "server" names another server than the game uses now.
nlohmann::json findOrder(const Player&, std::string_view name);
[[nodiscard]] bool saveOrder(Player&, std::string_view name, const nlohmann::json&);
bool clearOrder(Player&, std::string_view name);

// An order in the app store.
struct PurchaseOrder {
  std::string placement;  // where the product was offered, for statistics
  std::string goods;      // see core::Purchase
};
// A product has several open orders if the player orders it again before the store has reported the first purchase.
// The store doesn't tell which order it reports. The newest one is the best guess, because the player may have given
// up the others by closing the game.
[[nodiscard]] bool addPurchaseOrder(Player&, std::string_view key, const PurchaseOrder&);
PurchaseOrder takeNewestOrder(Player&, std::string_view key);  // its texts are empty if there is no order

// Takes the price of what the server has already given, or what the player has left of it. `extraSteps`: see
// Wallet::settle().
[[nodiscard]] bool payOrder(Player&, std::string_view name, const Price&,
                            const std::function<bool()>& extraSteps = {});

}
