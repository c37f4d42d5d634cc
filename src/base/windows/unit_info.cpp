#include "base/windows/unit_info.h"

#include <algorithm>

#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/pane.h"
#include "kit/text.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::TextShadow;

namespace {

using kit::CREAM, kit::GOLD, kit::GREEN, kit::RED;

constexpr Vec PICTURE{400, 560};
constexpr float INFO_MIDDLE = 30, ROW = 70;  // of picture and figures, below the middle of the frame
constexpr float INFO_LEFT = 16, BAR = 340;   // of the figures

double armor(const store::dict::Unit& unit) { return unit.armor; }
double turning(const store::dict::Unit& unit) { return unit.tower_rotation_speed; }

}

UnitInfoWindow::UnitInfoWindow(Parent parent, kit::Context& context, int id)
    : Popup(parent, context,
            {.frame = "gui/basescene/popup-914x711", .title = context.player.dict.units[id].name.text}) {
  const store::dict::Unit& unit = context.player.dict.units[id];
  Group& left = body().add<Group>();
  left.place({-218, INFO_MIDDLE});
  auto& ground = left.add<Box>(PICTURE, Colour{0, 0, 0, 0.28f}, 12);
  ground.stroke = {rgb(0x8E8A55, 0.5f), 1.5f};
  left.add<Picture>("gui/kit/glow", Vec{430, 430}).alpha = 0.5f;
  auto& picture =
      left.add<kit::Icon>(context, kit::Icon::unit, id, kit::IconStyle{.mode = kit::IconMode::big});
  kit::fitInto(picture, PICTURE - Vec{24, 60});

  const auto weapon = [&unit](const char* icon, const char* text, home::Figure gun, home::Figure machineGun) {
    return Shown{icon, text, gun(unit) != 0 ? gun : machineGun};
  };
  Shown reloading = weapon("shot-speed", "stat_reload", home::figure::delay, home::figure::gunDelay);
  reloading.isTime = true;
  std::vector<Shown> rows = {
      weapon("damage", "stat_damage", home::figure::damage, home::figure::gunDamage),
      {"armor", "stat_hp", home::figure::hp},
      {"endurance", "stat_armor", armor},
      {"speed", "stat_speed", home::figure::speed},
      {"turn-speed", "stat_turning", turning},
      reloading,
      weapon("shot-distance", "stat_range", home::figure::distance, home::figure::gunDistance),
      {"vision", "stat_vision", home::figure::vision}};
  std::erase_if(rows, [&](const Shown& row) { return row.figure(unit) == 0; });
  const std::map<home::Figure, double> bonuses = home::unitBonuses(context.player, unit);
  float y = INFO_MIDDLE - ROW * float(rows.size() - 1) / 2;
  for (const Shown& row : rows) {
    addFigure(row, y, unit, bonuses);
    y += ROW;
  }
}

// The bar compares the value with the best unit of the same family and country.
void UnitInfoWindow::addFigure(const Shown& shown, float y, const store::dict::Unit& unit,
                               const std::map<home::Figure, double>& bonuses) {
  const double value = shown.figure(unit);
  double best = value;
  for (const store::dict::Unit& other : context.player.dict.units)
    if (const double its = shown.figure(other);
        its > 0 && other.family() == unit.family() && other.country == unit.country && other.build_price > 0)
      best = shown.isTime ? std::min(best, its) : std::max(best, its);

  Group& row = body().add<Group>();
  row.place({INFO_LEFT, y});
  kit::fitInto(row.add<Picture>(std::string("gui/unit-info/icon-") + shown.icon), {52, 48}, {26, 0});
  kit::write(row, context.texts[shown.text], 23, {64, -13}, CREAM, 176, Align::left);
  const std::string unitOfTime = ' ' + context.texts["sec"];
  const auto written = [&](double number) {
    return context.texts.number(shown.isTime ? core::decimal(number / 1000) : home::readable(number)) +
           (shown.isTime ? unitOfTime : "");
  };
  auto& amount = kit::write(row, written(value), 27, {64 + BAR, -13}, GOLD, 100, Align::right);
  if (const auto bonus = bonuses.find(shown.figure); bonus != bonuses.end()) {
    const double change = shown.isTime ? -bonus->second : bonus->second;  // a bonus makes the time shorter
    kit::write(row, (change > 0 ? "+" : "") + written(change), 20,
               {64 + BAR - std::min(amount.width, 100.f) - 10, -13}, bonus->second > 0 ? GREEN : RED, 74,
               Align::right);
  }
  kit::Pane(row, {BAR + 6, 18}, {64 + BAR / 2, 14}).bar(shown.isTime ? best / value : value / best, "orange");
}

}
