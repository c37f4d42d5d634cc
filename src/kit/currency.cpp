#include "kit/currency.h"

#include "store/goods.h"

namespace kit {

const CurrencyLook& lookOf(store::Currency currency) {
  using store::Currency;
  static constexpr CurrencyLook LOOKS[] = {
      {Currency::balance, "gui/hq/icon-money", 75, 79, "basescene/money-blk", "gui/store/spec-blk-gold"},
      {Currency::steel, "gui/hq/icon-metal", 75, 84, "basescene/iron-blk", "gui/store/spec-blk-ruda"},
      {Currency::soldiers, "gui/hq/icon-sol", 75, 84, "basescene/humans-blk", "gui/store/spec-blk-soldiers"},
      {Currency::badges, "gui/hq/icon-medals", 104, 100, "basescene/medals-blk", "gui/store/spec-blk-2"},
      {Currency::horns, "gui/hq/icon-boost", 75, 79, "", "gui/store/spec-blk-speedup"},
      {Currency::gold, "gui/hq/icon-gold", 75, 79, "", "gui/store/spec-blk-gold"},
  };
  return LOOKS[std::size_t(currency)];
}

}
