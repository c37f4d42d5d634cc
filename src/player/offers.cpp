#include "player/offers.h"

#include <algorithm>
#include <cstdlib>

#include "core/constants.h"
#include "core/edition.h"
#include "core/tuning.h"
#include "player/generals.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/records.h"
#include "store/dictionary.h"

namespace player {

namespace {
// In the last hours before a rented general leaves, the player is offered a golden general as successor.
constexpr Time SUCCESSOR_OFFER_TIME = 6 * core::HOUR;

// The choice depends only on the offer's end, so that it stays the same until then.
template <class Choices>
const auto& chooseFor(const Offer& offer, const Choices& choices) {
  return choices[std::size_t(offer.time_end) % choices.size()];
}
}

Offers::Offers(Player& player, store::Store& store)
    : PlayerModule(player), special_offers(store), promo(store) {
  // The base doesn't repeat the special offer in this setting, if it was shown less than an hour ago.
  const Time since = now() - settings.modifiedAt("special_offer_showed");
  if (since < 0 || since >= core::HOUR) setSetting("special_offer_showed", 0);
}

int Offers::addNextSpecialOffer() {
  const Time time = now();
  const std::int64_t won = getSetting("current_mission") - 1;
  const auto later = [&](int offer) {
    const Time start = time + tuning.tanks_special_offer_delay;
    return special_offers.add(
        {.offer_id = offer, .time_start = start, .time_end = start + tuning.tanks_special_offer_time});
  };
  for (const dict::SpecialOffer& offer : dict.special_offer) {
    const auto start = core::parseDate(offer.date_start, player.zone),
               end = core::parseDate(offer.date_end, player.zone);
    if (start && end && *start <= time && time <= *end)
      return special_offers.add({.offer_id = offer.id, .time_start = *start, .time_end = *end});
  }

  int last = 0;
  for (const SpecialOffer& row : special_offers)
    if (const int sort = dict.special_offer[row.offer_id].sort; sort > 0) last = sort;
  const dict::SpecialOffer* next = nullptr;
  for (const dict::SpecialOffer& offer : dict.special_offer)
    if (offer.sort > last && offer.mission <= won && (!next || offer.sort < next->sort)) next = &offer;
  if (next) return later(next->id);

  // No later offer is open to the player, so the series starts again with offer 1, but only if the player has
  // won enough missions for a randomly drawn offer. Otherwise, this call adds no offer.
  if (!dict.special_offer.size()) return 0;
  return dict.special_offer[player.random.whole(1, dict.special_offer.size())].mission <= won ? later(1) : 0;
}

std::vector<const dict::Product*> Offers::getProducts(std::string_view tag) const {
  std::vector<const dict::Product*> found;
  for (const dict::Product& product : dict.products)
    if (product.tag == tag) found.push_back(&product);
  return found;
}

const dict::Product* Offers::getProduct(std::string_view name) const {
  for (const dict::Product& product : dict.products)
    if (product.name == name) return &product;
  return nullptr;
}

Price priceOf(const dict::Product& product) {
  return {int(product.price_1), product.type == dict::Product::forMedals ? Currency::badges : Currency::gold};
}

GoodsList Offers::goodsOf(const dict::Product& product) const {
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

  const auto addAll = [&](Goods::Kind kind, const std::vector<int>& ids, const std::vector<int>& numbers) {
    for (std::size_t i = 0; i < std::min(ids.size(), numbers.size()); ++i)
      if (numbers[i] > 0)
        goods.push_back(kind == Goods::general ? store::generalFor(numbers[i], ids[i])
                                               : Goods{kind, numbers[i], ids[i]});
  };
  addAll(Goods::unit, product.units_id, product.units_num);
  addAll(Goods::gadget, product.gadgets_id, product.gadgets_num);
  addAll(Goods::general, product.generals_id, product.generals_num);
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

bool Offers::isOfOneCountry(const dict::Product& product) const {
  const auto country = [this](int unit) { return dict.units[unit].country; };
  return std::ranges::all_of(product.units_id,
                             [&](int unit) { return country(unit) == country(product.units_id.front()); });
}

std::string Offers::purchaseKey(const dict::Product& product) const {
  const bool isCheaper = product.tag == "units_shop" && player.isPremium() && !product.purchase_id.empty();
  return isCheaper ? product.purchase_id + CHEAPER_ENDING : product.purchase_id;
}

std::size_t Offers::purchaseTier() const {
  const std::int64_t bought = getSetting("pches");
  return bought == 0 ? 0 : bought <= 3 ? 1 : 2;
}

std::optional<Offer> Offers::getCurrentSpecialOffer() const {
  if (special_offers.empty()) return {};
  const SpecialOffer& row = special_offers.newest();
  const dict::SpecialOffer* dictRow = dict.special_offer.find(row.offer_id);
  if (!dictRow) return {};

  // Most offers contain more if the player has made more purchases with real money.
  const std::int64_t bought = getSetting("pches");
  const std::size_t tier = purchaseTier();
  const std::string number = std::to_string(tier + 1);
  constexpr std::string_view TANKS[] = {"tanksandmedals20", "tanksandmedals50", "tanksandmedals200"};
  const dict::Product* product = nullptr;
  if (dictRow->product_id)
    product = dict.products.find(dictRow->product_id);
  else if (dictRow->type <= Offer::newYear || dictRow->type == Offer::event)
    product = getProduct(TANKS[tier]);
  else if (dictRow->type == Offer::subscription)
    product = getProduct(bought == 0   ? "subscr7d_tanks"
                         : bought <= 4 ? "subscr30d_tanks"
                                       : "subscr60d_tanks");
  else if (dictRow->type == Offer::horns)
    product = getProduct("horns_and_medals_" + number);
  else if (dictRow->type == Offer::resources)
    product = getProduct("ress_and_building_" + number);
  else if (dictRow->type == Offer::factory)
    product = getProduct("usafactory_and_extension_1");
  else if (dictRow->type == Offer::missions)
    product = getProduct("missions_pack_1");
  if (!product) return {};

  Offer offer{.type = dictRow->type,
              .time_start = row.time_start,
              .time_end = row.time_end,
              .used = row.used,
              .product = *product,
              .dictRow = dictRow};
  const auto replace = [](std::vector<int>& ids, std::vector<int>& numbers, int id, int count) {
    if (id <= 0 || count <= 0) return false;
    ids = {id};
    numbers = {count};
    return true;
  };
  dict::Product& sold = offer.product;
  if (offer.type == Offer::missions) offer.missionCount = std::atoi(sold.extra.c_str());
  replace(sold.units_id, sold.units_num, dictRow->unit_id, dictRow->unit_number);
  replace(sold.gadgets_id, sold.gadgets_num, dictRow->gadget_id, dictRow->gadget_number);
  if (!replace(sold.buildings_id, sold.buildings_num, dictRow->building_id, dictRow->building_number))
    replace(sold.generals_id, sold.generals_num, dictRow->general_id, dictRow->ganeral_dates_num);
  return offer;
}

// The mission pack isn't offered to players who have it or can take it as a quest's prize.
bool Offers::isForSale(const Offer& offer) const {
  const auto isWon = [this](const dict::BigQuest& quest) {
    return quest.prize_type == dict::BigQuest::missionPack && player.quests.canTakeBigQuestPrize(quest);
  };
  if (offer.type == Offer::premiumEnds) return getSetting("premium_end") - now() <= core::DAY;
  return offer.type != Offer::missions ||
         (player.records.isPackOffered(MOSCOW_PACK) && !player.records.ownsPack(MOSCOW_PACK) &&
          std::ranges::none_of(dict.big_quests, isWon));
}

std::optional<Offer> Offers::chooseOffer() {
  const Time time = now();
  std::optional<Offer> regular = getCurrentSpecialOffer();
  if (!regular || regular->time_end <= time) {
    addNextSpecialOffer();
    regular.reset();
  } else if (regular->time_start > time || !isForSale(*regular)) {
    regular.reset();
  }

  if (const Time left = getSetting("premium_end") - time; left > 0 && left <= core::DAY) {
    const bool isLoyal = getSetting("pches") > 5;
    return startOffer(Offer::premiumEnds, 12 * core::HOUR,
                      getProduct(isLoyal ? "subscription360d_real" : "subscription30d_real"));
  }
  for (const GeneralRental& rental : player.generals.generals_enabled) {
    const dict::General* leaving = dict.generals.find(rental.general_id);
    const Time left = rental.time_end - time;
    if (!leaving || leaving->isvisible || left <= 0 || left > SUCCESSOR_OFFER_TIME) continue;
    if (const auto successors = successorsOf(*leaving); !successors.empty())
      return offerSuccessor(*leaving, successors);
  }
  if (getSetting("online_loses_in_row") >= 2 && !tuning.ready_army.empty()) return offerReadyArmy();

  if (regular) setSetting("last_special_offer", regular->type);
  return regular;
}

std::optional<Offer> Offers::startOffer(int type, Time duration, const dict::Product* product) {
  const Time time = now();
  const bool isNew = getSetting("last_special_offer") != type;
  const Time end = isNew ? time + duration : getSetting("last_special_offer_time_end");
  if (end <= time || !product) return {};
  const bool isMade = transaction([&] {
    return setSetting("last_special_offer", type) && setSetting("last_special_offer_time_end", end);
  });
  if (!isMade) return {};
  return Offer{.type = type, .time_start = time, .time_end = end, .product = *product};
}

std::vector<const dict::General*> Offers::successorsOf(const dict::General& leaving) const {
  std::vector<const dict::General*> successors;
  for (const dict::General& general : dict.generals)
    if (general.specialization == leaving.specialization && general.type == dict::General::golden)
      successors.push_back(&general);
  return successors;
}

std::optional<Offer> Offers::offerSuccessor(const dict::General& leaving,
                                            const std::vector<const dict::General*>& successors) {
  std::optional<Offer> offer =
      startOffer(Offer::generalLeaves, SUCCESSOR_OFFER_TIME, getProduct("prem_general"));
  if (!offer) return {};
  offer->leavingGeneral = &leaving;
  offer->successor = chooseFor(*offer, successors);
  offer->product.generals_id = {offer->successor->id};
  return offer;
}

std::optional<Offer> Offers::offerReadyArmy() {
  std::optional<Offer> offer = startOffer(Offer::battlesLost, core::HOUR, getProduct("ready_army"));
  if (!offer) return {};
  offer->army = chooseFor(*offer, tuning.ready_army);
  offer->product.units_id.clear();
  offer->product.units_num.clear();
  for (const core::UnitCount& group : offer->army) {
    offer->product.units_id.push_back(group.id);
    offer->product.units_num.push_back(group.num);
  }
  return offer;
}

bool Offers::fulfilPromoCode() {
  for (const Promo& code : promo)
    if (code.status == Promo::active &&
        dict.promo_targets[code.target_dict_id].type == dict::PromoTarget::purchase)
      return promo.update(code.id, [](Promo& row) { row.progress = 100; });
  return true;
}

Offers::DailyBonus Offers::getDailyBonusStatus() const {
  using core::DAY;
  const Time elapsed = now() - getSetting("daily_bonus_last");
  const std::int64_t days = std::int64_t(tuning.daily_bonus.size());
  return {int(std::max<std::int64_t>(getSetting("daily_bonus_count"), 0) % days) + 1, elapsed > DAY,
          DAY - elapsed};
}

}
