// The pictures of each currency.
#pragma once
#include <string_view>

#include "store/goods.h"

namespace kit {

struct CurrencyLook {
  store::Currency currency;
  std::string_view icon;
  float width, height;    // of the icon at scale 1
  std::string_view bar;   // background of the CurrencyBar that shows this currency; empty: there is none
  std::string_view card;  // background of a prize card, with a picture of the goods
};
const CurrencyLook& lookOf(store::Currency);

}
