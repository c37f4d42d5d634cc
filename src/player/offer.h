#pragma once
#include <cstdint>
#include <vector>

#include "core/tuning.h"
#include "store/dict_shop.h"

namespace store::dict {
struct General;
}

namespace player {

// A special offer as it stands now.
struct Offer {
  int type = 0;  // 1 to 8 of the dictionary; 101 premium ends, 102 a general leaves, 103 lost battles
  std::int64_t time_start = 0, time_end = 0;
  int used = 0;
  store::dict::Product product;
  const store::dict::SpecialOffer* meta = nullptr;
  const store::dict::General *general_1 = nullptr,
                             *general_2 = nullptr;  // 102: who leaves, who may replace him
  std::vector<core::UnitCount> army;                // 103
  int missions_num = 0;                             // 7: missions in the pack
};

}
