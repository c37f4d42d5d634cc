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

// Anything the game can hand to the player, whoever does it: deliveries,
// gifts, awards, quests, purchases, promo codes.
struct Goods {
  enum Kind {
    balance,  // the currencies, in their order
    steel,
    soldiers,
    badges,
    horns,
    gold,
    unit,           // `number` units of dictionary id `id`, ready in the army
    gadget,         // `number` uses of a gadget, one for each battle
    general,        // `number` hours of service
    reward,         // a medal on the player's shield
    building,       // whole buildings to place for nothing
    buildingParts,  // pieces of one
    research,       // done at once
    missionPack,    // pack `id`
    baseExtension,  // beyond the limit of the headquarters
    secondTrack,    // of the railway
    wheelTurns,     // of the wheel after a battle online
  } kind = balance;
  int number = 1;
  int id = 0;
  bool operator==(const Goods&) const = default;
};
using GoodsList = std::vector<Goods>;

constexpr Goods goodsOf(const Price& money) { return {Goods::Kind(money.currency), money.amount}; }

}
