#include "shop/checkout.h"

#include <cctype>
#include <nlohmann/json.hpp>

#include "api/goods.h"
#include "api/server.h"
#include "api/text.h"
#include "base/open_base.h"
#include "core/constants.h"
#include "engine/files.h"
#include "home/deals.h"
#include "kit/message_box.h"
#include "kit/price_button.h"
#include "player/device_data.h"
#include "player/offers.h"
#include "player/orders.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace shop {

using player::Player, store::Goods, nlohmann::json;

namespace {

constexpr int UNLIMITED_HORNS = 1'000'000'000;
constexpr const char* PREMIUM_ORDER = "premium time";  // name of the order of premium time

using Lists = std::pair<const char*, std::vector<int> Product::*>;
constexpr Lists LISTS[] = {
    {"units_id", &Product::units_id},         {"units_num", &Product::units_num},
    {"gadgets_id", &Product::gadgets_id},     {"gadgets_num", &Product::gadgets_num},
    {"buildings_id", &Product::buildings_id}, {"buildings_num", &Product::buildings_num},
    {"generals_id", &Product::generals_id},   {"generals_num", &Product::generals_num}};

// What the player has ordered. It is saved with the order as a text, because the goods of some products change with
// each offer.
struct Ordered {
  Product product;    // `id` is 0 if it isn't known
  std::string extra;  // additional goods, see writeGoods()
  int factory = 0;    // an allied factory, see buyLevels()
};
void fields(api::Fields& f, Ordered& o) {
  const auto add = [&f](const char* name, auto& value, auto... limits) {
    if (!f.isWriting || value != std::remove_reference_t<decltype(value)>()) f.maybe(name, value, limits...);
  };
  add("id", o.product.id);
  add("extra", o.extra, 10'000);
  add("levels", o.factory);
  for (const auto& [name, list] : LISTS) add(name, o.product.*list);
}

Ordered readOrdered(const store::Dictionary& dict, const std::string& text) {
  Ordered ordered;
  if (!api::read(std::string_view(text), ordered).empty()) return {};
  const Product* row = dict.products.find(ordered.product.id);
  Product product = row ? *row : Product();
  for (const auto& [name, list] : LISTS) product.*list = std::move(ordered.product.*list);
  ordered.product = std::move(product);
  return ordered;
}

Product firstSoldBy(const store::Dictionary& dict, std::string_view key) {
  for (const Product& row : dict.products)
    if (key == row.purchase_id || key == row.purchase_id + player::Offers::CHEAPER_ENDING) return row;
  return {};
}

}

std::string writeGoods(const store::GoodsList& goods) {
  json list = json::array();
  for (const Goods& item : goods) list.push_back({int(item.kind), item.number, item.id});
  return list.dump();
}

store::GoodsList readGoods(const std::string& text) {
  store::GoodsList goods;
  const json list = json::parse(text, nullptr, false);
  if (!list.is_array()) return goods;
  for (const json& item : list) {
    const bool isSound = item.is_array() && item.size() == 3 &&
                         std::ranges::all_of(item, [](const json& part) { return part.is_number_integer(); });
    if (!isSound) return {};
    goods.push_back({Goods::Kind(item[0].get<int>()), item[1].get<int>(), item[2].get<int>()});
  }
  return goods;
}

std::string writeProduct(const Product& product, const store::GoodsList& extra) {
  return api::textOf(Ordered{product, extra.empty() ? "" : writeGoods(extra)});
}

bool addWarehouseRoom(player::Player& player, const store::GoodsList& goods) {
  return std::ranges::all_of(goods, [&](const Goods& item) {
    return item.kind != Goods::unit || player.addSettingValue("extra_space", item.number);
  });
}

bool credit(engine::App& app, player::Player& player, const Product& product, const store::GoodsList& extra) {
  store::GoodsList goods = player.offers.goodsOf(product);
  const auto building = std::ranges::find(goods, Goods::building, &Goods::kind);
  const int soldBuilding = building == goods.end() ? 0 : building->id;
  goods.insert(goods.end(), extra.begin(), extra.end());
  const bool isCredited = player.wallet.credit(goods, [&] {
    if (product.type == Product::forMoney && !addWarehouseRoom(player, goods)) return false;
    if (product.tag == "building_and_extension" && product.name.find("hq_") != std::string::npos &&
        !player.setSetting("purchased_hq", 1))
      return false;
    return product.tag == "subscription" || player.setSetting("show_tanks_offer", 1);
  });
  if (isCredited && soldBuilding)
    player.whenSaved([&app, soldBuilding] { app.bus.send(base::BuildingBought{soldBuilding}); });
  return isCredited;
}

Checkout::Checkout(engine::App& app, kit::Context& context, kit::Payments& payments)
    : Owner(app), context(context), player(context.player), payments(payments) {
  for (const core::AppStoreProduct& sold : core::appStoreProducts())
    payments.addProduct(
        sold, [this, &sold](const core::Purchase& purchase) { return creditPurchase(sold, purchase); });
  after(3000, [this] { orderOldPremium(); });
  listen<base::ArrivedHome>([this](const base::ArrivedHome&) {
    if (!player::findOrder(player, PREMIUM_ORDER).empty())
      this->context.server.updateMyData([self = engine::Ref<Checkout>(*this)](api::Outcome outcome) {
        if (self && outcome == api::Outcome::value) self->settleOrder();
      });
  });
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (!changed.is("premium_end") || !player.isPremium()) return;
    for (const auto& once : std::exchange(premiumListeners, {})) once();
  });
}

void Checkout::whenPremium(std::function<void()> once) {
  if (player.isPremium())
    once();
  else
    premiumListeners.push_back(std::move(once));
}

std::string Checkout::priceText(const Product& product) const {
  return product.type == Product::forMoney ? payments.priceText(player.offers.purchaseKey(product))
                                           : core::formatNumber(std::int64_t(product.price_1));
}

// --- for real money

bool Checkout::creditPurchase(const core::AppStoreProduct& sold, const core::Purchase& purchase) {
  if (sold.premiumDays > 0) orderPremium(sold.premiumDays, purchase.receipt);
  auto [product, extra, factory] = readOrdered(player.dict, purchase.goods);
  if (factory && home::openLevels(player, factory)) return true;
  if (!product.id && !sold.isLasting) {  // the order is lost: the key decides what is given
    product = firstSoldBy(player.dict, sold.key);
    // The purchase stays open, because another version of the game may know the key.
    if (!product.id && sold.premiumDays == 0) return false;
  }
  if (product.id && !shop::credit(app(), player, product, readGoods(extra))) return false;
  return !sold.isLasting || creditLasting(sold.key);
}

// Gives nothing if the player already has the product.
bool Checkout::creditLasting(std::string_view key) {
  if (key == "ads_disabled") return player.setSetting("ads_disabled", 1);
  if (key == "2railroads") return player.wallet.credit({{Goods::secondTrack}});
  if (key != "hornsunlim") return false;
  const int horns = UNLIMITED_HORNS - int(player.wallet.amount(store::Currency::horns));
  return player.wallet.credit({{Goods::horns, horns}});
}

void Checkout::orderPremium(int days, std::string order) {
  if (order.size() > api::GetPremium::LONGEST_ORDER) order = engine::md5Hex(order);  // a long receipt
  context.server.send(api::GetPaidPremium{{days, std::move(order)}});
}

// Earlier versions counted the paid days that the server hadn't given yet.
void Checkout::orderOldPremium() {
  const auto days = int(player.getSetting("premium_owed"));
  if (days > 0)
    std::ignore = player.transaction([&] {
      orderPremium(days, {});
      return player.setSetting("premium_owed", 0);
    });
}

void Checkout::buyKey(std::string_view key, std::string placement, Done done, std::string goods) {
  payments.buy(
      key, placement.empty() ? "common" : std::move(placement),
      [done = std::move(done)](bool isBought) {
        if (done) done(isBought ? sold : cancelled);
      },
      std::move(goods));
}

void Checkout::buyLevels(int building, Done done) {
  buyKey("usafactory", "popup-upgrade-building", std::move(done), api::textOf(Ordered{.factory = building}));
}

// --- for all

void Checkout::buy(const Product& product, std::string placement, Done done, const store::GoodsList& extra) {
  if (!done) done = [](Outcome) {};
  if (product.type == Product::forMoney)
    return buyKey(player.offers.purchaseKey(product), std::move(placement), std::move(done),
                  writeProduct(product, extra));
  const store::Price price = player::priceOf(product);
  if (kit::offerMissingMoney(context, price)) return done(tooPoor);
  if (product.tag == "subscription") return subscribe(product, extra, std::move(done));
  const bool isSold =
      player.wallet.charge(price, [&] { return shop::credit(app(), player, product, extra); });
  done(isSold ? sold : cancelled);
}

// The player pays only after the server has added the premium time.
void Checkout::subscribe(const Product& product, const store::GoodsList& extra, Done done) {
  if (isSubscribing) return done(cancelled);
  const int days = product.subscr_days ? product.subscr_days : product.subscr_months * 30;
  const json order{{"days", days},
                   {"end", player.getSetting("premium_end")},
                   {"order", writeProduct(product, extra)},
                   {"server", player.deviceData.server}};
  if (!player::saveOrder(player, PREMIUM_ORDER, order)) return done(cancelled);
  isSubscribing = true;
  context.server.ask(
      *this, api::GetPremium{days},
      [this, product, extra, done = std::move(done)](const api::Result<api::GetPremium>& answer) {
        isSubscribing = false;
        if (!answer) {
          if (answer.outcome() != api::Outcome::failed) player::clearOrder(player, PREMIUM_ORDER);
          kit::showMessageWindow(context, app(), kit::Message::disconnect);
          return done(cancelled);
        }
        if (!pay(product, extra, answer->end)) return done(cancelled);
        const auto isSaved = std::make_shared<bool>(false);  // with the whole answer
        player.whenSaved([isSaved] { *isSaved = true; });
        after(0, [done, isSaved] { done(*isSaved ? sold : cancelled); });
      });
}

bool Checkout::pay(const Product& product, const store::GoodsList& extra, std::int64_t premiumEnd) {
  return player::payOrder(player, PREMIUM_ORDER, player::priceOf(product), [&] {
    return player.setSetting("premium_end", std::max(premiumEnd, player.getSetting("premium_end"))) &&
           shop::credit(app(), player, product, extra);
  });
}

// For an order of premium time whose answer didn't arrive, for example because the game ended. If the player has
// more premium time than before the order, takes the price. Otherwise, forgets the order.
void Checkout::settleOrder() {
  const json order = player::findOrder(player, PREMIUM_ORDER);
  if (isSubscribing || order.empty()) return;
  const Ordered ordered = readOrdered(player.dict, order.value("order", ""));
  if (!ordered.product.id || player.getSetting("premium_end") <= order.value("end", std::int64_t(0)))
    return void(player::clearOrder(player, PREMIUM_ORDER));
  isSubscribing = true;
  context.server.ask(*this, api::GetPremium{order.value("days", 0)},
                     [this, ordered](const api::Result<api::GetPremium>& answer) {
                       isSubscribing = false;
                       if (answer) pay(ordered.product, readGoods(ordered.extra), answer->end);
                     });
}

}
