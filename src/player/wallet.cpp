#include "player/wallet.h"

#include <algorithm>
#include <cmath>

#include "core/constants.h"
#include "core/edition.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace player {

namespace {

constexpr NumberKey PURSES[] = {"balance", "steel", "soldiers", "badges", "horns", "gold"};
constexpr NumberKey purse(Currency currency) { return PURSES[int(currency)]; }

// Goods of the kind `unit` are refused if their number is greater.
constexpr int MOST_UNITS = 10'000;

bool isSound(const Goods& goods, const store::Dictionary& dict) {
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
  return false;
}

}

std::int64_t Wallet::amount(Currency currency) const { return getSetting(purse(currency)); }

std::int64_t Wallet::missing(const Price& price) const {
  return price.amount <= 0 ? 0 : std::max<std::int64_t>(price.amount - amount(price.currency), 0);
}

Price Wallet::payablePart(Price price) const {
  const std::int64_t left = std::max<std::int64_t>(amount(price.currency), 0);  // debts are negative
  return {int(std::min<std::int64_t>(price.amount, left)), price.currency};
}

bool Wallet::hasEndlessHorns() const {
  constexpr std::int64_t ENDLESS = 1'000'000;
  return amount(Currency::horns) >= ENDLESS;
}

bool Wallet::knows(const Goods& goods) const { return isSound(goods, dict); }

bool Wallet::settle(const Deal& deal, const std::function<bool()>& also) {
  if (!std::ranges::all_of(deal.goods, [&](const Goods& goods) { return isSound(goods, dict); }))
    return false;
  return transaction([&] {
    return pay(deal.price) &&
           std::ranges::all_of(deal.goods, [&](const Goods& goods) { return give(goods); }) &&
           (!also || also());
  });
}

bool Wallet::pay(const Price& price) {
  if (price.amount < 0 || missing(price) > 0) return false;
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
      return addSettingValue(PURSES[goods.kind], goods.number);
    case Goods::unit:
      return player.army.addUnits(goods.id, goods.number) != 0;
    case Goods::gadget:
      return player.generals.addGadgets(goods.id, goods.number);
    case Goods::general:
      return player.generals.activateGeneral(goods.id, goods.number);
    case Goods::reward:
      return player.generals.addReward(goods.id);
    case Goods::building:
      return player.homeBase.addToStock(goods.id, goods.number, 0);
    case Goods::buildingParts:
      return player.homeBase.addToStock(goods.id, 0, goods.number);
    case Goods::research: {
      const Research* known = player.army.researches.find(&Research::dict_research_id, goods.id);
      return player.army.researches.add(
          {.id = known ? known->id : 0, .dict_research_id = goods.id, .status = Research::done});
    }
    case Goods::missionPack:
      return setSetting(settings.number("mission_pack", goods.id), 1);
    case Goods::baseExtension:
      return addSettingValue("base_location_size", goods.number);
    case Goods::secondTrack:
      return setSetting("track_count", 2);
    case Goods::wheelTurns:
      return addSettingValue("prize_turns", goods.number);
  }
  return false;
}

GoodsList Wallet::goodsOf(const dict::Product& product) const {
  GoodsList goods;
  const auto add = [&](Goods::Kind kind, int number, int id = 0) {
    if (number > 0) goods.push_back({kind, number, id});
  };
  add(Goods::balance, product.coins);
  add(Goods::soldiers, product.soldiers);
  add(Goods::steel, product.steel);
  add(Goods::badges, product.badges);
  add(Goods::horns, product.horns);
  add(Goods::gold, product.gold);

  const auto addAll = [&](Goods::Kind kind, const std::vector<int>& ids, const std::vector<int>& numbers,
                          int times = 1) {
    for (std::size_t i = 0; i < std::min(ids.size(), numbers.size()); ++i)
      add(kind, numbers[i] * times, ids[i]);
  };
  addAll(Goods::unit, product.units_id, product.units_num);
  addAll(Goods::gadget, product.gadgets_id, product.gadgets_num);
  addAll(Goods::general, product.generals_id, product.generals_num, 24);  // from days to hours
  constexpr std::string_view MISSIONS = "missions_pack_";
  if (product.name.starts_with(MISSIONS))
    add(Goods::missionPack, 1, std::atoi(product.name.c_str() + MISSIONS.size()));
  if (product.tag != "building_and_extension") {
    addAll(Goods::buildingParts, product.buildings_id, product.buildings_num);
    return goods;
  }
  // A product whose name begins with "usafactory" contains a factory for units of another country: Soviet
  // units in the American edition, American units in the others.
  const int factory = edition.party == core::AMERICANS ? core::LENT_SOVIET_FACTORY : core::ALLIED_FACTORY;
  add(Goods::building, 1, product.name.starts_with("usafactory") ? factory : edition.hqId);
  add(Goods::baseExtension, 2);
  return goods;
}

GoodsList Wallet::draw(const core::Prizes& prizes, const GoodsList& remote) {
  using Item = core::PrizeItem;
  GoodsList goods;
  const auto resource = [&](Item::Kind kind, int number) {
    static constexpr std::pair<Item::Kind, Goods::Kind> RESOURCES[] = {{Item::badge, Goods::badges},
                                                                       {Item::coin, Goods::balance},
                                                                       {Item::steel, Goods::steel},
                                                                       {Item::soldier, Goods::soldiers},
                                                                       {Item::horn, Goods::horns}};
    for (const auto& [item, good] : RESOURCES)
      if (item == kind) goods.push_back({good, number});
  };
  // Returns the item's id. If the item has none, returns the id of a random row of its type.
  const auto row = [&](const auto& table, const Item& item) {
    if (item.id) return item.id;
    std::vector<int> ids;
    for (const auto& candidate : table)
      if (candidate.type == item.type) ids.push_back(candidate.id);
    return ids.empty() ? 0 : player.random.pick(ids);
  };
  const auto add = [&](Goods::Kind kind, int number, int id) {
    if (id) goods.push_back({kind, number, id});
  };
  for (const Item& item : prizes) switch (item.kind) {
      case Item::gadget:
        add(Goods::gadget, item.num, row(dict.gadgets, item));
        break;
      case Item::general:
        add(Goods::general, item.num * tuning.generals_active_time, row(dict.generals, item));
        break;
      case Item::unit:
        add(Goods::unit, item.num, row(dict.units, item));
        break;
      case Item::rare_tank: {
        if (item.rare.empty()) break;
        const std::size_t level = std::size_t(player.random.pick(item.rare));
        if (level >= 1 && level <= tuning.rare_tanks.size())
          add(Goods::unit, item.num, player.random.pick(tuning.rare_tanks[level - 1]));
        break;
      }
      case Item::remote:
        goods.insert(goods.end(), remote.begin(), remote.end());
        break;
      case Item::random:
        if (!item.among.empty()) resource(player.random.pick(item.among), item.num);
        break;
      default:
        resource(item.kind, item.num);
    }
  return goods;
}

}
