#include "base/windows/trade_window.h"

#include <algorithm>

#include "base/windows/amount_slider.h"
#include "base/windows/limit_windows.h"
#include "home/deals.h"
#include "kit/colours.h"
#include "kit/pane.h"
#include "kit/price_button.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using kit::CREAM, kit::GOLD, kit::Pane;

namespace {
constexpr int MOST = 20;  // most units in one order
}

TradeWindow::TradeWindow(Parent parent, kit::Context& context, Deal deal, int id)
    : Popup(parent, context,
            {.frame = "gui/popups/popup-small",
             .frameSize = {570, 469},
             .title = context.texts[deal == buy ? "unit_buying" : "unit_selling"]}),
      deal(deal),
      unit(id) {
  if (deal == sell)
    kit::ignoreRepeatedTaps(app(), kit::TIME_TO_NOTICE);  // a second tap on the unit must not sell it
  const player::Player& player = context.player;
  const store::dict::Unit& row = player.dict.units[id];
  const store::Price price = deal == buy ? row.price() : home::salePriceOf(row);
  int most = 0;
  if (deal == buy)
    most =
        int(std::min<std::int64_t>(MOST, player.wallet.amount(price.currency) / std::max(price.amount, 1)));
  else
    for (const player::Unit& owned : player.army.units)
      most += owned.dict_unit_id == id && owned.status == player::Unit::ready;

  Pane field(body(), {522, 252}, {0, -22});
  field.add<Picture>("gui/popups/popup-small-bg", field.size());
  Pane left = field.left(242).inside(10), right = field.inside(18, 22);
  left.top(36);
  left.bottom(72).write(row.name, 25, GOLD);
  left.fit<kit::Icon>(context, kit::Icon::unit, id, kit::IconStyle{.mode = kit::IconMode::big});
  right.top(84).text(context.texts[deal == buy ? "how_many_buy" : "how_many_sell"],
                     {.size = 25, .colour = CREAM});
  auto& count = right.top(44).write("", 42, GOLD);
  Pane bar = right.top(60);
  const int free = player.homeBase.warehouseSpace().free;
  auto& room = right.top(34).write("", 21);
  if (deal == buy && free < most)
    room.setText(core::fill(context.texts["room_for_units"], "##1", std::to_string(std::max(free, 0))));

  auto& button = body().add<kit::PriceButton>(
      context,
      kit::PriceStyle{.size = {340, 79},
                      .words = context.texts[deal == buy ? "unit_buying_button" : "sell_units_button"],
                      .checksMoney = deal == buy && free > 0},
      price, [this] { confirm(); });
  button.y = 164;
  const auto choose = [this, &button, &count, &room, price, free](int value) {
    number = value;
    count.setText(value);
    button.setPrice(store::Price{value * price.amount, price.currency});
    room.setColor(value > free ? rgb(0xF07459) : CREAM);
  };
  choose(1);
  bar.add<AmountSlider>(context, AmountSlider::Style{.from = 0, .to = std::max(most, 1), .value = 1}, choose);
}

void TradeWindow::confirm() {
  if (closing()) return;
  player::Player& player = context.player;
  if (number > 0 &&
      (deal == sell ? home::sellUnits(player, unit, number) == 0 : !home::orderUnits(player, unit, number))) {
    if (deal == sell || number <= player.homeBase.warehouseSpace().free) return;  // the window stays open
    closed = [&context = context] { context.windows.currentView().add<WarehousesWindow>(context, false); };
  }
  hide();
}

}
