// Money and goods: takes what the player pays, and gives what they get.
#pragma once
#include <cstdint>

#include "core/tuning.h"
#include "player/player_module.h"
#include "store/dict_shop.h"
#include "store/goods.h"

namespace player {

struct Deal {
  Price price;
  GoodsList goods;
};

class Wallet : PlayerModule {
 public:
  explicit Wallet(Player& player) : PlayerModule(player) {}

  std::int64_t amount(Currency) const;
  std::int64_t missing(const Price&) const;
  bool canPay(const Price& price) const { return missing(price) == 0; }
  Price payablePart(Price) const;  // for goods that the player already has: never more than is left
  bool hasEndlessHorns() const;
  // Exchanges price and goods in one transaction. `extraSteps` can change more of the player's data, and returns
  // false to cancel the whole deal. False means that nothing has changed.
  [[nodiscard]] bool settle(const Deal&, const std::function<bool()>& extraSteps = {});
  // Deals that only give goods, or only take a price.
  [[nodiscard]] bool credit(const GoodsList& goods, const std::function<bool()>& extraSteps = {}) {
    return settle({{}, goods}, extraSteps);
  }
  [[nodiscard]] bool charge(const Price& price, const std::function<bool()>& extraSteps = {}) {
    return settle({price, {}}, extraSteps);
  }

  bool isValid(const Goods&) const;  // whether this game version knows them, and their number is possible

 private:
  bool pay(const Price&);
  bool give(const Goods&);
};

}
