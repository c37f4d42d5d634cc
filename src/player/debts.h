// What the player has ordered but not paid yet: products of the app store, a clan, premium time. A debt is saved
// before the order is sent, because the game may end before the answer arrives.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string_view>

#include "player/player.h"

namespace player {

nlohmann::json findDebt(const Player&, std::string_view name);  // {}: there is none
[[nodiscard]] bool saveDebt(Player&, std::string_view name, const nlohmann::json&);
bool clearDebt(Player&, std::string_view name);

}
