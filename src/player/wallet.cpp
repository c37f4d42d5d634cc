/*
 * Reads and changes the player's money, and hands out goods. Money is kept as one numeric setting
 * per currency, while other goods go to the army, the generals, the home base or further settings.
 * settle() first checks all goods with isValid(), then pays, gives and runs the extra steps in one
 * transaction, where the first step that returns false cancels the deal.
 */
#include "player/wallet.h"

#include <algorithm>

#include "core/constants.h"
#include "core/edition.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace player {

namespace {

// The order must match both Currency and the money kinds of Goods, because purse() and give() use
// their numbers as indices.
constexpr NumberKey PURSES[] = {"balance", "steel", "soldiers", "badges", "horns", "gold"};
constexpr NumberKey purse(Currency currency) { return PURSES[int(currency)]; }

// Goods of the kind `unit` are refused if their number is greater.
constexpr int MOST_UNITS = 10'000;

}

std::int64_t Wallet::amount(Currency currency) const { return getSetting(purse(currency)); }

std::int64_t Wallet::missing(const Price& price) const {
  // With 30 left, a price of 50 lacks 20; with a debt of 10, it lacks 60. A price of 0 lacks
  // nothing even in debt, so free deals still work.
  return price.amount <= 0 ? 0 : std::max<std::int64_t>(price.amount - amount(price.currency), 0);
}

Price Wallet::payablePart(Price price) const {
  const std::int64_t left = std::max<std::int64_t>(amount(price.currency), 0);  // debts are negative
  // Of a price of 100, a player with 30 pays 30, and one in debt pays 0.
  return {int(std::min<std::int64_t>(price.amount, left)), price.currency};
}

bool Wallet::hasEndlessHorns() const {
  constexpr std::int64_t ENDLESS = 1'000'000;
  return amount(Currency::horns) >= ENDLESS;
}

bool Wallet::isValid(const Goods& goods) const {
  switch (goods.kind) {
    case Goods::balance:
    case Goods::steel:
    case Goods::soldiers:
    case Goods::badges:
    case Goods::horns:
    case Goods::gold:
      return true;  // any number: the server can also take money from the player, with a negative number
    case Goods::unit:
      return dict.units.find(goods.id) && goods.number > 0 && goods.number <= MOST_UNITS;
    case Goods::gadget:
      return dict.gadgets.find(goods.id) && goods.number > 0;
    case Goods::general:
      return dict.generals.find(goods.id) && goods.number > 0;
    case Goods::reward:
      // The number isn't checked, because give() doesn't use it for rewards; the same goes for
      // research and mission packs.
      return dict.rewards.find(goods.id);
    case Goods::building:
    case Goods::buildingParts:
      return dict.buildings.find(goods.id) && goods.number > 0;
    case Goods::research:
      return dict.research.find(goods.id);
    case Goods::missionPack:
      return goods.id >= 1 && goods.id <= 6;
    case Goods::baseExtension:
    case Goods::secondTrack:
    case Goods::wheelTurns:
      return goods.number > 0;
  }
  // Reached if `kind` holds a number that isn't in the enumeration; such goods are refused.
  return false;
}

bool Wallet::settle(const Deal& deal, const std::function<bool()>& extraSteps) {
  // Checked before the transaction starts, so unknown goods can't cost the player anything.
  if (!std::ranges::all_of(deal.goods, [&](const Goods& goods) { return isValid(goods); })) return false;
  return transaction([&] {
    // The order matters: `extraSteps` runs last and sees the data after payment and delivery. An
    // empty goods list counts as delivered, which lets charge() use the same path.
    return pay(deal.price) &&
           std::ranges::all_of(deal.goods, [&](const Goods& goods) { return give(goods); }) &&
           (!extraSteps || extraSteps());
  });
}

bool Wallet::pay(const Price& price) {
  // canPay() accepts a negative price, and subtracting it would add money, so it is refused here.
  if (price.amount < 0 || !canPay(price)) return false;
  return addSettingValue(purse(price.currency), -price.amount);
}

bool Wallet::give(const Goods& goods) {
  switch (goods.kind) {
    case Goods::balance:
    case Goods::steel:
    case Goods::soldiers:
    case Goods::badges:
    case Goods::horns:
    case Goods::gold:
      // Unlike pay(), this doesn't compare with what is left: a negative number can push the purse
      // below zero.
      return addSettingValue(PURSES[goods.kind], goods.number);
    case Goods::unit:
      return player.army.addUnits(goods.id, goods.number) != 0;
    case Goods::gadget:
      return player.generals.addGadgets(goods.id, goods.number);
    case Goods::general:
      return player.generals.rentGeneral(goods.id, goods.number);
    case Goods::reward:
      return player.generals.addReward(goods.id);
    case Goods::building:
      // The second argument counts whole buildings, the third one parts.
      return player.homeBase.addToStock(goods.id, goods.number, 0);
    case Goods::buildingParts:
      return player.homeBase.addToStock(goods.id, 0, goods.number);
    case Goods::research:
      return player.army.researches.add({.dict_research_id = goods.id, .status = Research::done}) != 0;
    case Goods::missionPack:
      // Records::ownsPack() looks for this 1; giving the pack again changes nothing.
      return setSetting(settings.numberedKey("mission_pack", goods.id), 1);
    case Goods::baseExtension:
      return addSettingValue("base_location_size", goods.number);
    case Goods::secondTrack:  // its offer promises twice the present cargo, steel and soldiers
      // With two tracks already, the deal succeeds without a change. Otherwise the second track
      // starts with the percentage of the first one.
      return getSetting("track_count") == 2 ||
             (setSetting("track2_percent", getSetting("track1_percent")) && setSetting("track_count", 2));
    case Goods::wheelTurns:
      return addSettingValue("prize_turns", goods.number);
  }
  return false;
}

}
