// What the player has ordered and not received yet: products of the app store, a clan, premium time. An order is
// saved before it is sent, because the game may end before the answer arrives.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string_view>

#include "player/player.h"
#include "player/player_module.h"

namespace player {

// Returns {} if there is none, or if its field "server" names another server than the game uses now.
nlohmann::json findOrder(const Player&, std::string_view name);
[[nodiscard]] bool saveOrder(Player&, std::string_view name, const nlohmann::json&);
bool clearOrder(Player&, std::string_view name);
// Takes the price of what the server has already given, or what the player has left of it. `extraSteps`: see
// Wallet::settle().
[[nodiscard]] bool payOrder(Player&, std::string_view name, const Price&,
                            const std::function<bool()>& extraSteps = {});

}
