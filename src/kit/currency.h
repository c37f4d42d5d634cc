// One row for each currency: how screens show it.
#pragma once
#include <string_view>

#include "store/goods.h"
#include "store/setting_keys.h"

namespace kit {

struct CurrencyLook {
  store::Currency currency;
  store::NumberKey setting;  // where the amount is kept
  std::string_view icon;     // picture, and its size at scale 1
  float width, height;
  std::string_view bar;   // plate of the base's resource bar; empty: there is none
  std::string_view card;  // background of its prize card
};
const CurrencyLook& look(store::Currency);

}
