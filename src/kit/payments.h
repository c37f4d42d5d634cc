#pragma once
#include <map>
#include <nlohmann/json_fwd.hpp>

#include "kit/context.h"

namespace kit {

// What the server was asked for and costs money or medals is paid when it says yes. Answers get lost and games
// end, so the promise lies beside the orders until then, under a name that no product has.
nlohmann::json promised(const player::Player&, const char* name);             // null: nothing
void promise(player::Player&, const char* name, const nlohmann::json& what);  // null: kept, or called off

// The road to the store of the device. Whoever sells something names it once, at the start, with what the
// player gets for it. The goods are credited when the store reports the purchase, even if an earlier run paid
// for it and didn't live to see it; windows only show what is there.
class Payments : public engine::Owner {
 public:
  Payments(engine::App&, Context&);

  // `price`: shown until the store has named its own. `credit` runs inside the transaction that
  // writes the purchase down.
  void sell(std::string key, std::string price, std::function<void()> credit);
  // The same key may stand for different goods. `credit` answers false when it couldn't credit.
  struct Purchase {
    // What `buy` was told of them; none: bought elsewhere, or the order is lost.
    const std::string* goods = nullptr;
    bool isRestored = false;  // a lasting thing that he had already
    bool hasTime = false;     // the server has given him its premium time
  };
  using Credit = std::function<bool(const Purchase&)>;
  // isLasting: bought once and for all. The store tells of it at each start.
  void sell(std::string key, std::string price, Credit credit, bool isLasting = false);

  std::string price(std::string_view key) const;
  // `placement`: where it was offered, for the server's reports. `done` hears once whether it was bought. At most
  // one order a second goes out.
  void buy(std::string_view key, std::string placement, std::function<void(bool)> done = {},
           std::string goods = {});
  void restore();  // lasting goods that this player's file doesn't know of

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
