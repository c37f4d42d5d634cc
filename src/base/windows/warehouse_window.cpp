#include "base/windows/warehouse_window.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "kit/colours.h"
#include "kit/pane.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::Pane;

namespace {

using kit::CREAM, kit::GOLD;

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
    : BuildingWindow(parent, context, building, storeGain), content(&room().add<Group>()) {
  rebuild();
  onNewLevel([this] { rebuild(); });
}

void WarehouseWindow::rebuild() {
  content->clear();
  const auto limit = player.homeBase.warehouseSpace();
  Group& chart = content->add<Group>();
  chart.place({76, 336});
  addChart(chart, context.texts, row().level, player.dict.storage.level(row().level).capacity);
  const struct {
    const char* text;
    int value;
  } lines[] = {{"wh_capacity", player.dict.storage.level(row().level).capacity},
               {"total_wh_capacity", limit.total},
               {"your_army", limit.used}};
  Pane rest(*content, {400, ROOM.y}, {656, 290});
  for (const auto& line : lines) {
    Pane plate = rest.top(64, 20);
    plate.add<Picture>("gui/kit/plate-small", plate.size());
    plate = plate.inside(23);
    plate.left(250).write(context.texts[line.text], 24, CREAM, Align::left);
    plate.write(core::formatNumber(line.value), 32, GOLD, Align::right);
  }
}

}
