#include "base/windows/factory_window.h"

#include <algorithm>
#include <cmath>

#include "base/windows/limit_windows.h"
#include "base/windows/notices.h"
#include "base/windows/trade_window.h"
#include "core/edition.h"
#include "core/lessons.h"
#include "home/factories.h"
#include "home/lessons.h"
#include "home/unit_bonuses.h"
#include "kit/animations.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/price_button.h"
#include "kit/tutor.h"
#include "player/army.h"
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

constexpr Vec CARD{262, 272};
constexpr float LEVELS = 54, COLUMN = 270;  // widths of columns; LEVELS: the one with the level badges

std::string speedGain(const kit::Context& context, int building) {
  const int level = context.player.homeBase.buildings.find(building)->level;
  const std::string faster = core::decimal(player::HomeBase::levelBonus(level).percentNext);
  return context.texts.withColon("unit_pr_speed") + " @-" +
         context.texts.percent(context.texts.number(faster)) + "@ (" +
         context.texts.numbered("level", level + 1) + ')';
}

}

FactoryWindow::FactoryWindow(Parent parent, kit::Context& context, int building)
    : BuildingWindow(parent, context, building, speedGain) {
  const auto& titles = context.texts.list(player::buildingKind(row().dict_building_id).headings);
  if (titles.size() > 1) addColumns({titles.begin() + 1, titles.end()}, LEVELS, COLUMN);
  rebuild();
  // The list opens at the position where the player left it, for each kind of factory.
  const store::NumberKey position =
      player.settings.numberedKey("units_scroll_position", row().dict_building_id);
  list().jumpTo(float(player.getSetting(position)));
  own(list().onScroll([this, position](ScrollView::Event event) {
    if (event == ScrollView::rested) player.setSetting(position, std::lround(list().position()));
  }));
  listen<store::Changed<player::Research>>([this](const store::Changed<player::Research>& changed) {
    constexpr auto STATUS = &player::Research::status;
    if (std::ranges::find(changed.rows, player::Research::done, STATUS) != changed.rows.end()) rebuild();
  });
  if (home::isAllied(player.edition, row().dict_building_id))
    listen<store::Changed<player::Building>>([this](const store::Changed<player::Building>& changed) {
      constexpr auto LEVEL = &player::Building::level;
      if (changed.type == changed.updated && !std::ranges::equal(changed.rows, changed.old, {}, LEVEL, LEVEL))
        rebuild();
    });
  listen<LeavingForLaboratory>([this](const LeavingForLaboratory&) { hide(); });
  teach();
}

// Shows a spotlight on the first tank that can be ordered. The player sees this only once.
void FactoryWindow::teach() {
  if (row().dict_building_id != player.edition.tankFactoryId || player.getSetting("first_tank") != 0 ||
      !home::canFollow(player, core::lesson::FIRST_TANK) || !context.tutor.isOn())
    return;
  player.setSetting("first_tank", core::lesson::TANK_SHOWN);
  Group& cards = list().content();
  for (int i = 0; i < cards.count(); ++i)
    if (auto* card = dynamic_cast<UnitCard*>(&cards.child(i)); card && card->orderButton())
      return void(context.tutor.light(
          *this, {.lesson = core::lesson::FIRST_TANK,
                  .target = {*card->orderButton(),
                             [this] { return home::canFollow(player, core::lesson::FIRST_TANK); }},
                  .size = 0.12f}));
}

void FactoryWindow::rebuild() {
  list().content().clear();
  Pane rows(list());
  const std::vector<home::FactoryUnit> units = home::factoryUnits(player, row().dict_building_id);
  for (auto unit = units.begin(); unit != units.end();) {  // each level that has units begins a new row
    const int level = unit->level;
    constexpr float CELLS[] = {LEVELS, COLUMN, COLUMN, COLUMN};
    auto cells = rows.cells(CELLS);
    cells[0].top(80).add<Badge>(core::roman(level));
    std::array<int, std::size(CELLS)> count{};
    for (; unit != units.end() && unit->level == level; ++unit) {
      const std::size_t column = std::size_t(unit->column);
      ++count[column];
      cells[column].top(CARD.y, 10).add<UnitCard>(context, player.dict.units[unit->id], building);
    }
    rows.top((CARD.y + 10) * float(std::ranges::max(count)));
  }
}

// --- the card

UnitCard::UnitCard(Parent parent, kit::Context& context, const store::dict::Unit& unit, int building)
    : Group(parent),
      context(context),
      player(context.player),
      unit(unit),
      building(building),
      isLocked(home::isUnitLocked(player, unit, player.homeBase.buildings.find(building)->dict_building_id)),
      front(&add<Group>()) {
  const std::string bw = isLocked ? "-bw" : "";
  front->add<Picture>("gui/building/unit-block" + bw, CARD);
  Pane rest(*front, {226, 250});
  rest.top(22, 13).write(unit.name, 22);
  Pane picture = rest.top(128);
  picture.add<Picture>("gui/building/unit-bg" + bw, Vec{232, 128});
  auto& icon = picture.inside(7, 3).fit<kit::Icon>(context, kit::Icon::unit, unit.id,
                                                   kit::IconStyle{.mode = kit::IconMode::big});
  info = &front->add<Picture>("gui/basescene/info-icon", Vec{32, 32});
  info->place({96, 19});
  if (isLocked) {
    front->add<Picture>("gui/kit/lock", Vec{44, 50}).place({-88, -58});
    icon.alpha = 0.55f;
  }
  auto& button = rest.bottom(74).add<kit::PriceButton>(
      context,
      kit::PriceStyle{.size = {230, 66},
                      .sign = "gui/building/build-icon-green",
                      .colour = isLocked ? kit::ButtonColour::grey : kit::ButtonColour::green,
                      .checksMoney = false,
                      .tapPause = 250},
      unit.price(), [this] { order(); });
  if (!isLocked) toOrder = &button;

  progress = &front->add<Group>();
  progress->y = 24;
  const Pane bar(*progress, {214, 28});
  fill = &bar.bar(0);
  left = &bar.write("", 19);
  queue = &front->add<Badge>("", 25.f);
  queue->place({98, -70});
  cross =
      &front->add<kit::Button>(context, kit::ButtonStyle{.image = {"gui/kit/cross", 40, 40}, .tapPause = 400},
                               [this] { std::ignore = home::cancelUnit(player, this->unit.id); });
  cross->place({-98, -70});

  onTap([this](const Tap&) {
    turn();
    return true;
  });
  update();
  listen<core::SecondTicker>([this](const core::SecondTicker&) { update(); });
  listen<store::Changed<player::Unit>>([this](const store::Changed<player::Unit>&) { update(); });
}

void UnitCard::update() {
  const player::Time now = player.now();
  int waiting = 0;
  player::Time end = 0;
  const player::Unit* built = nullptr;
  for (const player::Unit& row : player.army.units) {
    if (row.dict_unit_id != unit.id || row.status == player::Unit::ready ||
        row.status == player::Unit::produced)
      continue;
    ++waiting;
    if (row.status != player::Unit::inProduction) continue;
    end = std::max(end, row.time_end);
    if (row.time_start <= now && (!built || row.time_start < built->time_start)) built = &row;
  }
  queue->visible = cross->visible = waiting > 0;
  if (waiting > 0) queue->label.setText(waiting);
  // While the factory still makes other units, the bar is empty. Its text tells when these will be ready.
  progress->visible = end > 0;
  info->visible = !progress->visible;
  if (!built)
    orderStart = 0;
  else if (orderStart == 0)
    orderStart = built->time_start;
  if (!progress->visible) return;
  const player::Time rest = std::max<player::Time>(end - now, 0);
  const float whole = float(std::max<player::Time>(end - orderStart, 1));
  fill->to({.shown = built ? std::clamp(1 - (float(rest) - 1) / whole, 0.f, 1.f) : 0}, {1000});
  left->setText(core::clockText(rest));
}

void UnitCard::order() {
  if (isLocked) return tellWhatIsMissing();
  const store::Price price = unit.price();
  if (player.homeBase.warehouseSpace().free <= 0) {
    context.windows.currentView().add<WarehousesWindow>(context, false);
  } else if (kit::offerMissingMoney(context, price)) {
    return;
  } else if (player.wallet.canPay({price.amount * 2, price.currency})) {
    context.windows.currentView().add<TradeWindow>(context, TradeWindow::buy, unit.id);
  } else {
    std::ignore = home::orderUnits(player, unit.id, 1);
  }
}

// Allied tanks need a level of the factory, not research.
void UnitCard::tellWhatIsMissing() {
  if (home::isAllied(player.edition, player.homeBase.buildings.find(building)->dict_building_id))
    kit::showNotice(context, app(),
                    {.title = unit.name.text,
                     .text = core::fill(context.texts["factory_level_needed_short"], "##1",
                                        std::to_string(unit.hq_level))});
  else if (!home::missingResearch(player, unit).empty())
    context.windows.currentView().add<ResearchRequiredWindow>(context, unit.id);
}

void UnitCard::turn() {
  if (isTurning) return;
  isTurning = true;
  if (!back) back = &drawBack();
  const bool isFront = front->visible;
  kit::flip(isFront ? *front : *back, isFront ? *back : *front, [this] { isTurning = false; });
}

Group& UnitCard::drawBack() {
  Group& side = add<Group>();
  side.visible = false;
  side.add<Picture>("gui/building/unit-block", CARD);
  Pane rest(side, {242, 250});
  rest.top(22, 8).inside(8).write(unit.name, 22);
  auto& ground = rest.add<Box>(rest.size(), rgb(0x2F3422), 8);
  ground.stroke = {rgb(0x8E8A55, 0.6f), 1.5f};
  rest = rest.inside(9, 6);

  using store::dict::Unit;
  const Unit inBattle = home::underCurrentGeneral(player, unit);
  const auto range = unit.fire_distance != 0 ? &Unit::fire_distance : &Unit::machine_gun_distance;
  const auto damage = unit.fire_damage != 0 ? &Unit::fire_damage : &Unit::machine_gun_damage;
  const int level = player.homeBase.highestLevel(player.homeBase.buildings.find(building)->dict_building_id);
  const double time = player::HomeBase::productionTime(unit.build_time, level);
  const struct {
    const char *icon, *text;
    double value, improved;  // `improved`: with the general, or at the player's best factory
    std::string mark = {};
  } lines[] = {{"char-icon1", "stat_range", unit.*range, inBattle.*range},
               {"char-icon2", "stat_damage", unit.*damage, inBattle.*damage},
               {"char-icon4", "stat_hp", unit.hp, inBattle.hp},
               {"char-icon5", "stat_build_time", double(unit.build_time), time, ' ' + context.texts["s"]}};
  for (const auto& line : lines) {
    Pane row = rest.top(52);
    row.left(36, 6).add<Picture>(std::string("gui/building/") + line.icon, Vec{36, 36});
    if (const double bonus = line.improved - line.value; bonus != 0) {  // some gadgets also lower a value
      const bool isTime = !line.mark.empty();
      Pane(row).bottom(10).write((bonus > 0 ? "+" : "") + context.texts.number(home::readable(bonus)), 17,
                                 (bonus > 0) != isTime ? kit::GREEN : kit::RED, Align::right);
    }
    row.left(104).write(context.texts[line.text], 20, {}, Align::left);
    row.write(context.texts.number(home::readable(line.value)) + line.mark, 24, rgb(0xFFC322), Align::right);
  }
  return side;
}

}
