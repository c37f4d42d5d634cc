#include "base/windows/building_window.h"

#include "base/open_base.h"
#include "base/windows/limit_windows.h"
#include "core/constants.h"
#include "home/lessons.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/overlays.h"
#include "kit/pane.h"
#include "kit/price_button.h"
#include "kit/tutor.h"
#include "player/building_kind.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using kit::Pane;

namespace {
constexpr float BAND = 262;  // y of the strip at the bottom that shows the upgrade
}

BuildingWindow::BuildingWindow(Parent parent, kit::Context& context, int building, Gain gain)
    : Popup(parent, context,
            {.frame = "gui/building/building-popup",
             .title = context.player.dict
                          .buildings[context.player.homeBase.buildings.find(building)->dict_building_id]
                          .name.text}),
      player(context.player),
      building(building),
      gain(gain) {
  inner = &body().add<Group>();
  inner->place({-ROOM.x / 2, 100 - frame().y / 2});
  edge = &body().add<Group>();
  follow();
  listen<store::Changed<player::Building>>([this](const store::Changed<player::Building>&) { follow(); });
  listen<store::SettingChanged>([this](const store::SettingChanged&) { follow(); });
  kit::ignoreRepeatedTaps(app(),
                          kit::TIME_TO_NOTICE);  // a second tap on the building must not press a button
  // Another window can order a new building. This window then closes, so that the player sees the base.
  listen<NewBuilding>([this](const NewBuilding&) { hide(); });
}

// Redraws the level and the upgrade button if they have changed, for example because the player got money.
void BuildingWindow::follow() {
  if (!player.homeBase.buildings.find(building)) return remove();  // another saved game was loaded
  const home::Upgrade next = home::upgradeOf(player, row());
  const std::tuple now{row().level, next.isAvailable(), player.wallet.canPay(next.price)};
  if (std::exchange(shown, now) == now) return;
  edge->clear();
  addLevel();
  addUpgrade();
}

void BuildingWindow::addLevel() {
  Group& badge = edge->add<Group>();
  badge.place(Vec{58, 50} - frame() * 0.5f);
  badge.add<Picture>("gui/basescene/count", Vec{56, 60});
  kit::write(badge, std::to_string(row().level), 30, {0, -3}, {}, 44);
  kit::write(badge, context.texts["lvl"], 16, {0, 36}, rgb(0xDCC381), 60);
}

ScrollView& BuildingWindow::list() {
  if (scroll) return *scroll;
  scroll = &inner->add<ScrollView>(Vec{ROOM.x, ROOM.y - top});
  scroll->place({ROOM.x / 2, (ROOM.y + top) / 2});
  return *scroll;
}

void BuildingWindow::addColumns(const std::vector<std::string>& titles, float left, float pitch) {
  top = 32;
  for (std::size_t i = 0; i < titles.size(); ++i)
    kit::write(*inner, titles[i], 22, {left + pitch * (float(i) + 0.5f), 14}, rgb(0xDCC381), 184);
}

Group& BuildingWindow::drawHorns(Group& where) {
  Group& stock = where.add<Group>();
  stock.add<kit::Icon>(context, store::Currency::horns, 0.34f).x = -14;
  auto& count = kit::write(stock, kit::hornsText(context), 22, {2, 0}, rgb(0xFFC322), 60, Align::left);
  stock.listen<store::SettingChanged>([this, &count](const store::SettingChanged& changed) {
    if (changed.is("horns")) count.setText(kit::hornsText(context));
  });
  return stock;
}

void BuildingWindow::onNewLevel(std::function<void()> redraw) {
  using Change = store::Changed<player::Building>;
  listen<Change>([this, level = row().level, redraw = std::move(redraw)](const Change& change) mutable {
    if (change.type != Change::updated || row().level == level) return;
    level = row().level;
    redraw();
  });
}

void BuildingWindow::ignoreEarlyTaps(kit::Button& button, Ms time) {
  button.setLocked(true);
  button.after(time, [&button] { button.setLocked(false); });
}

bool BuildingWindow::guideToUpgrade(int lesson, std::string words) {
  if (!upgradeButton) return false;
  const auto isUseful = [this] {
    const home::Upgrade next = home::upgradeOf(player, row());
    return next.isAvailable() && home::canSpare(player, next.price);
  };
  return isUseful() && context.tutor.light(*this, {.lesson = lesson,
                                                   .target = {*upgradeButton, isUseful},
                                                   .size = 0.12f,
                                                   .words = std::move(words)});
}

void BuildingWindow::addUpgrade() {
  Group& band = edge->add<Group>();
  band.y = BAND;
  Pane rest(band, {ROOM.x, 92});
  rest.frame();
  if (isForSale()) return addLevelsOffer(rest);
  const home::Upgrade next = home::upgradeOf(player, row());
  const bool isInReach = next.isAvailable() && player.wallet.canPay(next.price);

  auto& button = rest.right(352).add<kit::PriceButton>(
      context,
      kit::PriceStyle{.size = {320, 74},
                      .words = context.texts["upgrade"],
                      .sign = "gui/basescene/upgrade-arrow",
                      .colour = isInReach ? kit::ButtonColour::green : kit::ButtonColour::grey,
                      .checksMoney = false},
      next.priceIfAny(), [this] { upgradePressed(); });
  upgradeButton = &button;
  ignoreEarlyTaps(button);

  const std::string explanation =
      next.state == home::Upgrade::last ? context.texts["limit_reached"] : gain(context, building);
  if (explanation.empty()) return;
  rest.left(84).add<Picture>("gui/nii/info-icon-big", Vec{46, 47});
  rest.text(explanation, {.size = 22, .align = Align::left, .colour = rgb(0xE8E2C4)});
}

bool BuildingWindow::isForSale() const {
  return home::areLevelsClosed(row()) && context.windows.has<LevelsOffer>();
}

void BuildingWindow::addLevelsOffer(Pane rest) {
  upgradeButton = nullptr;
  rest.left(124).inside(7, 4).fit<kit::Icon>(context, kit::Icon::building, core::ALLIED_FACTORY);
  Group& offer = rest.right(352).add<Group>();
  const core::Placeholder levels{"##1", context.texts["get_access_to_all_levels_part"]};
  rest.text(context.texts["get_access_to_all_levels"],
            {.size = 23, .align = Align::left, .colour = rgb(0xE8E2C4)}, std::span(&levels, 1));
  context.windows.open(LevelsOffer{building,
                                   [self = Ref<BuildingWindow>(*this)] {
                                     if (self) self->hide();
                                   }},
                       &offer);
}

void BuildingWindow::beginUpgrade() {
  if (!closing() && home::startUpgrade(player, building)) hide();
}

void BuildingWindow::upgradePressed() {
  if (closing()) return;
  const home::Upgrade next = home::upgradeOf(player, row());
  if (next.isAvailable()) {
    if (kit::offerMissingMoney(context, next.price)) return;
    if (next.price.currency != store::Currency::badges) return beginUpgrade();
    kit::askToPay(context, app(),
                  {.title = player.dict.buildings[row().dict_building_id].name.text,
                   .price = next.price,
                   .agreed = [self = Ref<BuildingWindow>(*this)] {
                     if (self) self->beginUpgrade();
                   }});
    return;
  }
  if (next.state == home::Upgrade::last || next.state == home::Upgrade::running) return;
  // Explains the limit that prevents the upgrade.
  closed = [&context = context, kind = row().dict_building_id] {
    if (player::roleOf(kind) == player::BuildingRole::warehouse)
      context.windows.currentView().add<WarehousesWindow>(context, true);
    else
      context.windows.currentView().add<HQLimitsWindow>(context, kind);
  };
  hide();
}

}
