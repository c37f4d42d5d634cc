#include "kit/payments.h"

namespace kit {

namespace {
constexpr const char* RUNNING =
    "purchasingInProgress";  // the store's window hides the game: it must not close
}

Payments::Payments(engine::App& app, Context& context)
    : Owner(app), context(context), prefix(context.data.edition.store) {
  app.ports().store.start([this](const engine::Transaction& transaction) { happened(transaction); });
  after(100, [this] { askPrices(); });
}

void Payments::sell(std::string key, std::string price, std::function<void()> credit) {
  products[std::move(key)] = {std::move(price), std::move(credit), {}, {}};
}

std::string Payments::price(std::string_view key) const {
  const auto found = products.find(key);
  return found == products.end() ? std::string() : found->second.price;
}

void Payments::askPrices() {
  std::vector<std::string> ids;
  for (const auto& [key, product] : products) ids.push_back(prefix + key);
  app().ports().store.prices(ids, [this](std::map<std::string, std::string> prices) {
    for (auto& [key, product] : products) {
      const auto found = prices.find(prefix + key);
      if (found == prices.end() || found->second.empty()) continue;
      product.price = found->second;
      if (const auto cents = product.price.find(".00"); cents != std::string::npos)
        product.price.erase(cents, 3);
    }
  });
}

void Payments::buy(std::string_view key, std::string placement, std::function<void(bool)> done) {
  const auto found = products.find(key);
  if (found == products.end()) {
    if (done) done(false);
    return;
  }
  found->second.placement = std::move(placement);
  found->second.done = std::move(done);
  context.vars.insert(RUNNING);
  app().ports().store.buy(prefix + found->first);
}

void Payments::happened(const engine::Transaction& transaction) {
  const std::string key = transaction.product.substr(transaction.product.rfind('.') + 1);
  const auto found = products.find(key);
  if (found == products.end()) {  // left open: a version of the game that knows the product will credit it
    app().log("The store reports an unknown product: " + transaction.product, engine::Level::warning);
    return;
  }
  context.vars.erase(RUNNING);
  Product& product = found->second;
  const auto done = std::exchange(product.done, {});
  const std::string placement = std::exchange(product.placement, {});
  const bool isBought = transaction.state == engine::Transaction::purchased;
  if (isBought) {
    const bool isSaved = context.data.transaction([&] {
      product.credit();
      context.data.addSettingValue("pches", 1);
      return true;
    });
    if (!isSaved) {  // the store tells of it again at the next start
      if (done) done(false);
      return;
    }
    context.server.send("purchaseDone", "product=" + key + "&placement=" + placement);
  }
  app().ports().store.finish(transaction);
  if (done) done(isBought);
}

}
