#pragma once
#include "kit/payments.h"
#include "player/player.h"
#include "shop/units_shop.h"
#include "store/dictionary.h"

namespace shop {

using store::dict::Product;

// Sells a row of the dictionary's products for real money, medals or gold, and credits all that is in it.
// Who can't pay is shown what he lacks.
class Checkout : public engine::Owner {
 public:
  Checkout(engine::App&, kit::Context&, kit::Payments&);

  // As it stands on a button: the store's own text, or a number of medals or gold.
  std::string price(const Product&) const;

  enum Outcome {
    sold,
    tooPoor,    // nothing was charged; the window of missing money is open
    cancelled,  // by the player, the store or the server
  };
  using Done = std::function<void(Outcome)>;
  // `placement`: the place in the game that the reports name. `extra` comes with the product this time.
  void buy(const Product&, std::string placement = {}, Done = {}, const store::GoodsList& extra = {});
  // Goods that the dictionary doesn't know as a product: only a store key.
  void buyKey(std::string_view key, std::string placement, Done, std::string goods = {});
  void buyLevels(int building, Done);  // all further ones of an allied factory
  std::string price(std::string_view key) const { return payments.price(key); }
  void restore() { payments.restore(); }
  // The server gives him the time as soon as it can be reached. False: it couldn't be saved.
  bool owePremium(int days);

  // Premium time was bought; the server gives it a moment later. Runs then, whoever still looks.
  void whenPremium(std::function<void()> once);

  Seller seller();  // for the units shop

 private:
  void subscribe(const Product&, const store::GoodsList& extra, Done);
  bool pay(const Product&, const store::GoodsList& extra);  // for premium time that the server has given
  void payPromised();
  [[nodiscard]] bool credit(std::string_view key, int premiumDays, const kit::Payments::Purchase&);
  void deliverPremium();
  kit::Context& context;
  player::Player& player;
  kit::Payments& payments;
  std::vector<std::function<void()>> forPremium;
  bool isDelivering = false, isSubscribing = false;
};

store::Price priceOf(const Product&);  // of what isn't sold for money

// Everything that a product brings, in one transaction. Premium time isn't among it: the server keeps that.
[[nodiscard]] bool credit(engine::App&, player::Player&, const Product&, const store::GoodsList& extra = {});

// In the warehouse: whoever pays money for units needn't sell any to have room for them.
bool addPlaces(player::Player&, const store::GoodsList&);

// What changes from sale to sale travels with the order, so that the store's answer finds it after a restart.
std::string writeOrder(const Product&, const store::GoodsList& extra = {});
std::optional<Product> readOrder(const player::Player&, const std::string&);
std::string writeGoods(const store::GoodsList&);
store::GoodsList readGoods(const std::string&);  // nothing, if one of them can't be read

}
