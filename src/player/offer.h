// A special offer as it is shown to the player.
#pragma once
#include <cstdint>
#include <vector>

#include "core/tuning.h"
#include "store/dict_shop.h"

namespace store::dict {
struct General;
}

namespace player {

struct Offer {
  enum Type {  // the first eight come from the dictionary, the others depend on the situation
    onlyForYou = 1,
    newYear,
    subscription,
    horns,
    resources,
    factory,
    missions,
    event,
    premiumEnds = 101,
    generalLeaves,
    battlesLost
  };
  int type = 0;
  std::int64_t time_start = 0, time_end = 0;
  int used = 0;
  store::dict::Product product;
  const store::dict::SpecialOffer* dictRow = nullptr;
  // For generalLeaves: the player's time with leavingGeneral ends soon, and successor is for sale.
  const store::dict::General *leavingGeneral = nullptr, *successor = nullptr;
  std::vector<core::UnitCount> army;  // for battlesLost: the units for sale
  int missionCount = 0;               // missions in the offered pack
};

}
