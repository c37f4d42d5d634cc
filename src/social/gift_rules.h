// What is in a gift from one player to another, and what happens to it until it is sent.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <optional>

#include "api/goods.h"
#include "core/app_store_products.h"
#include "player/player.h"
#include "store/goods.h"

namespace social {

using Gift = api::PresentGoods;  // what the sender has chosen
// In the order of Tuning::gifts and of saved gifts.
constexpr int Gift::* CHOICES[] = {&Gift::gadget, &Gift::unit, &Gift::general};

// Gadgets of one kind, units of one kind, a general for a few days, and a decoration.
store::GoodsList goodsOf(const player::Player&, const Gift&);
// Leaves out what this version of the game doesn't know.
[[nodiscard]] bool creditGift(player::Player&, const Gift&);

// The form in which a gift is saved until it is sent. Only the ids are read, but earlier versions saved the rest, too.
nlohmann::json writeGift(const player::Player&, const Gift&);
std::optional<Gift> unsentGift(const player::Player&);
[[nodiscard]] bool keepBoughtGift(player::Player&, const core::Purchase&);
[[nodiscard]] bool forgetSentGift(player::Player&);

}
