// Purchases for real money in the device's store, and promised payments that wait for the server.
#pragma once
#include <map>
#include <nlohmann/json_fwd.hpp>

#include "kit/context.h"

namespace kit {

// A promise is a price that the player pays as soon as the server confirms the purchase. It is saved, because
// the game may end before the answer arrives. Its name must differ from all product names.
nlohmann::json promised(const player::Player&, const char* name);  // null: there is none
// Saves a promise. `what` is null: deletes the promise, because it was paid or cancelled.
void promise(player::Player&, const char* name, const nlohmann::json& what);

// Sells products of the device's store. At the start, each part of the game registers its products with a
// function that credits them. The function runs when the store reports the purchase, which may happen in a
// later run of the game. Windows never credit a purchase themselves.
class Payments : public engine::Owner {
 public:
  Payments(engine::App&, Context&);

  // `price` is shown until the store has sent its own.
  void sell(std::string key, std::string price, std::function<void()> credit);
  // Describes a purchase to the function that credits it.
  struct Purchase {
    // The goods that were given to buy(). Null: there were none, or the saved order is lost.
    const std::string* goods = nullptr;
    bool isRestored = false;  // the store reports an earlier purchase of a lasting product
    bool hasTime = false;     // the server has already credited the premium time
  };
  using Credit = std::function<bool(const Purchase&)>;  // returns false if it failed
  // `isLasting`: bought once for ever. The store reports such products at each start.
  void sell(std::string key, std::string price, Credit credit, bool isLasting = false);

  std::string price(std::string_view key) const;
  // `placement`: where the product was offered, for statistics. `done` is called once; true: it was bought.
  // Fails if the last order was less than a second ago.
  void buy(std::string_view key, std::string placement, std::function<void(bool)> done = {},
           std::string goods = {});
  void restore();  // asks the store for lasting products that were bought earlier

 private:
  struct Product {
    std::string price;
    Credit credit;
    bool isLasting = false;
    std::function<void(bool)> done;
  };
  struct Order {
    std::string placement, goods;
  };
  void askPrices();
  std::optional<Order> orderOf(const std::string& key) const;
  [[nodiscard]] bool order(const std::string& key, std::string placement, std::string goods);
  void cancel(const std::string& key);
  bool credit(const Product&, const nlohmann::json& purchase);
  void creditOwed();
  void happened(const engine::Transaction&);
  bool isOfAnotherEdition(std::string_view product) const;
  Context& context;
  const std::string prefix;
  std::map<std::string, Product, std::less<>> products;
  engine::Ms lastOrder = -1e9;
};

}
