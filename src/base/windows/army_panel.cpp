#include "base/windows/army_panel.h"

#include <map>
#include <utility>

#include "base/windows/labels.h"
#include "base/windows/trade_window.h"
#include "base/windows/unit_info.h"
#include "kit/button.h"
#include "kit/icon.h"
#include "kit/pane.h"
#include "kit/press.h"
#include "kit/sounds.h"
#include "kit/window.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::Pane;

namespace {
constexpr Vec SIZE{372, 748};
}

ArmyPanel::ArmyPanel(Parent parent, kit::Context& context) : Group(parent), context(context) {
  const Stage& stage = app().stage();
  app().bus.send(kit::WindowAction{kit::WindowAction::open});
  place({stage.width - stage.safe.right - SIZE.x / 2 - 6, stage.height / 2});
  slider = &add<Group>();
  auto& plate = slider->add<Box>(SIZE, rgb(0x4F5636), 16);
  plate.lower = rgb(0x2F3422);
  plate.stroke = {rgb(0xB99A55), 3};
  kit::blockTouches(plate);
  Pane rest(*slider, SIZE);
  Pane head = rest.top(76);
  auto& cross = head.right(76).add<kit::Button>(
      context, kit::ButtonStyle{.image = {"gui/basescene/close", 62, 63}}, [this] { close(); });
  kit::backKeyPresses(context, cross, [this] { close(); });
  head.left(26);
  head.write(context.texts["your_army"], 32);
  footer = &rest.bottom(68).add<Group>();
  rest.inside(10, -6).darken(0.35f, 10);
  rest = rest.inside(16);
  list = &rest.add<ScrollView>(rest.size());
  rebuild();
  listen<store::Changed<player::Unit>>([this](const store::Changed<player::Unit>&) { rebuild(); });
  slider->from({.x = SIZE.x, .alpha = 0}, {400, 0, ease::outCubic});
}

void ArmyPanel::rebuild() {
  std::map<int, int, std::greater<>> army;
  for (const player::Unit& unit : context.player.army.units)
    if (unit.status == player::Unit::ready) ++army[unit.dict_unit_id];
  list->content().clear();
  Pane rows(*list), row = rows;
  int place = 0;
  for (const auto& [id, number] : army) {
    if (place++ % 2 == 0) row = rows.top(158);
    addUnit(row.left(list->size.x / 2).add<Group>(), id, number);
  }
  list->returnToEnd();  // the last row has been sold

  footer->clear();
  const auto places = context.player.homeBase.warehouseSpace();
  Pane rest(*footer, {326, 68});
  rest.left(200).write(context.texts["army_weight"], 22, {}, Align::left);
  rest.write(std::to_string(places.used) + '/' + std::to_string(places.total), 28, rgb(0xFFC322),
             Align::right);
}

void ArmyPanel::addUnit(Group& cell, int id, int number) {
  Pane rest(cell, {138, 134});
  rest.add<Picture>("gui/kit/card-bg-small", Vec{158, 150});
  rest.top(18).write(context.player.dict.units[id].name, 18);
  rest.top(106).inside(1, 7).fit<kit::Icon>(context, kit::Icon::unit, id,
                                            kit::IconStyle{.mode = kit::IconMode::big});
  cell.onTap([this, id](const Tap&) {
    context.sounds.click();
    parent()->add<UnitInfoWindow>(context, id);
    return true;
  });
  cell.add<kit::Button>(context,
                        kit::ButtonStyle{.image = {"gui/kit/btn-small-green", 84, 38},
                                         .label = context.texts["sell"],
                                         .labelSize = 18,
                                         .yShift = -2},
                        [this, id] { parent()->add<TradeWindow>(context, TradeWindow::sell, id); })
      .place({-34, 54});
  if (number > 1) cell.add<Badge>(std::to_string(number), 25.f).place({56, 50});
}

void ArmyPanel::close() {
  if (std::exchange(isClosing, true)) return;
  app().bus.send(kit::WindowAction{kit::WindowAction::close});
  slider->to({.x = SIZE.x, .alpha = 0}, {300, 0, ease::inOutCubic}, [this] { remove(); });
}

}
