#pragma once
#include <string_view>
#include <vector>

namespace data {

enum class Currency { balance, steel, soldiers, badges, horns, gold };  // balance: coins; badges: medals
constexpr std::string_view NAMES_OF_CURRENCIES[] = {"balance", "steel", "soldiers",
                                                    "badges",  "horns", "gold"};

struct Price {
  int amount = 0;
  Currency currency = Currency::balance;
};

// Anything the game can hand to the player, whoever does it: deliveries, gifts, awards, quests, offers, promo
// codes.
struct Goods {
  enum Kind {
    balance,
    steel,
    soldiers,
    badges,
    horns,
    gold,           // same order as Currency
    unit,           // `number` units of dictionary id `id`, ready in the army
    gadget,         // pieces of a gadget
    general,        // `number` hours of service
    reward,         // a medal for the shield
    building,       // whole buildings to place for nothing
    buildingParts,  // pieces of one
    missionPack,    // pack `id`
    research,       // done at once
    baseExtension,
  } kind = balance;
  int number = 1;
  int id = 0;
  bool operator==(const Goods&) const = default;
};
using GoodsList = std::vector<Goods>;

}
