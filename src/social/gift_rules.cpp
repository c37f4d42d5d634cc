#include "social/gift_rules.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "api/text.h"
#include "core/tuning.h"
#include "player/wallet.h"

namespace social {

using nlohmann::json, store::Goods;

store::GoodsList goodsOf(const player::Player& player, const Gift& gift) {
  const auto& [gadgets, units, general] = player.tuning.gifts;
  return {{Goods::gadget, gadgets.num, gift.gadget},
          {Goods::unit, units.num, gift.unit},
          store::generalFor(general.num, gift.general),
          {Goods::reward, 1, player.tuning.gift_reward.id}};
}

bool creditGift(player::Player& player, const Gift& gift) {
  store::GoodsList goods = goodsOf(player, gift);
  std::erase_if(goods, [&](const Goods& part) { return !player.wallet.isValid(part); });
  return player.wallet.credit(goods);
}

json writeGift(const player::Player& player, const Gift& gift) {
  const auto& [gadgets, units, general] = player.tuning.gifts;
  const auto& reward = player.tuning.gift_reward;
  return {{{"kind", "dictGadgetID"}, {"id", gift.gadget}, {"num", gadgets.num}},
          {{"kind", "dictUnitID"}, {"id", gift.unit}, {"num", units.num}},
          {{"kind", "dictGeneralID"}, {"id", gift.general}, {"num", general.num}},
          {{"kind", "dictRewardID"}, {"id", reward.id}, {"number", reward.num}}};
}

static std::optional<Gift> readGift(const json& parts) {
  if (!parts.is_array() || parts.size() < std::size(CHOICES)) return {};
  Gift gift;
  for (std::size_t i = 0; i < std::size(CHOICES); ++i) {
    const auto id =
        parts[i].is_object() && parts[i].contains("id") ? api::wholeNumber(parts[i]["id"]) : std::nullopt;
    if (!id || *id <= 0) return {};
    gift.*CHOICES[i] = int(std::min<std::int64_t>(*id, 1'000'000));
  }
  return gift;
}

std::optional<Gift> unsentGift(const player::Player& player) {
  return readGift(player.settings.getJson("gift_purchased"));
}

bool keepBoughtGift(player::Player& player, const core::Purchase& purchase) {
  if (unsentGift(player)) return false;  // the app store reports this purchase again later
  const auto& [gadgets, units, generals] = player.tuning.gifts;
  const Gift first{gadgets.ids.front(), units.ids.front(), generals.ids.front()};  // if the choice is lost
  const auto chosen = readGift(json::parse(purchase.goods, nullptr, false));
  return player.settings.setJson("gift_purchased", writeGift(player, chosen.value_or(first)));
}

bool forgetSentGift(player::Player& player) {
  return player.transaction(
      [&] { return player.setSetting("gift_purchased", "[]") && player.requestBackup(); });
}

}
