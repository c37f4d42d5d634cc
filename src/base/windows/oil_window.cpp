#include "base/windows/oil_window.h"

#include <algorithm>

#include "home/economy.h"
#include "kit/colours.h"
#include "kit/pane.h"
#include "kit/price_button.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using kit::Pane;

namespace {

std::string oilGain(const kit::Context& context, int building) {
  const player::Building& row = *context.player.homeBase.buildings.find(building);
  if (row.isUpgrading()) return context.texts["upgrade_info_research_need"];
  const auto& levels = context.player.dict.pump_price;
  const auto &now = levels.level(row.level), &next = levels.level(row.level + 1);
  return context.texts.withColon("production_speed") + " @" +
         context.texts.number(core::decimal(next.oil_fill_speed)) + "@ / " + context.texts["min"] + "\n" +
         context.texts.withColon("total_coin_limit") + " @+" + std::to_string(next.limit_up - now.limit_up) +
         "@";
}

}

OilWindow::OilWindow(Parent parent, kit::Context& context, int building)
    : BuildingWindow(parent, context, building, oilGain), store(&room().add<Group>()) {
  // If the barrels can't be saved now, the window tries again when it is opened next.
  std::ignore = player.homeBase.createBarrels(building);
  rebuild();
  listen<store::Changed<player::Barrel>>([this](const store::Changed<player::Barrel>&) { rebuild(); });
}

void OilWindow::rebuild() {
  store->clear();
  const store::dict::PumpPrice& level = player.dict.pump_price.level(row().level);
  auto barrels = player.homeBase.barrelsOf(building);
  std::ranges::sort(barrels, {}, &player::Barrel::barrel_number);
  if (int(barrels.size()) > level.barrel_number)
    barrels.resize(std::size_t(std::max(level.barrel_number, 1)));
  int coins = 0;
  for (const player::Barrel* barrel : barrels) coins += barrel->value;

  Pane rest(*store, ROOM, ROOM * 0.5f);
  Pane figures = rest.top(68).inside(23, 6);
  const auto figure = [&](const Pane& plate, const char* text, const std::string& value) {
    plate.add<Picture>("gui/kit/plate-small", plate.size());
    Pane line = plate.inside(18);
    line.right(44).add<kit::Icon>(context, store::Currency::balance, 0.42f);
    line.right(124).write(value, 26, kit::GOLD, Align::right);
    line.write(context.texts[text], 23, rgb(0xE8E2C4), Align::left);
  };
  figure(figures.left(400, 24), "production_speed",
         context.texts.number(core::decimal(level.oil_fill_speed)) + " / " + context.texts["min"]);
  figure(figures, "oil_reserve", std::to_string(coins));

  // The oil is drawn behind the front of the drum. The emptier the drum, the lower the picture of the oil.
  constexpr float DRUM = 280, EMPTY = 72, FULL = -62;
  Pane drums = rest.top(252);
  const float pitch = std::min(248.f, (ROOM.x - 10) / float(std::max<std::size_t>(barrels.size(), 1)));
  drums.left((ROOM.x - pitch * float(barrels.size())) / 2);
  for (const player::Barrel* barrel : barrels) {
    Group& group = drums.left(pitch).add<Group>();
    group.scale(std::min(0.9f, pitch / 214));
    const float full =
        barrel->capacity > 0 ? std::clamp(float(barrel->value) / float(barrel->capacity), 0.f, 1.f) : 0;
    group.add<Picture>("gui/building/drum-back", Vec{DRUM, DRUM});
    if (full > 0)
      group.add<Clip>(Vec{178, 190}).add<Picture>("gui/building/drum-oil", Vec{DRUM, DRUM}).y =
          EMPTY + (FULL - EMPTY) * std::max(full, 0.08f);
    group.add<Picture>("gui/building/drum-front", Vec{DRUM, DRUM});
    kit::write(group, std::to_string(barrel->value) + '/' + std::to_string(barrel->capacity), 32, {0, 20},
               barrel->value >= barrel->capacity ? rgb(0xFF9A7C) : Colour{}, 104);
  }

  rest.add<kit::PriceButton>(
      context,
      kit::PriceStyle{
          .size = {320, 79}, .words = context.texts["sell"], .isOpen = coins > 0, .checksMoney = false},
      store::Price{coins, store::Currency::balance}, [this] {
        home::Economy(player, app().bus).collectOil(building);
        rebuild();
      });
}

}
