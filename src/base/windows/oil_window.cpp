#include "base/windows/oil_window.h"

#include <algorithm>

#include "home/economy.h"
#include "kit/icon.h"
#include "player/estate.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;

namespace {

std::string oilGain(const kit::Context& context, int building) {
  const player::Building& row = *context.player.estate.buildings.find(building);
  if (row.status == player::Building::upgrading) return context.texts["upgrade_info_research_need"];
  const auto& levels = context.player.dict.pump_price;
  const auto &now = levels.level(row.level), &next = levels.level(row.level + 1);
  return context.texts.headed("production_speed") + " @" +
         context.texts.number(core::decimal(next.oil_fill_speed)) + "@ / " + context.texts["min"] + "\n" +
         context.texts.headed("total_coin_limit") + " @+" + std::to_string(next.limit_up - now.limit_up) +
         "@";
}

}

OilWindow::OilWindow(Parent parent, kit::Context& context, int building)
    : BuildingWindow(parent, context, building, oilGain), store(&room().add<Group>()) {
  std::ignore = home::Economy(player, app().bus).createBarrels(building);  // or when it is opened again
  draw();
  listen<store::Changed<player::Barrel>>([this](const store::Changed<player::Barrel>&) { draw(); });
}

void OilWindow::draw() {
  store->clear();
  const store::dict::PumpPrice& level = player.dict.pump_price.level(row().level);
  auto barrels = player.estate.getBuildingBarrels(building);
  std::ranges::sort(barrels, {}, &player::Barrel::barrel_number);
  if (int(barrels.size()) > level.barrel_number)
    barrels.resize(std::size_t(std::max(level.barrel_number, 1)));
  int coins = 0;
  for (const player::Barrel* barrel : barrels) coins += barrel->value;

  const float middle = ROOM.x / 2;
  const auto figure = [&](float x, const char* text, const std::string& value) {
    Group& line = store->add<Group>();
    line.place({x, 34});
    line.add<Picture>("gui/kit/plate-small", Vec{400, 56});
    kit::write(line, context.texts[text], 23, {-180, -2}, rgb(0xE8E2C4), 190, Align::left);
    kit::write(line, value, 26, {134, -2}, rgb(0xFFC322), 120, Align::right);
    line.add<kit::Icon>(context, store::Currency::balance, 0.42f).place({162, -2});
  };
  figure(middle - 212, "production_speed",
         context.texts.number(core::decimal(level.oil_fill_speed)) + " / " + context.texts["min"]);
  figure(middle + 212, "oil_reserve", std::to_string(coins));

  // The oil sinks with what is missing behind the drum's near wall, down to the lower edge of its window.
  constexpr float DRUM = 280, EMPTY = 72, FULL = -62;
  const float pitch = std::min(248.f, (ROOM.x - 10) / float(std::max<std::size_t>(barrels.size(), 1)));
  const float scale = std::min(0.9f, pitch / 214);
  float x = middle - pitch * float(barrels.size() - 1) / 2;
  for (const player::Barrel* barrel : barrels) {
    Group& group = store->add<Group>();
    group.place({x, 194});
    group.scale(scale);
    const float full =
        barrel->capacity > 0 ? std::clamp(float(barrel->value) / float(barrel->capacity), 0.f, 1.f) : 0;
    group.add<Picture>("gui/building/drum-back", Vec{DRUM, DRUM});
    if (full > 0)
      group.add<Clip>(Vec{178, 190}).add<Picture>("gui/building/drum-oil", Vec{DRUM, DRUM}).y =
          EMPTY + (FULL - EMPTY) * std::max(full, 0.08f);
    group.add<Picture>("gui/building/drum-front", Vec{DRUM, DRUM});
    kit::write(group, std::to_string(barrel->value) + '/' + std::to_string(barrel->capacity), 32, {0, 20},
               barrel->value >= barrel->capacity ? rgb(0xFF9A7C) : Colour{}, 104);
    x += pitch;
  }

  auto& sell = store->add<kit::Button>(
      context,
      kit::ButtonStyle{.onImg = {coins > 0 ? "gui/kit/btn-wide-green" : "gui/kit/btn-wide-grey", 320, 79},
                       .lock = 500},
      [this] {
        home::Economy(player, app().bus).collectOil(building);
        draw();
      });
  sell.place({middle, 370});
  kit::write(sell, context.texts["sell"], 30, {-66, -5}, {}, 150);
  drawPrice(sell, {coins, store::Currency::balance}, 32).place({88, -5});
}

}
