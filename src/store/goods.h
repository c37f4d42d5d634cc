// Prices, and everything that the game can give to the player.
#pragma once
#include <string_view>
#include <vector>

namespace store {

enum class Currency { balance, steel, soldiers, badges, horns, gold };  // balance: coins; badges: medals

struct Price {
  int amount = 0;
  Currency currency = Currency::balance;
  bool operator==(const Price&) const = default;
};

struct Goods {
  // Orders are saved with these numbers, so new kinds must be added at the end.
  enum Kind : int {
    balance,  // the first six are the currencies, in the order of Currency
    steel,
    soldiers,
    badges,
    horns,
    gold,
    unit,      // `number` units of dictionary id `id`, ready in the army
    gadget,    // works for `number` battles
    general,   // `number` hours of service
    reward,    // a decoration, which opponents see before an online battle
    building,  // whole buildings that can be placed for free
    buildingParts,
    research,       // finished at once
    missionPack,    // the mission pack `id`
    baseExtension,  // enlarges the base, even if the headquarters allows no more
    secondTrack,    // of the railway station
    wheelTurns,     // of the prize wheel
  } kind = balance;
  int number = 1;
  int id = 0;
  bool operator==(const Goods&) const = default;
};
using GoodsList = std::vector<Goods>;

constexpr Goods goodsOf(const Price& money) { return {Goods::Kind(money.currency), money.amount}; }
constexpr Goods generalFor(int days, int id) { return {Goods::general, days * 24, id}; }
constexpr int daysOf(const Goods& general) { return general.number / 24; }

}
