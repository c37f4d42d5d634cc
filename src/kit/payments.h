// Purchases for real money in the device's app store. This is in `kit` because the windows of most folders sell
// something, and a desktop first asks the player.
#pragma once
#include <map>

#include "core/app_store_products.h"
#include "kit/context.h"

namespace kit {

// Sells products of the device's app store. First, the parts of the game call sell() with a function that gives
// the player the goods; then start() connects the store. Sometimes the store reports a purchase in a later run of
// the game. Then `done` of buy() isn't called, so `done` must not give the goods.
class Payments : public engine::Owner {
 public:
  Payments(engine::App&, Context&);

  // Returns false if it failed. `goods` is empty if the order isn't known any more.
  using Credit = std::function<bool(const core::Purchase&)>;
  // `credit` runs again at each start of the game if the product is a lasting one.
  void sell(const core::AppStoreProduct&, Credit credit);
  void start();

  std::string priceText(std::string_view key) const;
  // `placement`: where the product was offered, for statistics. `done` is called at most once; true: the player
  // has got the goods. Calls fail for one second after a purchase was started.
  void buy(std::string_view key, std::string placement, std::function<void(bool)> done = {},
           std::string goods = {});
  bool isBuying() const;  // the app store hasn't answered each purchase yet
  void restore();         // asks the store for lasting products that were bought earlier

 private:
  struct Product {
    std::string price;
    Credit credit;
    bool isLasting = false;
    std::vector<std::function<void(bool)>> waiting;  // for the store's answers: `done` of each buy()
  };
  void askStore();
  bool credit(const Product&, const core::Purchase&);
  void creditOwed();
  void handle(const engine::Transaction&);
  void receive(const engine::Transaction&, const std::string& key, Product&);
  void finish(const engine::Transaction&, const Product&);
  void answer(Product&, bool isBought);  // tells the last buy() of the product
  bool isOfAnotherEdition(std::string_view product) const;
  Context& context;
  const std::string prefix;
  std::map<std::string, Product, std::less<>> products;
  engine::Ms lastOrder = -1e9;
};

}
