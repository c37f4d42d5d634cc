// The pictures of each currency, and the setting that stores its amount.
#pragma once
#include <string_view>

#include "store/goods.h"
#include "store/setting_keys.h"

namespace kit {

struct CurrencyLook {
  store::Currency currency;
  store::NumberKey setting;
  std::string_view icon;
  float width, height;    // of the icon at scale 1
  std::string_view bar;   // plate in the base's resource bar; empty: the bar leaves this currency out
  std::string_view card;  // picture of a prize card: its plate and the goods, without the amount
};
const CurrencyLook& look(store::Currency);

}
