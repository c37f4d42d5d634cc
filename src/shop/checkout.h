// Sells products for real money, medals or gold, and credits their goods. If the player has too few medals or
// too little gold, it opens a window that sells more.
#pragma once
#include "core/app_store_products.h"
#include "kit/payments.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace shop {

using store::dict::Product;

class Checkout : public engine::Owner {
 public:
  Checkout(engine::App&, kit::Context&, kit::Payments&);

  // The text of a button: the price as the app store writes it, or a number of medals or gold.
  std::string priceText(const Product&) const;

  enum Outcome {
    sold,
    tooPoor,    // nothing was charged; a window offers the missing medals or gold
    cancelled,  // the player cancelled the purchase, or it failed
  };
  using Done = std::function<void(Outcome)>;
  // `placement`: where the product was offered, for reports. `extra`: additional goods.
  void buy(const Product&, std::string placement = {}, Done = {}, const store::GoodsList& extra = {});
  // `key`: the key of the goods in the app store. To sell a Product, call buy() instead.
  void buyKey(std::string_view key, std::string placement, Done, std::string goods = {});
  void buyLevels(int building, Done);  // allows upgrades of an allied factory beyond level 5
  std::string priceText(std::string_view key) const { return payments.priceText(key); }
  void restore() { payments.restore(); }
  // Asks the server for premium time that the player has paid, until it answers. `order` names the purchase:
  // the server gives its time only once.
  void orderPremium(int days, std::string order);

  // Calls the function as soon as the player has premium time, perhaps immediately.
  void whenPremium(std::function<void()> once);

 private:
  void subscribe(const Product&, const store::GoodsList& extra, Done);
  // Called when the server has given the premium time. Takes the price, and credits the other goods of the
  // product.
  bool pay(const Product&, const store::GoodsList& extra, std::int64_t premiumEnd);
  void settleOrder();
  void orderOldPremium();
  [[nodiscard]] bool creditPurchase(const core::AppStoreProduct&, const core::Purchase&);
  [[nodiscard]] bool creditLasting(std::string_view key);
  kit::Context& context;
  player::Player& player;
  kit::Payments& payments;
  std::vector<std::function<void()>> premiumListeners;
  bool isSubscribing = false;
};

// Gives the player the goods of a product, but not its premium time: only the server can give that.
[[nodiscard]] bool credit(engine::App&, player::Player&, const Product&, const store::GoodsList& extra = {});

// Adds room in the warehouses for units that were bought for real money.
bool addWarehouseRoom(player::Player&, const store::GoodsList&);

// An order is saved with a text that names the product and lists its goods, because the goods of some products
// change with each offer.
std::string writeProduct(const Product&, const store::GoodsList& extra = {});
std::string writeGoods(const store::GoodsList&);
store::GoodsList readGoods(const std::string&);  // none, if one of them can't be read

}
