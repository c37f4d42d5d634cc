#include "base/windows/unit_info.h"

#include <cstdio>

#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/text.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::TextShadow;

namespace {

using kit::CREAM, kit::GOLD, kit::GREEN;

std::string plain(double value) {  // 12, 0.25: no zeros at the end
  char text[32];
  std::snprintf(text, sizeof text, "%.6g", value);
  return text;
}

}

UnitInfoWindow::UnitInfoWindow(Parent parent, kit::Context& context, int id)
    : Popup(parent, context,
            {.frame = "gui/basescene/popup-914x711", .title = context.texts.headed("unit_params")}) {
  const store::dict::Unit& unit = context.player.dict.units[id];
  auto& name = body().add<TextShadow>(unit.name, TextStyle{.size = 34, .colour = GOLD});
  name.y = -236;
  name.fit(560);
  body().add<Picture>("gui/unit-info/unit-bg", Vec{330, 240}).place({-130, -80});
  auto& picture =
      body().add<kit::Icon>(context, kit::Icon::unit, id, kit::IconStyle{.mode = kit::IconMode::big});
  kit::fitInto(picture, {300, 210}, {-130, -80});

  const std::map<Figure, double> bonuses = unitBonuses(context.player, unit);
  const auto weapon = [](const char* icon, double value, Figure figure, double other, Figure otherFigure) {
    return value != 0 ? Shown{icon, value, figure} : Shown{icon, other, otherFigure};
  };
  addFigure(weapon("damage", unit.fire_damage, figure::damage, unit.machine_gun_damage, figure::gunDamage),
            {150, -140}, true, bonuses);
  addFigure({"armor", double(unit.hp), figure::hp}, {150, -10}, true, bonuses);
  const Shown row[] = {
      {"endurance", double(unit.armor), nullptr},
      {"speed", double(unit.speed), figure::speed},
      {"turn-speed", double(unit.tower_rotation_speed), nullptr},
      weapon("shot-speed", unit.fire_delay, figure::delay, unit.machine_gun_fire_delay, figure::gunDelay),
      weapon("shot-distance", unit.fire_distance, figure::distance, unit.machine_gun_distance,
             figure::gunDistance),
      {"vision", double(unit.vision), figure::vision}};
  float x = -325;
  for (const Shown& shown : row) {
    addFigure(shown, {x, 150}, false, bonuses);
    x += 130;
  }
}

void UnitInfoWindow::addFigure(const Shown& shown, Vec at, bool isLarge,
                               const std::map<Figure, double>& bonuses) {
  Group& place = body().add<Group>();
  place.place(at);
  kit::fitInto(place.add<Picture>(std::string("gui/unit-info/icon-") + shown.icon),
               isLarge ? Vec{70, 62} : Vec{60, 56}, isLarge ? Vec{} : Vec{0, -26});
  auto& value = place.add<TextShadow>(
      plain(shown.value), TextStyle{.size = isLarge ? 36.f : 26.f, .colour = isLarge ? GOLD : CREAM});
  value.place(isLarge ? Vec{90, 0} : Vec{0, 26});
  value.fit(96);
  const auto bonus = shown.raised ? bonuses.find(shown.raised) : bonuses.end();
  if (bonus == bonuses.end()) return;
  auto& more = place.add<TextShadow>(
      (bonus->second > 0 ? "+" : "") + plain(bonus->second),
      TextStyle{.size = isLarge ? 26.f : 20.f, .colour = bonus->second > 0 ? GREEN : GOLD});
  more.place(isLarge ? Vec{90, 36} : Vec{0, 54});
  more.fit(96);
}

}
