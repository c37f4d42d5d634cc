#pragma once
#include <map>

#include "kit/context.h"

namespace kit {

// The road to the store of the device. Whoever sells something names it once, at the start, with what the
// player gets for it. The goods are credited when the store reports the purchase, even if an earlier run paid
// for it and didn't live to see it; windows only show what is there.
class Payments : public engine::Owner {
 public:
  Payments(engine::App&, Context&);
  // `price`: shown until the store has named its own. `credit` runs inside the transaction that
  // writes the purchase down.
  void sell(std::string key, std::string price, std::function<void()> credit);
  std::string price(std::string_view key) const;
  // `placement`: where it was offered, for the server's reports. `done` hears once whether it was bought.
  void buy(std::string_view key, std::string placement, std::function<void(bool)> done = {});

 private:
  struct Product {
    std::string price;
    std::function<void()> credit;
    std::string placement;  // of the purchase under way
    std::function<void(bool)> done;
  };
  void askPrices();
  void happened(const engine::Transaction&);
  Context& context;
  const std::string prefix;
  std::map<std::string, Product, std::less<>> products;
};

}
