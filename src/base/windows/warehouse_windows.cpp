#include "base/windows/warehouse_windows.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "base/open_base.h"
#include "base/windows/trade_window.h"
#include "core/constants.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/pane.h"
#include "kit/press.h"
#include "kit/price_button.h"
#include "kit/sounds.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using kit::Pane;

namespace {

using kit::CREAM, kit::GOLD;

constexpr int PLACES = 4, LEVELS_FOR_ONE = 10;  // one more warehouse for every ten levels of the headquarters

std::string storeGain(const kit::Context& context, int building) {
  const int level = context.player.homeBase.buildings.find(building)->level;
  const auto& storage = context.player.dict.storage;
  const int now = storage.level(level).capacity, next = storage.level(level + 1).capacity;
  const int percent = 100 - int(std::lround(100.0 * now / std::max(next, 1)));
  return "@+" + context.texts.percent(percent) + "@ " +
         core::fill(core::fill(context.texts["to_wh_capacity"], "##1", core::formatNumber(next)), "##2",
                    std::to_string(next - now));
}

// Draws a chart with the capacity on the horizontal axis and the level on the vertical one. A dot marks the
// values of this warehouse.
void addChart(Group& where, const core::Texts& texts, int level, int capacity) {
  constexpr float WIDTH = 330, HEIGHT = 250, TOP_LEVEL = 40;
  const Colour axis = rgb(0xDCC381), guide = rgb(0xDCC381, 0.4f);
  where.add<Box>(Vec{3, HEIGHT}, axis).place({0, -HEIGHT / 2});
  where.add<Box>(Vec{WIDTH, 3}, axis).x = WIDTH / 2;
  auto& rise = where.add<Box>(Vec{std::hypot(WIDTH, HEIGHT), 3}, rgb(0x8E8A55));
  rise.place({WIDTH / 2, -HEIGHT / 2});
  rise.rotation = -std::atan2(HEIGHT, WIDTH) * 180 / std::numbers::pi_v<float>;
  kit::write(where, texts["wh_level"], 20, {-46, -HEIGHT - 24}, CREAM, 300, Align::left);
  kit::write(where, texts["wh_capacity"], 20, {WIDTH / 2, 56}, CREAM, 300);

  // Leaves out an axis label if the warehouse's level or capacity would overlap it.
  const float part = float(level) / TOP_LEVEL;
  const Vec at{WIDTH * part, -HEIGHT * part};
  if (at.y < -30) kit::write(where, "0", 20, {-18, 4}, CREAM);
  if (at.y > 38 - HEIGHT) kit::write(where, std::to_string(int(TOP_LEVEL)), 20, {-24, 8 - HEIGHT}, CREAM);
  if (at.x < WIDTH - 62) kit::write(where, "MAX", 20, {WIDTH, 24}, CREAM);
  where.add<Box>(Vec{at.x, 2}, guide).place({at.x / 2, at.y});
  where.add<Box>(Vec{2, -at.y}, guide).place({at.x, at.y / 2});
  where.add<Picture>("gui/kit/btn-round-orange", Vec{26, 26}).place(at);
  where.add<Picture>("gui/kit/arrow-right", Vec{24, 24}).place({-18, at.y});
  kit::write(where, std::to_string(level), 24, {-46, at.y}, GOLD, 40);
  kit::write(where, core::formatNumber(capacity), 24, {std::max(at.x, 20.f), 26}, GOLD, 70);
}

}

WarehouseWindow::WarehouseWindow(Parent parent, kit::Context& context, int building)
    : BuildingWindow(parent, context, building, storeGain) {
  const auto limit = player.homeBase.warehouseSpace();
  Group& chart = room().add<Group>();
  chart.place({76, 336});
  addChart(chart, context.texts, row().level, player.dict.storage.level(row().level).capacity);
  const struct {
    const char* text;
    int value;
  } lines[] = {{"wh_capacity", player.dict.storage.level(row().level).capacity},
               {"total_wh_capacity", limit.total},
               {"your_army", limit.used}};
  Pane rest(room(), {400, ROOM.y}, {656, 290});
  for (const auto& line : lines) {
    Pane plate = rest.top(64, 20);
    plate.add<Picture>("gui/kit/plate-small", plate.size());
    plate = plate.inside(23);
    plate.left(250).write(context.texts[line.text], 24, CREAM, Align::left);
    plate.write(core::formatNumber(line.value), 32, GOLD, Align::right);
  }
}

// --- all warehouses

WarehousesWindow::WarehousesWindow(Parent parent, kit::Context& context, bool isOverview)
    : Popup(parent, context,
            {.frame = "gui/building/building-popup",
             .title = context.texts[isOverview ? "your_wh" : "wh_are_full"]}),
      player(context.player) {
  const std::vector<const player::Building*> owned = player.homeBase.warehouses();
  Pane shelf(body(), {860, 420});
  for (int i = 0; i < PLACES; ++i)
    place(shelf.left(206, 12), i + 1, i < int(owned.size()) ? owned[std::size_t(i)] : nullptr);
  kit::write(body(),
             context.texts.withColon("total_wh_capacity") + ' ' +
                 core::formatNumber(player.homeBase.warehouseSpace().total),
             28, {0, isOverview ? 262.f : 246.f}, CREAM);
  if (!isOverview) kit::write(body(), context.texts["sold_units_make_room"], 22, {0, 282}, CREAM, 820);
}

void WarehousesWindow::place(Pane rest, int number, const player::Building* building) {
  rest.frame();
  rest = rest.inside(8);
  rest.top(60).write(std::string(player.dict.buildings[core::WAREHOUSE].name) + ' ' + std::to_string(number),
                     23, building ? Colour{} : rgb(0x9C9878));
  Pane foot = rest.bottom(112), middle = rest.top(176);
  auto& picture = middle.fit<Picture>(
      "buildings-upg-screen/" +
      (building ? std::string(kit::buildingPicture(player.dict, core::WAREHOUSE, building->level))
                : "box-storage"));

  const auto limit = player.homeBase.warehouseSpace();
  const auto offer = [&](const char* sign, store::Price price, std::function<void()> action) {
    foot.add<kit::PriceButton>(context, kit::PriceStyle{.size = {190, 62}, .sign = sign}, price,
                               [this, action = std::move(action)] {
                                 if (!closing()) action();
                               });
  };
  const auto tell = [&](std::string words) { foot.text(words, {.size = 20, .colour = CREAM}); };

  if (!building) {
    if (number <= limit.maxNumber) {
      offer("gui/building/build-icon-green", player.homeBase.priceOfNext(core::WAREHOUSE), [this] {
        closed = [&bus = app().bus] { bus.send(NewBuilding{core::WAREHOUSE}); };
        hide();
      });
    } else {
      picture.look.saturation = 0;
      middle.add<Picture>("gui/kit/lock");
      tell(core::fill(context.texts["hq_level_needed_short"], "##1",
                      std::to_string((number - 1) * LEVELS_FOR_ONE)));
    }
    return;
  }
  rest.top(30).write(context.texts.numbered("level", building->level), 22, CREAM);
  rest.write(core::formatNumber(player.dict.storage.level(building->level).capacity), 38, GOLD);
  const home::Upgrade next = home::upgradeOf(player, *building);
  if (next.state == home::Upgrade::running) return tell(context.texts["building_upgrade"]);
  if (next.state == home::Upgrade::last) return tell(context.texts["limit_reached"]);
  if (next.state == home::Upgrade::levelNeeded)
    return tell(
        core::fill(context.texts["factory_level_needed_short"], "##1", std::to_string(limit.maxLevel + 1)));
  offer("gui/basescene/upgrade-arrow", next.price, [this, id = building->id] {
    if (home::startUpgrade(player, id)) hide();
  });
}

// --- too many units

ExcessWindow::ExcessWindow(Parent parent, kit::Context& context)
    : Popup(parent, context,
            {.frame = "gui/building/building-popup",
             .title = context.texts["wh_are_full"],
             .hideCloseButton = true}),
      player(context.player) {
  used = &kit::write(body(), "", 28, {0, -210}, CREAM);
  list = &body().add<ScrollView>(Vec{860, 400}, ScrollStyle{.across = true});
  list->y = 30;
  const kit::RichStyle words{.size = 25, .width = 540, .height = 60, .colour = CREAM};
  body().add<kit::RichText>(context.texts["tap_to_sell"], words).place({-150, 268});
  const auto decideLater = [this] {
    closed = [&context = this->context] {
      context.windows.currentView().add<WarehousesWindow>(context, true);
    };
    hide();
  };
  auto& later = body().add<kit::Button>(
      context, kit::plateButton(context.texts["your_wh"], kit::ButtonColour::blue), decideLater);
  later.place({280, 264});
  markHarmless(later);
  kit::backKeyPresses(context, later, decideLater);
  rebuild();
  listen<store::Changed<player::Unit>>([this](const store::Changed<player::Unit>&) { rebuild(); });
  listen<store::Changed<player::Building>>([this](const store::Changed<player::Building>&) { rebuild(); });
}

void ExcessWindow::rebuild() {
  const auto limit = player.homeBase.warehouseSpace();
  used->setText(context.texts.withColon("total_wh_capacity") + ' ' + std::to_string(limit.used) + '/' +
                std::to_string(limit.total));
  std::map<int, int, std::greater<>> army;
  for (const player::Unit& unit : player.army.units)
    if (unit.status == player::Unit::ready) ++army[unit.dict_unit_id];
  list->content().clear();
  Pane columns(*list), column = columns;
  int place = 0;
  for (const auto& [id, count] : army) {
    if (place++ % 2 == 0) column = columns.left(166, 6);
    Group& card = column.top(190, 10).add<Group>();
    card.add<Picture>("gui/kit/card-bg-small", Vec{166, 190});
    Pane rest(card, {146, 170});
    rest.top(22).write(player.dict.units[id].name, 20);
    rest.bottom(30).write(std::to_string(count), 28, GOLD, Align::right);
    rest.inside(0, 4).fit<kit::Icon>(context, kit::Icon::unit, id,
                                     kit::IconStyle{.mode = kit::IconMode::big});
    card.onTap([this, id](const Tap&) {
      context.sounds.click();
      parent()->add<TradeWindow>(context, TradeWindow::sell, id);
      return true;
    });
  }
  if (limit.free >= 0 || army.empty()) hide();
}

}
