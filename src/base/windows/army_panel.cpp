#include "base/windows/army_panel.h"

#include <map>
#include <utility>

#include "base/windows/trade_window.h"
#include "base/windows/unit_info.h"
#include "kit/button.h"
#include "kit/events.h"
#include "kit/icon.h"
#include "kit/press.h"
#include "kit/sounds.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::TextShadow;

namespace {
constexpr Vec SIZE{372, 748}, ROOM{340, 604}, CELL{168, 158};
}

ArmyPanel::ArmyPanel(Parent parent, kit::Context& context) : Group(parent), context(context) {
  const Stage& stage = app().stage();
  app().bus.send(kit::WindowAction{kit::WindowAction::open});
  place({stage.width - stage.safe.right - SIZE.x / 2 - 6, stage.height / 2});
  slider = &add<Group>();
  auto& plate = slider->add<Box>(SIZE, rgb(0x4F5636), 16);
  plate.lower = rgb(0x2F3422);
  plate.stroke = {rgb(0xB99A55), 3};
  kit::block(plate);
  auto& ground = slider->add<Box>(ROOM + Vec{12, 12}, Colour{0, 0, 0, 0.35f}, 10);
  ground.y = 4;
  auto& title = slider->add<TextShadow>(context.texts["your_army"], TextStyle{.size = 32});
  title.place({-20, 38 - SIZE.y / 2});
  title.fit(250);
  auto& cross = slider->add<kit::Button>(context, kit::ButtonStyle{.onImg = {"gui/basescene/close", 62, 63}},
                                         [this] { close(); });
  cross.place({SIZE.x / 2 - 38, 38 - SIZE.y / 2});
  kit::backKeyPresses(context, cross, [this] { close(); });
  list = &slider->add<ScrollView>(ROOM);
  list->y = 4;
  footer = &slider->add<Group>();
  footer->y = SIZE.y / 2 - 34;
  draw();
  listen<store::Changed<player::Unit>>([this](const store::Changed<player::Unit>&) { draw(); });
  slider->from({.x = SIZE.x, .alpha = 0}, {400, 0, ease::outCubic});
}

void ArmyPanel::draw() {
  Group& cells = list->content();
  cells.clear();
  footer->clear();
  std::map<int, int, std::greater<>> army;
  for (const player::Unit& unit : context.player.army.units)
    if (unit.status == player::Unit::ready) ++army[unit.dict_unit_id];
  int place = 0;
  for (const auto& [id, number] : army) {
    Group& cell = cells.add<Group>();
    cell.place({CELL.x * (float(place % 2) + 0.5f) + 2, CELL.y * (float(place / 2) + 0.5f)});
    ++place;
    cell.add<Picture>("gui/kit/card-bg-small", Vec{158, 150});
    auto& name = cell.add<TextShadow>(context.player.dict.units[id].name, TextStyle{.size = 18});
    name.y = -58;
    name.fit(138);
    auto& icon =
        cell.add<kit::Icon>(context, kit::Icon::unit, id, kit::IconStyle{.mode = kit::IconMode::big});
    kit::fitInto(icon, {136, 92}, {0, 10});
    cell.onTap([this, id](const Tap&) {
      this->context.sounds.click();
      parent()->add<UnitInfoWindow>(this->context, id);
      return true;
    });
    auto& sale = cell.add<kit::Button>(
        context,
        kit::ButtonStyle{.onImg = {"gui/kit/btn-small-green", 84, 38},
                         .onLabel = context.texts["sell"],
                         .labelSize = 18,
                         .yShift = -2},
        [this, id] { parent()->add<TradeWindow>(this->context, TradeWindow::sell, id); });
    sale.place({-34, 54});
    if (number == 1) continue;
    Group& badge = cell.add<Group>();
    badge.place({56, 50});
    badge.add<Picture>("gui/basescene/count", Vec{45, 48});
    auto& count = badge.add<TextShadow>(std::to_string(number), TextStyle{.size = 25});
    count.y = -2;
    count.fit(36);
  }
  list->length = CELL.y * float((place + 1) / 2);
  auto& words =
      footer->add<TextShadow>(context.texts["army_weight"], TextStyle{.size = 22, .align = Align::left});
  words.x = -164;
  words.fit(200);
  const auto places = context.player.homeBase.getWarehouseLimit();
  const bool isLimited = places.free == places.total - places.used;  // players with an old id have no limit
  footer
      ->add<TextShadow>(std::to_string(places.used) + (isLimited ? '/' + std::to_string(places.total) : ""),
                        TextStyle{.size = 28, .colour = rgb(0xFFC322), .align = Align::right})
      .x = 162;
}

void ArmyPanel::close() {
  if (std::exchange(isClosing, true)) return;
  app().bus.send(kit::WindowAction{kit::WindowAction::close});
  slider->to({.x = SIZE.x, .alpha = 0}, {300, 0, ease::inOutCubic}, [this] { remove(); });
}

}
