// Sells the products of the dictionary for real money, medals or gold, and credits their goods. It opens the
// window of missing money when the player can't pay.
#pragma once
#include "kit/payments.h"
#include "player/player.h"
#include "shop/units_shop.h"
#include "store/dictionary.h"

namespace shop {

using store::dict::Product;

class Checkout : public engine::Owner {
 public:
  Checkout(engine::App&, kit::Context&, kit::Payments&);

  // The text of a button: the price as the store writes it, or a number of medals or gold.
  std::string price(const Product&) const;

  enum Outcome {
    sold,
    tooPoor,    // nothing was charged; the window of missing money is open
    cancelled,  // by the player, the store or the server
  };
  using Done = std::function<void(Outcome)>;
  // `placement` names the place in the game, for reports. `extra` comes with the product this time.
  void buy(const Product&, std::string placement = {}, Done = {}, const store::GoodsList& extra = {});
  // Sells goods that have only a key of the store, and no row in the dictionary.
  void buyKey(std::string_view key, std::string placement, Done, std::string goods = {});
  void buyLevels(int building, Done);  // all further levels of an allied factory
  std::string price(std::string_view key) const { return payments.price(key); }
  void restore() { payments.restore(); }
  // Gives the player premium time as soon as the server can be reached. False: the debt couldn't be saved.
  bool owePremium(int days);

  // Calls back when the player has premium time: the server gives it a moment after the purchase.
  void whenPremium(std::function<void()> once);

  Seller seller();  // for the units shop

 private:
  void subscribe(const Product&, const store::GoodsList& extra, Done);
  bool pay(const Product&, const store::GoodsList& extra);  // takes the price of premium time
  void payPromised();
  [[nodiscard]] bool credit(std::string_view key, int premiumDays, const kit::Payments::Purchase&);
  void deliverPremium();
  kit::Context& context;
  player::Player& player;
  kit::Payments& payments;
  std::vector<std::function<void()>> forPremium;
  bool isDelivering = false, isSubscribing = false;
};

store::Price priceOf(const Product&);  // of products that cost medals or gold

// Gives the player the goods of a product, in one transaction. Without its premium time, which the server
// gives.
[[nodiscard]] bool credit(engine::App&, player::Player&, const Product&, const store::GoodsList& extra = {});

// Adds room in the warehouses for units that were bought for real money.
bool addPlaces(player::Player&, const store::GoodsList&);

// An order holds the goods that differ from sale to sale, so that the game knows them when the store answers
// after a restart.
std::string writeOrder(const Product&, const store::GoodsList& extra = {});
std::optional<Product> readOrder(const player::Player&, const std::string&);
std::string writeGoods(const store::GoodsList&);
store::GoodsList readGoods(const std::string&);  // none, if one of them can't be read

}
