// The game's payments: real-money purchases of a device's store, and prices that the server has to confirm
// first.
#pragma once
#include <map>
#include <nlohmann/json_fwd.hpp>

#include "kit/context.h"

namespace kit {

// Returns a price that is paid when the server agrees to the request. Answers can get lost and games can end,
// so it is saved beside the orders until then, under a name that no product has.
nlohmann::json promised(const player::Player&, const char* name);  // null: there is none
// Saves such a price. `what` is null: it was paid or cancelled, so delete it.
void promise(player::Player&, const char* name, const nlohmann::json& what);

// The only way to the device's store. At the start, each seller registers its products with a function that
// credits them. The function runs when the store reports the purchase, even if it was paid in an earlier run
// that ended too early. Windows never credit a purchase themselves.
class Payments : public engine::Owner {
 public:
  Payments(engine::App&, Context&);

  // `price` is shown until the store has told its own. `credit` runs in the transaction that records the
  // purchase.
  void sell(std::string key, std::string price, std::function<void()> credit);
  // One key can stand for different goods. `credit` returns false if it failed.
  struct Purchase {
    // The goods that were given to buy(); null: bought elsewhere, or the order is lost.
    const std::string* goods = nullptr;
    bool isRestored = false;  // a lasting product that the player has already
    bool hasTime = false;     // the server has credited the premium time already
  };
  using Credit = std::function<bool(const Purchase&)>;
  // `isLasting`: bought once for ever; the store reports it at each start.
  void sell(std::string key, std::string price, Credit credit, bool isLasting = false);

  std::string price(std::string_view key) const;
  // `placement`: where it was offered, for the server's statistics. `done` is called once with whether it was
  // bought. At most one order a second is sent.
  void buy(std::string_view key, std::string placement, std::function<void(bool)> done = {},
           std::string goods = {});
  void restore();  // credits lasting products that the saved game doesn't know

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
