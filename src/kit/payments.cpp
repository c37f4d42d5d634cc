#include "kit/payments.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "api/reports.h"
#include "api/server.h"
#include "kit/message_box.h"
#include "player/offers.h"
#include "player/orders.h"
#include "player/player.h"
#include "player/receipts.h"

namespace kit {

using nlohmann::json;

namespace {

// Shows "10.00 USD" as "10 USD". "15.000 IDR" must stay, as it is fifteen thousand.
std::string withoutCents(std::string price) {
  const auto cents = price.find(".00");
  const bool isWhole = cents != std::string::npos &&
                       (cents + 3 == price.size() || price[cents + 3] < '0' || price[cents + 3] > '9');
  return isWhole ? price.erase(cents, 3) : price;
}

}

Payments::Payments(engine::App& app, Context& context)
    : Owner(app), context(context), prefix(context.player.edition.productPrefix) {}

void Payments::start() {
  app().ports().appStore.start([this](const Report& report) { handle(report); });
  creditOwed();
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.isText("orders")) after(0, [this] { creditOwed(); });
  });
  after(100, [this] { askStore(); });
}

void Payments::addProduct(const core::AppStoreProduct& sold, GiveGoods giveGoods) {
  products[std::string(sold.key)] = {
      context.texts.number(std::string(sold.price)), std::move(giveGoods), sold.isLasting, {}};
}

std::string Payments::priceText(std::string_view key) const {
  const auto found = products.find(key);
  return found == products.end() ? std::string() : found->second.price;
}

// Asks for the prices, and then for the lasting products that were bought earlier.
void Payments::askStore() {
  std::vector<std::string> ids;
  for (const auto& [key, product] : products) ids.push_back(prefix + key);
  app().ports().appStore.prices(ids, [this](std::map<std::string, std::string> prices) {
    for (auto& [key, product] : products) {
      const auto found = prices.find(prefix + key);
      if (found != prices.end() && !found->second.empty()) product.price = withoutCents(found->second);
    }
    after(1000, [this] { restore(); });
  });
}

bool Payments::isBuying() const {
  return std::ranges::any_of(products, [](const auto& entry) { return !entry.second.waiting.empty(); });
}

void Payments::restore() { app().ports().appStore.restore(); }

// Saves the receipt and the goods in one transaction. If the game ends before finish(), the app store reports
// the purchase again. The receipt then shows that the player already has the goods.
bool Payments::credit(const Product& product, const core::Purchase& purchase) {
  player::Player& player = context.player;
  return player.transaction([&] {
    json orders = player.settings.getJson("orders");
    player::receipts::addCredited(orders, purchase);
    player.settings.setJson("orders", orders);
    return product.giveGoods(purchase) && player.offers.fulfilPromoCode() &&
           player.addSettingValue("pches", 1) && player.requestBackup();
  });
}

// Credits goods that are missing because an older backup was loaded.
void Payments::creditOwed() {
  for (const core::Purchase& purchase : player::receipts::owed(context.player.settings.getJson("orders"))) {
    const auto found = products.find(purchase.key);
    if (found != products.end()) credit(found->second, purchase);
  }
}

void Payments::buy(std::string_view key, std::string placement, std::function<void(bool)> done,
                   std::string goods) {
  constexpr engine::Ms DOUBLE_TAP = 1000;  // ms; ignores the second of two quick taps
  if (!done) done = [](bool) {};
  const auto found = products.find(key);
  if (found == products.end() || app().now() < lastOrder + DOUBLE_TAP) return done(false);
  lastOrder = app().now();
  const auto order = [this, key = found->first, placement = std::move(placement), done,
                      goods = std::move(goods)] {
    if (!player::addPurchaseOrder(context.player, key, {placement, goods})) return done(false);
    products[key].waiting.push_back(done);
    app().ports().appStore.buy(prefix + key);
  };
  if (app().ports().device.hasAppStore) return order();

  // Without a real store, the purchase is free. Tells the player so, and asks first.
  const auto isAgreed = std::make_shared<bool>(false);
  Notice notice{.title = context.texts["shop"],
                .text = context.texts["no_store_here"],
                .button = context.texts["get"],
                .values = {{"##1", found->second.price}},
                .textWidth = 470};
  notice.pressed = [isAgreed, order] {
    *isAgreed = true;
    order();
  };
  notice.closed = [this, isAgreed, done] {
    after(0, [isAgreed, done] {
      if (!*isAgreed) done(false);
    });
  };
  showNotice(context, app(), std::move(notice));
}

// On desktops all editions share one store, which also reports purchases of the other editions.
bool Payments::isOfAnotherEdition(std::string_view product) const {
  for (int party = 1; party <= 3; ++party) {
    const std::string_view other = core::edition(party).productPrefix;
    if (other != prefix && product.starts_with(other)) return true;
  }
  return false;
}

void Payments::handle(const Report& report) {
  if (isOfAnotherEdition(report.product)) return;
  const std::string key = report.product.substr(report.product.rfind('.') + 1);
  const auto found = products.find(key);
  // Doesn't finish the purchase, so that the store reports it again: a newer version may know the product.
  if (found == products.end())
    return app().log("The store reports an unknown product: " + report.product, engine::Level::warning);
  Product& product = found->second;
  switch (report.state) {
    case Report::purchased:
      return receive(report, key, product);
    case Report::restored:  // this isn't the answer to buy()
      if (product.isLasting && context.player.transaction([&] { return product.giveGoods({}); }))
        finish(report, product);
      return;
    case Report::failed:
    case Report::cancelled:
      player::takeNewestOrder(context.player, key);
      finish(report, product);
      answer(product, false);
  }
}

// If the goods can't be saved, the store reports the purchase again at the next start.
void Payments::receive(const Report& report, const std::string& key, Product& product) {
  player::Player& player = context.player;
  if (player::receipts::isCredited(player.settings.getJson("orders"), report.receipt)) {
    finish(report, product);         // the game has ended before it could do so
    if (!product.isLasting) return;  // an open order waits for a purchase of its own
    player::takeNewestOrder(player, key);
    return answer(product, true);
  }
  if (app().ports().device.platform == engine::Platform::android && !report.receipt.empty())
    context.server.send(api::LogPurchase{report.product, report.receipt});
  player::PurchaseOrder order;
  const bool isSaved = player.transaction([&] {
    order = player::takeNewestOrder(player, key);
    return credit(product, {report.receipt, key, order.goods});
  });
  if (isSaved) {
    context.server.send(api::PurchaseDone{key, order.placement});
    finish(report, product);
  }
  answer(product, isSaved);
}

// Writes the goods to the disk first, because the store then believes that the player has them. If that fails, it
// reports the purchase again at the next start.
void Payments::finish(const Report& report, const Product& product) {
  const bool isPaid = report.state == Report::purchased;
  if (!isPaid || context.player.sync()) app().ports().appStore.finish(report, isPaid && !product.isLasting);
}

void Payments::answer(Product& product, bool isBought) {
  if (product.waiting.empty()) return;
  const auto done = std::move(product.waiting.back());
  product.waiting.pop_back();
  done(isBought);
}

}
