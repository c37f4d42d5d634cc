#include "base/windows/unit_info.h"

#include <algorithm>

#include "home/unit_bonuses.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::Pane;

namespace {

using kit::CREAM, kit::GOLD, kit::GREEN, kit::RED;

constexpr float ROW = 70;  // height of a line

}

UnitInfoWindow::UnitInfoWindow(Parent parent, kit::Context& context, int id)
    : Popup(parent, context,
            {.frame = "gui/basescene/popup-914x711", .title = context.player.dict.units[id].name.text}) {
  using store::dict::Unit;
  const Unit& unit = context.player.dict.units[id];
  const Unit inBattle = home::underCurrentGeneral(context.player, unit);
  Pane rest(body(), {838, 560}, {1, 30});
  Pane picture = rest.left(400, 34);
  picture.frame();
  picture.add<Picture>("gui/kit/glow", Vec{430, 430}).alpha = 0.5f;
  picture.inside(12, 30).fit<kit::Icon>(context, kit::Icon::unit, id,
                                        kit::IconStyle{.mode = kit::IconMode::big});

  const auto weapon = [&unit](const char* icon, const char* text, float Unit::* gun,
                              float Unit::* machineGun) {
    return Shown{icon, text, unit.*gun != 0 ? gun : machineGun};
  };
  Shown reloading = weapon("shot-speed", "stat_reload", &Unit::fire_delay, &Unit::machine_gun_fire_delay);
  reloading.isTime = true;
  std::vector<Shown> rows = {
      weapon("damage", "stat_damage", &Unit::fire_damage, &Unit::machine_gun_damage),
      {"armor", "stat_hp", &Unit::hp},
      {"endurance", "stat_armor", &Unit::armor},
      {"speed", "stat_speed", &Unit::speed},
      {"turn-speed", "stat_turning", &Unit::tower_rotation_speed},
      reloading,
      weapon("shot-distance", "stat_range", &Unit::fire_distance, &Unit::machine_gun_distance),
      {"vision", "stat_vision", &Unit::vision}};
  std::erase_if(rows, [&](const Shown& row) { return unit.*row.figure == 0; });
  rest = rest.inside(0, (rest.height() - ROW * float(rows.size())) / 2);
  for (const Shown& row : rows) addFigure(rest.top(ROW), row, unit, inBattle.*row.figure);
}

// The bar compares the value with the best unit of the same family and country.
void UnitInfoWindow::addFigure(Pane row, const Shown& shown, const store::dict::Unit& unit, float inBattle) {
  const double value = unit.*shown.figure;
  double best = value;
  for (const store::dict::Unit& other : context.player.dict.units)
    if (const double its = other.*shown.figure;
        its > 0 && other.family() == unit.family() && other.country == unit.country && other.build_price > 0)
      best = shown.isTime ? std::min(best, its) : std::max(best, its);

  row = row.inside(0, 11);
  row.left(52, 12).fit<Picture>(std::string("gui/unit-info/icon-") + shown.icon);
  Pane line = row.top(22, 7);
  row.top(18).bar(shown.isTime ? best / value : value / best, "orange");

  const std::string unitOfTime = ' ' + context.texts["sec"];
  const auto written = [&](double number) {
    return context.texts.number(shown.isTime ? core::decimal(number / 1000) : home::readable(number)) +
           (shown.isTime ? unitOfTime : "");
  };
  line.right(line.write(written(value), 27, GOLD, Align::right).width, 10);
  if (const double change = inBattle - value; change != 0)
    line.right(74).write((change > 0 ? "+" : "") + written(change), 20,
                         (change > 0) != shown.isTime ? GREEN : RED, Align::right);
  line.write(context.texts[shown.text], 23, CREAM, Align::left);
}

}
