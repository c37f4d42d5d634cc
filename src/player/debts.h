// What the player has ordered but not paid yet: products of the app store, a clan, premium time. A debt is saved
// before the order is sent, because the game may end before the answer arrives.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string_view>

#include "player/player.h"
#include "player/player_module.h"

namespace player {

// Returns {} if there is none, or if its field "server" names another server than the game uses now.
nlohmann::json findDebt(const Player&, std::string_view name);
[[nodiscard]] bool saveDebt(Player&, std::string_view name, const nlohmann::json&);
bool clearDebt(Player&, std::string_view name);
// Takes the price of what the server has already given, or what the player has left of it. `extraSteps`: see
// Wallet::settle().
[[nodiscard]] bool payDebt(Player&, std::string_view name, const Price&,
                           const std::function<bool()>& extraSteps = {});

}
