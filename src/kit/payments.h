// Purchases for real money in the device's app store. This is in `kit` because the windows of most folders sell
// something, and a desktop first asks the player.
#pragma once
#include <map>

#include "core/app_store_products.h"
#include "kit/context.h"

namespace kit {

// Sells products of the device's app store. First, the parts of the game add their products; then start() connects
// the store. Sometimes the store reports a purchase in a later run of the game. Then `done` of buy() isn't called,
// so `done` must not give the goods.
class Payments : public engine::Owner {
 public:
  Payments(engine::App&, Context&);

  // Returns false if it failed. `goods` is empty if the order isn't known any more.
  using GiveGoods = std::function<bool(const core::Purchase&)>;
  // `giveGoods` runs again at each start of the game if the product is a lasting one.
  void addProduct(const core::AppStoreProduct&, GiveGoods giveGoods);
  void start();

  std::string priceText(std::string_view key) const;
  // `placement`: where the product was offered, for statistics. `done` is called at most once; true: the player
  // has got the goods. Calls fail for one second after a purchase was started.
  void buy(std::string_view key, std::string placement, std::function<void(bool)> done = {},
           std::string goods = {});
  bool isBuying() const;  // the app store hasn't answered each purchase yet
  void restore();         // asks the store for lasting products that were bought earlier

 private:
  using Report = engine::PurchaseReport;
  struct Product {
    std::string price;
    GiveGoods giveGoods;
    bool isLasting = false;
    std::vector<std::function<void(bool)>> waiting;  // for the store's answers: `done` of each buy()
  };
  void askStore();
  bool credit(const Product&, const core::Purchase&);
  void creditOwed();
  void handle(const Report&);
  void receive(const Report&, const std::string& key, Product&);
  void finish(const Report&, const Product&);
  void answer(Product&, bool isBought);  // tells the last buy() of the product
  bool isOfAnotherEdition(std::string_view product) const;
  Context& context;
  const std::string prefix;
  std::map<std::string, Product, std::less<>> products;
  engine::Ms lastOrder = -1e9;
};

}
