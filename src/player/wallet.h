#pragma once
#include <cstdint>

#include "core/tuning.h"
#include "player/player_module.h"
#include "store/dict_shop.h"
#include "store/goods.h"

namespace player {

// An exchange: what the player pays, and what he gets for it.
struct Deal {
  Price price;
  GoodsList goods;
};

// What became of a deal. Windows show it; what it names is already the player's.
struct Receipt {
  enum Why {
    done,
    tooPoor,  // `missing` of the price's currency
    gone,     // the goods don't exist, or were given before
    failed,   // the disk refused; nothing has changed
  } why = failed;
  std::int64_t missing = 0;
  GoodsList got;
  explicit operator bool() const { return why == done; }
};

// Money and goods. Nothing is paid or given anywhere else.
class Wallet : PlayerModule {
 public:
  explicit Wallet(Player& player) : PlayerModule(player) {}

  std::int64_t amount(Currency) const;
  std::int64_t missing(const Price&) const;  // 0: the player can pay
  bool hasEndlessHorns() const;              // bought for ever: more of them bring nothing
  // Price, goods and whatever belongs to them, in one transaction. `also` changes more of the player's data
  // and answers false to call the whole deal off.
  [[nodiscard]] Receipt settle(const Deal&, const std::function<bool()>& also = {});

  bool knows(const Goods&) const;  // they exist in this version of the game

  GoodsList goodsOf(const dict::Product&) const;
  // Decides what a prize table leaves to chance. `remote`: what the server adds where the table says so.
  GoodsList draw(const core::Prizes&, const GoodsList& remote = {});

 private:
  bool pay(const Price&);
  bool give(const Goods&);
};

}
