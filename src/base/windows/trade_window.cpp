#include "base/windows/trade_window.h"

#include <algorithm>

#include "base/scene/amount_slider.h"
#include "base/windows/warehouse_windows.h"
#include "home/orders.h"
#include "kit/icon.h"
#include "player/army.h"
#include "player/estate.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using kit::TextShadow;

namespace {
constexpr int MOST = 20;  // units in one order
}

TradeWindow::TradeWindow(Parent parent, kit::Context& context, Deal deal, int id)
    : Popup(parent, context,
            {.frame = "gui/popups/popup-small",
             .frameSize = {570, 469},
             .title = context.texts[deal == buy ? "unit_buying" : "unit_selling"]}),
      deal(deal),
      unit(id) {
  if (deal == sell) kit::keepPlace(app(), kit::SEEN);  // who taps a unit twice sells none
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

  body().add<Picture>("gui/popups/popup-small-bg", Vec{522, 252}).y = -22;
  auto& icon =
      body().add<kit::Icon>(context, kit::Icon::unit, id, kit::IconStyle{.mode = kit::IconMode::big});
  kit::fitInto(icon, {210, 150}, {-140, -38});
  auto& name = body().add<TextShadow>(row.name, TextStyle{.size = 25, .colour = rgb(0xFFC322)});
  name.place({-140, 68});
  name.fit(226);
  body()
      .add<kit::RichText>(context.texts[deal == buy ? "how_many_buy" : "how_many_sell"],
                          kit::RichStyle{.size = 25, .width = 240, .height = 84, .colour = rgb(0xEEDEA6)})
      .place({118, -84});

  auto& button = body().add<kit::Button>(
      context, kit::ButtonStyle{.onImg = {"gui/kit/btn-wide-green", 340, 79}}, [this] { confirm(); });
  button.y = 164;
  auto& words = button.add<TextShadow>(
      context.texts[deal == buy ? "unit_buying_button" : "sell_units_button"], TextStyle{.size = 27});
  words.place({-52, -5});
  words.fit(180);
  auto& sum = button.add<TextShadow>("", TextStyle{.size = 31, .align = Align::right});
  sum.place({112, -5});
  button.add<kit::Icon>(context, price.currency, 0.46f).place({138, -5});
  auto& count = body().add<TextShadow>("", TextStyle{.size = 42, .colour = rgb(0xFFC322)});
  count.place({118, -26});
  auto& room = body().add<TextShadow>("", TextStyle{.size = 21});
  room.place({118, 76});
  const int free = player.estate.getWarehouseLimit().free;
  if (deal == buy && free < most) {
    room.setText(core::fill(context.texts["room_for_units"], "##1", std::to_string(std::max(free, 0))));
    room.fit(240);
  }
  const auto choose = [this, &sum, &count, &room, price, free](int value) {
    number = value;
    count.setText(value);
    sum.setText(std::int64_t(value) * price.amount);
    room.setColor(value > free ? rgb(0xF07459) : rgb(0xEEDEA6));
  };
  choose(1);
  body()
      .add<AmountSlider>(context, AmountSlider::Style{.from = 0, .to = std::max(most, 1), .value = 1}, choose)
      .place({118, 36});
}

void TradeWindow::confirm() {
  if (closing()) return;
  player::Player& player = context.player;
  if (number > 0 &&
      (deal == sell ? home::sellUnits(player, unit, number) == 0 : !home::orderUnits(player, unit, number))) {
    if (deal == sell || number <= player.estate.getWarehouseLimit().free) return;  // nothing was traded
    closed = [&context = context] { context.windows.present().add<WarehousesWindow>(context, false); };
  }
  hide();
}

}
